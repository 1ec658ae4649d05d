/** Small picture tools: an avatar from letters, an emoji from a picture, a picture with words on it. */
import './makers.css'
import { html, nothing } from 'lit-html'
import type { Attachment } from '../../common/records/message.ts'
import { uploadFetch } from '../media/upload.ts'
import { sendMessage } from '../messages/send.ts'
import { api, path } from '../page/api.ts'
import { closeButton, closeDialog, dialog } from '../page/dialogs.ts'
import { fieldsOf, type Options, typedAt } from '../page/fields.ts'
import { attempt, toast } from '../page/notices.ts'
import { guildMember, S } from '../page/state.ts'
import { paintNow, repaint } from '../page/views.ts'
import { saveSelf } from '../people/own.ts'
import { refreshGuilds } from '../places/lists.ts'
import { type Backdrop, drawAvatar, drawEmoji, drawMeme, isShape, MEME_BACKDROPS } from './maker-drawings.ts'
import { fileButton } from './upload-button.ts'

/**
 * Runs one dialog in which three makers take turns, each with its own fields and canvas. What is
 * typed lives only in the page and is read from there whenever draw runs; the module keeps just
 * the current maker and the picked picture. A finished drawing goes from the canvas into a PNG
 * file, is uploaded, and then becomes a chat message, the user's avatar or a guild's emoji. What
 * gets sent is what the canvas shows at that moment.
 */
const { line, select } = fieldsOf('mk')

type Maker = 'avatar' | 'emoji' | 'meme'
const MAKERS = { avatar: '😎 Avatar', emoji: '😀 Emoji', meme: '🐸 Meme' } as const
const TITLES = { avatar: '😎 Avatar maker', emoji: '😀 Emoji maker', meme: '🐸 Meme forge' } as const

let maker: Maker = 'meme'
/** The picture that was picked, for as long as this maker is open. */
let picture: HTMLImageElement | undefined

/**
 * Looked up each time and never kept, because turning to another maker puts another canvas in its
 * place.
 */
const canvas = () => document.querySelector<HTMLCanvasElement>('#make-body canvas')
const typed = (name: string) => typedAt(`mk-${name}`)

function draw() {
  const pen = canvas()?.getContext('2d')
  if (!pen) return
  if (maker === 'avatar') {
    const shape = typed('av-shape')
    drawAvatar(pen, {
      colors: [typed('av-c1'), typed('av-c2')],
      shape: isShape(shape) ? shape : 'circle',
      letters: typed('av-text'),
      picture,
    })
  } else if (maker === 'emoji') {
    // Without a picture the canvas is left as it is; makeEmoji refuses to go on in that case.
    if (picture) drawEmoji(pen, picture)
  } else {
    drawMeme(pen, { backdrop: typed('mm-bg'), top: typed('mm-top'), bottom: typed('mm-bot'), picture })
  }
}

/**
 * The module's picture changes only once the new one has been decoded, so a file that can't be
 * read leaves the former picture and drawing in place.
 */
async function take(file: File) {
  const url = URL.createObjectURL(file)
  try {
    const image = Object.assign(new Image(), { src: url })
    // Waits until the pixels and the natural size are there; middleOf would otherwise work with a
    // side of 0.
    await image.decode()
    picture = image
    draw()
  } catch {
    toast('⚠️ Could not read that image')
  } finally {
    // Runs after success and failure alike. An object URL holds on to its file until it is
    // revoked, and the image has no more need of it by now.
    URL.revokeObjectURL(url)
  }
}

async function encoded(name: string) {
  const drawn = canvas()
  // The canvas may be gone, and toBlob gives null when it can't encode. Both come out as an empty
  // result, which uploaded turns into an error.
  const blob = drawn && (await new Promise<Blob | null>((done) => drawn.toBlob(done, 'image/png')))
  return blob && new File([blob], name, { type: 'image/png' })
}

async function uploaded(name: string) {
  const file = await encoded(name)
  if (!file) throw new Error('Could not draw that')
  return { file, sent: await uploadFetch(file) }
}

/**
 * Uploading and sending are one piece of work, so if either fails the dialog stays open with the
 * drawing and can be tried again.
 */
async function post(name: string, told: string, button: EventTarget | null) {
  const done = await attempt(async () => {
    const { file, sent } = await uploaded(name)
    // The answer of the upload is spread first so that name and type are set here whatever it
    // says. Its size counts unless it is 0 or absent; then the local file's is used.
    const attachment: Attachment = { ...sent, name, mime: 'image/png', size: sent.size || file.size }
    return sendMessage(undefined, { attachments: [attachment] })
  }, button)
  if (!done) return
  closeDialog('make-modal')
  toast(told)
}

/**
 * Two steps, each of which may fail: the avatar changes only when the upload gave an address, and
 * the message appears only when saving worked too.
 */
async function wear({ currentTarget }: Event) {
  const done = await attempt(() => uploaded('avatar.png'), currentTarget)
  if (done && (await saveSelf({ avatar: done.sent.url }, currentTarget))) toast('😎 Avatar set')
}

/** As the world writes it. */
const emojiName = (text: string) =>
  text
    .trim()
    .toLowerCase()
    .replace(/[^a-z0-9_+-]/g, '') || 'emoji'

async function makeEmoji({ currentTarget }: Event) {
  const guild = S.guilds.find(({ id }) => id === typed('em-guild'))
  if (!picture) return toast('Pick an image first')
  if (!guild) return
  const name = emojiName(typed('em-name'))
  // Compared in the cleaned form: "My Emoji!" becomes myemoji and meets an existing one of that
  // name in any case. Checking here spares an upload that would be of no use.
  if (guild.emojis?.some((own) => own.name.toLowerCase() === name))
    return toast(html`⚠️ <b>:${name}:</b> already exists here — pick another name`)
  await attempt(async () => {
    const { sent } = await uploaded('emoji.png')
    // The name goes out as typed, not in the cleaned form used for the comparison; a blank one
    // becomes "emoji".
    const emoji = { name: typed('em-name') || 'emoji', glyph: '✨', url: sent.url }
    await api('POST', path`/api/guilds/${guild.id}/emojis`, emoji)
    toast('😀 Emoji added to the vault')
    // The emoji exists by now, so a failed refresh is swallowed; otherwise attempt would take the
    // whole work for failed.
    await refreshGuilds().catch(() => {})
  }, currentTarget)
}

const SHAPES: Options = [
  ['circle', 'Circle'],
  ['square', 'Square'],
  ['blob', 'Blob'],
]

/**
 * Only the starting colour is set, so a later repaint does not undo the one that was picked.
 */
const color = (name: string, words: string, value: string) =>
  html`<label class="field"><span>${words}</span><input type="color" id="mk-${name}" .defaultValue=${value}></label>`

const send = (id: string, name: string, told: string) =>
  html`<button type="button" id=${id} class="main" @click=${({ currentTarget }: Event) => post(name, told, currentTarget)}>Send to chat</button>`

const avatarMaker = () => html`
  <canvas id="mk-av-cv" width="256" height="256"></canvas>
  <div class="two">
    ${line('av-text', 'Letters', '', { most: 2, hint: 'YO' })}${select('av-shape', 'Shape', SHAPES, 'circle')}
    ${color('av-c1', 'First color', '#5865f2')}${color('av-c2', 'Second color', '#eb459e')}
  </div>
  <div class="line">
    ${fileButton('mk-av-file', 'Picture', take)}
    <button type="button" id="mk-av-draw" @click=${draw}>Render</button>
    <button type="button" id="mk-av-use" @click=${wear}>Use as avatar</button>
    ${send('mk-av-send', 'avatar.png', '😎 Sent')}
  </div>`

const emojiMaker = () => {
  // Offers only guilds in which the user is found as a member. The option's value is the guild's
  // id, by which makeEmoji finds it again.
  const guilds = S.guilds.filter(({ id }) => guildMember(id, S.user?.id ?? ''))
  return html`
    <canvas id="mk-em-cv" width="128" height="128"></canvas>
    <div class="two">
      ${line('em-name', 'Name', '', { most: 24, hint: 'name' })}
      ${select(
        'em-guild',
        'Server',
        guilds.map(({ id, name }) => [id, name]),
        S.guildId,
      )}
    </div>
    <small>Center-cropped to 128px, exactly how the vault likes it.</small>
    <div class="line">
      ${fileButton('mk-em-file', 'Picture', take)}
      <button type="button" class="main" id="mk-em-make" @click=${makeEmoji}>Make + upload emoji</button>
    </div>`
}

/**
 * The added value "upload" is no backdrop of its own: drawMeme and memeMaker both test for exactly
 * this word, so it must be the same in all three places.
 */
const BACKDROPS: Options = [
  ...Object.entries(MEME_BACKDROPS).map(([value, { words }]: [string, Backdrop]) => [value, words] as const),
  ['upload', '🖼️ Upload…'],
]

/**
 * The chosen background is read from the page while the template is built, so the file button
 * comes and goes only with a repaint after the choice. That is why follow repaints after each
 * input.
 */
const memeMaker = () => html`
  <canvas id="mk-mm-cv" width="480" height="480"></canvas>
  <div class="two">
    ${line('mm-top', 'Top', '', { most: 60, hint: 'TOP TEXT' })}${line('mm-bot', 'Bottom', '', { most: 60, hint: 'bottom text' })}
    ${select('mm-bg', 'Background', BACKDROPS, 'space')}
  </div>
  <div class="line">
    ${typed('mm-bg') === 'upload' ? fileButton('mk-mm-file', 'Picture', take) : nothing}
    <button type="button" id="mk-mm-draw" @click=${draw}>Render</button>
    ${send('mk-mm-send', 'meme.png', '🐸 Memed')}
  </div>`

const BODIES = { avatar: avatarMaker, emoji: emojiMaker, meme: memeMaker }

/**
 * The picture of the former maker is dropped first. draw reads the fields and the canvas from the
 * page, so the new maker's body has to be painted before it is called.
 */
function turnTo(next: Maker) {
  maker = next
  picture = undefined
  repaint()
  paintNow()
  draw()
}

/** A background of one's own brings its button along. */
function follow() {
  draw()
  repaint()
}

const tab = (own: Maker) => html`
  <button type="button" data-make=${own} class=${own === maker ? 'main' : ''} aria-pressed=${own === maker} @click=${() => turnTo(own)}>${MAKERS[own]}</button>`

const content = () => html`
  <h2 id="make-title">${TITLES[maker]}</h2>
  <div class="line">${tab('avatar')}${tab('emoji')}${tab('meme')}</div>
  <div id="make-body" @input=${follow}>${BODIES[maker]()}</div>
  <footer>${closeButton('make-modal', 'Close')}</footer>`

/**
 * The dialog's promise is kept and awaited last: turnTo needs the dialog open, and awaiting first
 * would hold it back until closing. A word other than avatar or emoji opens the meme maker, and
 * turnTo also clears the picture of an earlier opening.
 */
export async function openMaker(which = 'meme') {
  const closed = dialog('make-modal', content)
  turnTo(which === 'avatar' || which === 'emoji' ? which : 'meme')
  await closed
}
