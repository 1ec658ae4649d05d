/** The assistant's dialog: a conversation that the world remembers, and free pictures. */
import './assistant.css'
import { html, nothing } from 'lit-html'
import type { User } from '../../common/records/user.ts'
import { U } from '../page/address.ts'
import { api, path } from '../page/api.ts'
import { closeButton, dialog } from '../page/dialogs.ts'
import { icon } from '../page/icons.ts'
import { attempt, copyText, toast, wordsOf } from '../page/notices.ts'
import { onEnter } from '../page/press.ts'
import { S } from '../page/state.ts'
import { paintNow, repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { saveSelf } from '../people/own.ts'
import { md } from './markdown.ts'

type Entry = Pick<User['aiThread'][number], 'role' | 'text'>

const ID = 'assistant'

/**
 * One record for the whole page, which outlives a closed dialog. The templates below read it
 * afresh, so whatever changes it has to call `repaint` or `toEnd` afterwards.
 */
const talk = {
  /** Whose conversation is shown. */
  token: '',
  thread: [] as readonly Entry[],
  state: 'ready' as 'loading' | 'thinking' | 'ready',
  error: '',
  picture: undefined as { url: string; prompt: string } | undefined,
  /** In place of the picture. */
  note: '',
}

/**
 * The height is read only after painting, so that it counts the entry that was just added. Without
 * the box on the page, only the painting happens.
 */
function toEnd() {
  repaint()
  paintNow()
  const box = document.querySelector('#ai-thread')
  if (box) box.scrollTop = box.scrollHeight
}

/**
 * Only the assistant's text goes through `md`. What the person typed is put in as plain text,
 * which lit-html escapes.
 */
const aiMsg = ({ role, text }: Entry) => html`
  <article class=${role}>
    <b>${role === 'ai' ? label('⚡ BrimAI') : S.user?.username}</b>
    <div class="text" dir="auto">${role === 'ai' ? md(text) : text}</div>
  </article>`

/**
 * Loading hides everything else, and an error stands in place of the entries. That is why a failed
 * question is added as an entry and not put into `talk.error`.
 */
const thread = () => {
  if (talk.state === 'loading') return 'Loading…'
  if (talk.error) return `⚠️ ${talk.error}`
  return html`
    ${talk.thread.length ? talk.thread.map(aiMsg) : html`<p>👋 I'm <b>BrimAI</b> — ask me anything.</p>`}
    ${talk.state === 'thinking' ? html`<article class="ai"><b>${label('⚡ BrimAI')}</b><div class="text"><i>thinking…</i></div></article>` : nothing}`
}

const field = (selector: string) => document.querySelector<HTMLInputElement>(selector)

/**
 * Builds a new array and leaves the old one as it was, since `thread` is read-only.
 */
const add = (...entries: Entry[]) => {
  talk.thread = [...talk.thread, ...entries]
}

/** An answer reaches only whoever asked. */
const isMine = (token: string) => token === S.token

/**
 * Works only in the state `ready`: a second question waits for the first answer, and none can be
 * asked while `openAi` is loading a thread that would replace it. The typed text stays in the
 * field then.
 */
async function sendAi() {
  const question = field('#ai-question')
  const text = question?.value.trim()
  if (!question || !text || talk.state !== 'ready') return
  // Taken before the request, to be compared with the session's token once the answer is there.
  const { token } = S
  question.value = ''
  add({ role: 'user', text })
  talk.state = 'thinking'
  toEnd()
  // A failure becomes text as well, so the lines below run either way and the state gets back to
  // `ready`.
  const answer = await api<{ reply: string }>('POST', '/api/ai/chat', { message: text }).then(
    ({ reply }) => reply,
    (error: unknown) => `⚠️ ${wordsOf(error)}`,
  )
  // After a change of account the answer is dropped. `openAi` resets the state when it finds
  // another token.
  if (!isMine(token)) return
  talk.state = 'ready'
  add({ role: 'ai', text: answer })
  toEnd()
}

async function paint() {
  const text = field('#ai-prompt')?.value.trim()
  if (!text) return
  // The earlier picture goes first, so that the note doesn't stand above a picture of another
  // prompt.
  Object.assign(talk, { picture: undefined, note: '🎨 Painting… (free AI, ~20s)' })
  repaint()
  try {
    const { url } = await api<{ url?: string }>('GET', path`/api/ai/image?prompt=${text}`)
    // Thrown here to end in the `catch` below, like a failed request.
    if (!url) throw new Error('no image URL returned')
    // The note stays although the address is known: the browser still has to load the picture.
    // `painted` or `notPainted` then replaces it.
    Object.assign(talk, { picture: { url, prompt: text }, note: '🎨 Painting… (free AI, ~20s)' })
  } catch (error) {
    talk.note = `⚠️ ${wordsOf(error)}`
  }
  repaint()
}

function painted() {
  talk.note = ''
  repaint()
}

/**
 * Taking the picture out of `talk` also removes its link and both buttons, so a picture that
 * didn't load can't be set as a background.
 */
function notPainted() {
  Object.assign(talk, {
    picture: undefined,
    note: '⚠️ Image failed to load — provider hiccup, hit Generate again.',
  })
  repaint()
}

/**
 * Saving may succeed without the background being taken over. Only an answer that carries the same
 * address counts as success.
 */
async function wear(url: string) {
  const user = await saveSelf({ profileBg: url })
  if (!user) return
  if (user.profileBg === url) toast('✅ Profile background set')
  else toast('⚠️ Art Studio unlocks custom profile backgrounds — see 💎 Shop → Upgrades')
}

const picture = () => {
  const { picture, note } = talk
  return html`
    ${note ? html`<p role="status">${label(note)}</p>` : nothing}
    ${
      picture
        ? html`
          <a href=${U(picture.url)} target="_blank" rel="noopener"><img src=${U(picture.url)} alt=${picture.prompt} @load=${painted} @error=${notPainted}></a>
          <div class="line">
            <button type="button" class="small" @click=${() => wear(picture.url)}>Set as profile background (Studio)</button>
            <button type="button" class="small" @click=${() => copyText(picture.url, 'Image URL copied')}>Copy URL</button>
          </div>`
        : nothing
    }`
}

/** Its code comes when it is first unfolded. */
let studio: typeof import('./gif-studio.ts') | undefined

/**
 * The `toggle` event comes on folding too, hence the look at `open`. If the import gives nothing,
 * `studio` stays undefined and the next unfolding asks again.
 */
async function unfold({ currentTarget }: Event) {
  if (studio || !(currentTarget instanceof HTMLDetailsElement) || !currentTarget.open) return
  studio = await attempt(() => import('./gif-studio.ts'))
  repaint()
}

const content = () => html`
  <header><h2>${label('⚡ Chat with BrimAI')}</h2>${closeButton(ID, 'Close')}</header>
  <div id="ai-thread" role="log" aria-label="Conversation">${thread()}</div>
  <div class="line">
    <input id="ai-question" maxlength="1000" autocomplete="off" autofocus aria-label="Your question" placeholder="Ask anything…" @keydown=${onEnter(sendAi)}>
    <button type="button" id="ai-send" class="main" aria-busy=${talk.state === 'thinking'} @click=${sendAi}>Ask</button>
  </div>
  <div class="line">
    ${icon('image')}
    <input id="ai-prompt" maxlength="400" autocomplete="off" aria-label="What to paint" placeholder="A picture of…" @keydown=${onEnter(paint)}>
    <button type="button" id="ai-paint" @click=${paint}>${label('🎨 Generate')}</button>
  </div>
  <div id="ai-picture">${picture()}</div>
  <details id="gif-studio" @toggle=${unfold}>
    <summary>${label('🎬 GIF Studio — AI paints, Brimlake animates')}</summary>
    <div>${studio?.gifStudio(wear)}</div>
  </details>
  <small>Free built-in AI ⚡ real-world answers via Pollinations + DuckDuckGo. 5s between questions.</small>`

/** Opens the conversation as the world has it. */
export async function openAi() {
  const { token } = S
  // Another account starts with an empty conversation, and a question still under way for the
  // earlier one no longer counts as thinking.
  if (!isMine(talk.token)) Object.assign(talk, { token, thread: [], state: 'ready', picture: undefined, note: '' })
  // While an answer is awaited the thread isn't fetched: it would replace the entries shown here,
  // among them the question just added.
  const isBusy = talk.state === 'thinking'
  if (!isBusy) talk.state = 'loading'
  talk.error = ''
  dialog(ID, content)
  if (isBusy) return toEnd()
  try {
    const answer = await api<{ thread: Entry[] }>('GET', '/api/ai/thread')
    // Replaces the entries instead of adding to them, so opening the dialog again doesn't double
    // them.
    if (isMine(token)) talk.thread = answer.thread
  } catch (error) {
    talk.error = wordsOf(error)
  }
  // Reached after success and failure alike; until then `sendAi` does nothing.
  talk.state = 'ready'
  toEnd()
}
