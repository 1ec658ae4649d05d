/** The composer: where people write. */
import { html, nothing } from 'lit-html'
import { CalendarClock, ImagePlay, WandSparkles } from 'lucide'
import { previewOf } from '../../common/sealed.ts'
import { icon, iconButton } from '../page/icons.ts'
import { lastXY } from '../page/menu.ts'
import { toast } from '../page/notices.ts'
import { openScreen } from '../page/screens.ts'
import { S } from '../page/state.ts'
import { t } from '../page/words.ts'
import { colorOf, nameOf } from '../people/users.ts'
import { glowAttrs } from '../people/wearing.ts'
import { isLocked } from '../places/hosting-lock.ts'
import { noteDraft } from './drafts.ts'
import { editLast } from './editing.ts'
import { autosizeComposer, field, placeholder } from './field.ts'
import { takePasted, takePicked } from './files.ts'
import { fxHint, openFxPicker, ownFx } from './glow.ts'
import { openId } from './held.ts'
import { pickEmoji } from './picking.ts'
import { openPoll } from './poll-dialog.ts'
import { recordButtons } from './recordings.ts'
import { stopReply } from './replying.ts'
import { textOf } from './sealed.ts'
import { sendFromComposer } from './send.ts'
import { dictateButton } from './speech.ts'
import { suggestNames, takeFirst } from './suggesting.ts'
import { toolsToggle } from './tools-toggle.ts'
import { tellTyping } from './typing.ts'

/**
 * Draws the place to write and hands what happens in it to other modules. Typing resizes the
 * field, suggests names and notes the draft; keys send, take a suggestion, edit the last message
 * or leave a reply; buttons open the pickers and dialogs. Enter and the send button end in the
 * same `sendFromComposer`. The field keeps its own text, as the template binds no value to it, so
 * a repaint leaves the writing alone.
 */
function typed() {
  autosizeComposer()
  suggestNames()
  noteDraft()
}

/**
 * The first case that fits takes the key, so the order matters. Keys that no case takes reach the
 * last line, which tells others about the typing.
 */
function keys(event: KeyboardEvent) {
  // An input method takes Enter to confirm the word that it composes.
  if (event.isComposing || event.keyCode === 229) return
  if (event.key === 'Enter' && !event.shiftKey) {
    // Without this the browser would also put a line break into the field. Enter with Shift is
    // left to do just that.
    event.preventDefault()
    sendFromComposer()
    return
  }
  // `takeFirst` is asked only on a plain Tab. When it takes nothing, Tab moves the focus on as
  // usual, so the keyboard is not trapped in the field.
  if (event.key === 'Tab' && !event.shiftKey && takeFirst()) return event.preventDefault()
  // Only in an empty field; with text in it the key moves the caret.
  if (event.key === 'ArrowUp' && !field()?.value) {
    event.preventDefault()
    return editLast()
  }
  if (event.key === 'Escape' && (S.replyTo || S.threadView)) {
    // One press leaves the thread and the reply together. With neither open, Escape is passed
    // over.
    S.threadView = null
    return stopReply()
  }
  // Keys that write have a name of one character, such as "a"; "Shift" or "ArrowLeft" are longer
  // and do not count as typing.
  if (event.key.length === 1 || event.key === 'Backspace') tellTyping()
}

function submit(event: Event) {
  // Otherwise the browser would submit the form itself and load the page anew.
  event.preventDefault()
  sendFromComposer()
}

/**
 * Makes a handler that looks for the hidden file input at the time of the press, when the template
 * has been drawn.
 */
const pick = (id: string) => () => document.querySelector<HTMLInputElement>(id)?.click()

function pickFolder() {
  toast('📁 Pick a folder — every file inside gets sent (videos play right in chat)')
  // The first call makes the handler, the second runs it.
  pick('#folder-input')()
}

/** Its code comes when it is first opened. */
const openSchedule = async () => (await import('./schedule-dialog.ts')).openSchedule()

const openMakers = () => openScreen('makers', 'meme')

const openStudio = () => openScreen('media-studio')

/**
 * The position is read at the press, so the picker opens where the pointer was last noted.
 */
const pickFx = () => openFxPicker(lastXY.x, lastXY.y)

const fxButton = () => {
  const { cls, style } = glowAttrs(ownFx() ?? '')
  // With an empty style, `nothing` leaves the attribute out altogether.
  return html`<button type="button" id="btn-fx" class="icon-button ${cls}" style=${style || nothing} aria-label=${fxHint()} data-tip=${fxHint()} @click=${pickFx}>${icon(WandSparkles)}</button>`
}

/**
 * Shows whom the reply goes to while `S.replyTo` is set. The text is read by `textOf`, shortened
 * by `previewOf` and then cut to 80 characters.
 */
const answering = () =>
  S.replyTo
    ? html`<div class="answering">
        ${icon('reply')}<span>Replying to <b style="--own: ${colorOf(S.replyTo.authorId)}">${nameOf(S.replyTo.authorId, S.guildId)}</b></span>
        <small>${previewOf(textOf(S.replyTo)).slice(0, 80)}</small>
        ${iconButton('close', 'Cancel', stopReply)}
      </div>`
    : nothing

/**
 * Nothing is drawn without an open conversation or in a locked guild, so code that looks for the
 * field has to cope with its absence. The send button is the only one without a type of its own,
 * which makes it submit the form; a new button needs `type="button"` or it would send the message.
 */
export const composer = () =>
  openId() && !isLocked(S.activeGuild)
    ? html`
      ${answering()}
      <form class="write" @submit=${submit}>
        <button type="button" id="btn-plus" class="icon-button" aria-label="Attach &amp; more" @click=${() => openScreen('attach-sheet')}>${icon('add')}</button>
        <button type="button" id="btn-attach" class="icon-button" aria-label=${t('attach')} data-tip=${t('attach')} @click=${pick('#file-input')}>${icon('add')}</button>
        <div class="line">
          <textarea id="msg-input" rows="1" dir="auto" aria-label="Message" placeholder=${placeholder()} enterkeyhint="send"
            @input=${typed} @keydown=${keys} @paste=${takePasted}></textarea>
          ${toolsToggle()}
          <button type="button" id="btn-folder" class="icon-button" aria-label="Send a folder" data-tip="Send a folder" @click=${pickFolder}>${icon('folder')}</button>
          <button type="button" id="btn-gif" class="icon-button" aria-label=${t('gif')} data-tip=${t('gif')} @click=${openStudio}>${icon(ImagePlay)}</button>
          <button type="button" id="btn-emoji" class="icon-button" aria-label=${t('emoji')} data-tip=${t('emoji')} @click=${pickEmoji}>${icon('smile')}</button>
          <button type="button" id="btn-poll" class="icon-button" aria-label=${t('poll')} data-tip=${t('poll')} @click=${openPoll}>${icon('poll')}</button>
          ${fxButton()}
          ${recordButtons()}
          ${dictateButton()}
          <button type="button" id="btn-make" class="icon-button" aria-label="Makers" data-tip="Makers: avatar, emoji, meme" @click=${openMakers}>${icon('look')}</button>
          <button type="button" id="btn-sched" class="icon-button" aria-label="Schedule a message" data-tip="Schedule a message" @click=${openSchedule}>${icon(CalendarClock)}</button>
        </div>
        <button id="btn-send" class="main" aria-label=${t('send')} data-tip=${t('send')}>${icon('send')}</button>
        <input type="file" id="file-input" multiple hidden @change=${takePicked}>
        <input type="file" id="folder-input" webkitdirectory hidden @change=${takePicked}>
      </form>`
    : nothing
