/** Messages: reading them, writing them, and what the world says of them. */
import { when } from '../page/announce.ts'
import { fromBase64 } from '../page/base64.ts'
import { toast } from '../page/notices.ts'
import { onPress } from '../page/press.ts'
import { screen } from '../page/screens.ts'
import { hear } from '../page/socket.ts'
import { S } from '../page/state.ts'
import { paintNow, repaint, view } from '../page/views.ts'
import { ensureUsers } from '../people/users.ts'
import { isLocked } from '../places/hosting-lock.ts'
import { openChannel } from '../places/open.ts'
import { followCopies } from './attachments.ts'
import { scheduleReminders } from './commands.ts'
import { composer } from './composer.ts'
import { pullDrafts, restoreDraft } from './drafts.ts'
import { autosizeComposer, focusField, forgetTexts, giveBack, setAside } from './field.ts'
import { takeDropped } from './files.ts'
import { addMessage, changeMessage, dropMessages, openId } from './held.ts'
import { playIntro } from './intro.ts'
import { followScroll, jumpPills, jumpTo, messageList, toBottom } from './list.ts'
import { loading, loadMessages } from './loading.ts'
import { notifyIfMention } from './mentions.ts'
import { flushOutbox } from './outbox.ts'
import { panel } from './panel.ts'
import { followPointer } from './pointed.ts'
import { reportRead } from './receipts.ts'
import { forgetOpened, openSealed } from './sealed.ts'
import { followSealing } from './sealed-sending.ts'
import { bulkBar, endSelection } from './selection.ts'
import { runSnippet } from './snippet-run.ts'
import { pullSnips } from './snippets.ts'
import { followSelection } from './speech.ts'
import { takeIn } from './taking-in.ts'
import { autoTranslate } from './translate.ts'
import { followTyping } from './typing.ts'
import { wallpaper } from './wallpaper.ts'

/**
 * Runs for each place that opens; the placeOpened listener hands its promise to `until`. Loading
 * comes first, because the steps below read or paint the loaded conversation, and because the
 * person may have moved on during the wait.
 */
async function opened(id: string, messageId?: string) {
  endSelection()
  if (isLocked(S.activeGuild)) setAside()
  await loadMessages(id)
  // Another conversation may be open by now.
  if (id !== openId()) return
  reportRead()
  paintNow()
  toBottom()
  autosizeComposer()
  giveBack()
  restoreDraft()
  // An open dialog keeps the focus, so someone typing in it isn't pulled away to the composer.
  if (!document.querySelector('dialog[open]')) focusField()
  if (S.activeChannel) playIntro(S.activeChannel)
  // The toast needs a load that ended as 'ready' and a jump that found nothing, so a failed load
  // isn't reported as a message that is too old.
  if (messageId && loading.state === 'ready' && !jumpTo(messageId))
    toast('Too old to jump to — it aged out of the 80-message window')
}

/**
 * The first two listeners hear new messages of every channel. The third and the one for updates
 * leave early unless the message belongs to the open conversation, since the held list is that
 * conversation's alone.
 */
function followMessages() {
  hear('message_create', autoTranslate)
  hear('message_create', notifyIfMention)
  hear('message_create', async (message) => {
    // Stands before the channel check, so it gets messages of other conversations too.
    followSealing(message.channelId, message.content)
    if (message.channelId !== openId()) return
    addMessage(message)
    takeIn()
    // Counts just what arrives while the list isn't kept at its bottom. The count stays at 999
    // once there: the smaller of 999 and 999 + 1.
    if (!S.stickBottom) S.unread = Math.min(999, S.unread + 1)
    reportRead()
    // Comes last so that the message is held without waiting for its author's details. A second
    // paint follows only when the call reports true.
    if (await ensureUsers([message.authorId])) repaint()
  })
  hear('message_update', (message) => {
    if (message.channelId !== openId()) return
    changeMessage(message)
    takeIn()
  })
  // Gets no channel to compare, so the id goes on as it is, whichever conversation is open.
  hear('message_delete', ({ id }) => dropMessages(id))
  hear('channel_clear', ({ channelId, ids }) => {
    if (channelId !== openId()) return
    dropMessages(...ids)
    toast(`🧹 Cleared ${ids.length} messages`)
  })
}

/** After a while without a connection: what was said meanwhile, and what the person wrote. */
function catchUp() {
  const id = openId()
  // Not awaited: the outbox and the snippets go ahead while messages load, and also when no
  // conversation is open.
  if (id) loadMessages(id, { keep: true })
  flushOutbox()
  pullSnips()
}

/** Hidden text has a name of its own for those who hear the page; shown text speaks for itself. */
function showSpoiler(spoiler: Element, shown: boolean) {
  spoiler.classList.toggle('shown', shown)
  // Null takes the attribute off, so that a screen reader reads the text itself again.
  spoiler.ariaLabel = shown ? null : 'Spoiler'
}

/**
 * A plain press flips one spoiler. With Ctrl held, all spoilers of the same message are shown, or
 * those of the whole page when this one stands outside a message; that way never hides one.
 */
function toggleSpoiler(spoiler: HTMLElement, event: MouseEvent) {
  const all = event.ctrlKey && (spoiler.closest('.message') ?? document).querySelectorAll('.spoiler')
  if (all) for (const each of all) showSpoiler(each, true)
  else showSpoiler(spoiler, !spoiler.classList.contains('shown'))
}

/**
 * The code travels in the attribute as base64 of UTF-8 bytes, so it is turned into bytes first and
 * then into text. Without an output element in the same code block nothing runs.
 */
function runCode(button: HTMLElement) {
  const output = button.closest('.code')?.querySelector<HTMLElement>('.output')
  if (output) runSnippet(new TextDecoder().decode(fromBase64(button.dataset.code64)), output)
}

function followPresses() {
  onPress('[data-jump]', ({ dataset }) => jumpTo(dataset.jump ?? ''))
  onPress('[data-chanjump]', ({ dataset }) => {
    // 'g1/c7' gives guild 'g1' and channel 'c7'; without a slash the channel is an empty string. A
    // guild that isn't in the person's list ends in the toast.
    const [guild, channel = ''] = dataset.chanjump?.split('/') ?? []
    return S.guilds.some(({ id }) => id === guild) ? openChannel(channel) : toast('That server is not in your list')
  })
  onPress('.spoiler', toggleSpoiler)
  onPress('[data-code64]', runCode)
  onPress('[data-e2eedecrypt]', ({ dataset }) => void openSealed(dataset.e2eedecrypt ?? ''))
  // Lets Enter and Space work a spoiler as a click does. The target itself has to be the spoiler,
  // so a link inside one keeps its own keys. Without preventDefault, Space would also scroll the
  // page.
  addEventListener('keydown', (event) => {
    const { target, key } = event
    if (!/^(Enter| )$/.test(key) || !(target instanceof HTMLElement) || !target.matches('.spoiler')) return
    event.preventDefault()
    target.click()
  })
}

export function startMessages() {
  // Each of these screens brings its code by a dynamic import, fetched when its function is first
  // called and not at the start.
  screen('assistant', async () => (await import('./assistant.ts')).openAi)
  screen('media-studio', async () => (await import('./media-studio.ts')).openGifShop)
  screen('clip-editor', async () => (await import('./clip-editor.ts')).openClipEditor)
  screen('capture', async () => (await import('./capture.ts')).openCapture)
  screen('trailer', async () => (await import('./trailer.ts')).openTrailer)
  // Kept because followPointer needs to paint this one list by itself.
  const paintList = view('#messages', messageList)
  view('#wallpaper', wallpaper)
  view('#panel', panel)
  view('#jump-pills', jumpPills)
  view('#bulk', bulkBar)
  view('#composer', composer)
  followMessages()
  followTyping()
  followCopies()
  followPresses()
  followSelection()
  followScroll()
  // Looked up once, so #messages and #main have to be in the page before this runs.
  const list = document.querySelector<HTMLElement>('#messages')
  if (list) followPointer(list, paintList)
  const sheet = document.querySelector<HTMLElement>('#main')
  if (sheet) takeDropped(sheet)

  when('placeOpened', ({ id, messageId, until }) => until(opened(id, messageId)))
  // Where nobody can write there is no composer: what was typed waits for the next place.
  when('placeClosed', setAside)
  when('reconnected', catchUp)
  when('entered', () => {
    forgetOpened()
    forgetTexts()
    pullDrafts()
    pullSnips()
    scheduleReminders()
    flushOutbox()
  })
  // Few pages are opened for a television, a watch, a stream or a headset.
  if (/[?&](tv|watch|overlay|xr)\b/.test(location.search))
    import('./display-modes.ts').then(({ displayModes }) => displayModes())
  // The browser's own sign and the socket's 'reconnected' can both come after one outage, so
  // catchUp has to bear running twice.
  addEventListener('online', catchUp)
  // Comes when the page is hidden as well as when it is shown again; it bubbles from the document
  // to the window.
  addEventListener('visibilitychange', reportRead)
}
