/** The keys that do something here. */
import { html } from 'lit-html'
import { pttKey } from '../voice/push-to-talk.ts'
import { snippetsSection } from './snippets.ts'

/**
 * Draws a fixed table of shortcuts, followed by the snippets section. The rows are built by a
 * function and not held in a constant, so `pttKey()` is asked at each drawing and a changed key
 * shows. They merely describe: nothing here binds a key, so a changed shortcut needs its row
 * changed too.
 */
const keys = (): readonly (readonly [keys: string, does: string])[] => [
  ['Ctrl K', 'Jump to a channel, a person or a setting'],
  ['Ctrl F', 'Search messages'],
  ['Ctrl Shift M', 'Mute your microphone, or unmute it'],
  ['Ctrl Shift D', 'Hear nobody, or hear everyone again'],
  ['Enter', 'Send the message'],
  ['Shift Enter', 'Begin a new line'],
  ['↑', 'Edit your last message, in an empty field'],
  ['↑ ↓', 'Go through the messages, once one has the focus'],
  ['Esc', 'Close what is open'],
  [pttKey(), 'Talk while held, with push-to-talk on'],
]

export const pane = () => html`
  <section>
    <h3>Keys</h3>
    <ul class="keys">${keys().map(([key, does]) => html`<li><span>${does}</span><kbd>${key}</kbd></li>`)}</ul>
  </section>
  ${snippetsSection()}`
