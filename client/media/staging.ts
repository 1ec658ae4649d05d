/** Looking files over before they are sent: pictures can be turned, coloured and stamped. */
import './staging.css'
import { html, nothing } from 'lit-html'
import { ref } from 'lit-html/directives/ref.js'
import { RotateCw, Type, ZoomIn, ZoomOut } from 'lucide'
import type { Attachment } from '../../common/records/message.ts'
import { closeButton, dialog, inputModal } from '../page/dialogs.ts'
import { iconButton } from '../page/icons.ts'
import { toast } from '../page/notices.ts'
import { paintNow, repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { cssOf, drawTurned, flattened, type Picture, read, STAGE_FILTERS, type Stamp } from './staged-picture.ts'
import { uploadAttachment } from './upload.ts'

/**
 * Items are replaced by changed copies, not written to. `file` stays the same object through all
 * of that, so it serves as the item's identity.
 */
interface StagedItem extends Picture {
  file: File
  /** Absent for what is no picture. */
  url?: string
  /** What the world made of it, until it is changed again. */
  sent?: Attachment
}

const STAGE_EMOJIS = '😂 😍 🔥 ⭐ 💯 🎉 😎 🤔 😭 😡 👍 👎 ❤️ 💔 🐱 🐶 🐸 🦊 🐼 👻 💀 🌈 ⚡ 💎'.split(' ')
const SMALLEST = 0.04
const LARGEST = 0.5
const STEP = 0.02

let stageItems: readonly StagedItem[] = []
/** The item that shows, and its chosen stamp. */
let stageSel = 0
/**
 * An index into the shown item's marks, or -1 when no stamp is chosen.
 */
let stageMarkSel = -1
let palette = false

const shown = () => stageItems[stageSel]
const isPicture = (item: StagedItem | undefined) => !!item?.url
const stageItemDirty = ({ turns, filter, marks }: Picture) => turns > 0 || filter !== 'none' || marks.length > 0
const within = (value: number, least: number, most: number) => Math.min(most, Math.max(least, value))

/**
 * Puts a changed copy in the place of the shown item. Clearing `sent` makes the next `sendAll`
 * upload it again; without that, the older attachment would go out for the edited picture.
 */
function change(patch: Partial<Picture>) {
  stageItems = stageItems.map((item, i) => (i === stageSel ? { ...item, ...patch, sent: undefined } : item))
  repaint()
}

/**
 * With no item or no chosen stamp the lookup finds nothing, so callers needn't check first.
 * `patch` gets the stamp as it is now and answers only what differs.
 */
function changeMark(patch: (mark: Stamp) => Partial<Stamp>) {
  const marks = shown()?.marks ?? []
  if (marks[stageMarkSel])
    change({ marks: marks.map((own, i) => (i === stageMarkSel ? { ...own, ...patch(own) } : own)) })
}

/** Where the shown picture is drawn: anew only when it or its turn is another. */
const surface = document.createElement('canvas')
/**
 * The address and turn that were last asked for, such as `blob:… 1`. Filters are missing from it
 * because CSS lays them over the canvas, so a new filter needs no new drawing.
 */
let drawn = ''

async function draw() {
  const { url, turns = 0 } = shown() ?? {}
  const wanted = `${url} ${turns}`
  if (!url || drawn === wanted) return
  // Set before the wait: a second call for the same picture returns at once, and a slower read of
  // an earlier one finds another value here and doesn't draw over the newer.
  drawn = wanted
  try {
    const picture = await read(url)
    // Only the preview is kept small: 4000×3000 becomes 1400×1050. `flattened` draws from the
    // file's address again, in full size.
    if (drawn === wanted) drawTurned(surface, picture, turns, { most: 1_400 })
  } catch {
    surface.width = 0
  }
  // Its stamps follow its height.
  repaint()
}

/**
 * An index among the marks means nothing for another item, so the chosen stamp is dropped with
 * each change of item.
 */
function select(i: number) {
  stageSel = i
  stageMarkSel = -1
  draw()
  repaint()
}

async function rotate() {
  const item = shown()
  if (!item?.url) return
  try {
    // Decoded only as a trial: a picture that can't be read keeps its turn and its stamps.
    await read(item.url)
  } catch {
    toast('⚠️ rotate failed')
    return
  }
  stageMarkSel = -1
  // Three quarter turns and one more come back to 0, which `stageItemDirty` counts as unturned.
  // The stamps go, since their places are parts of a width and height that swap with the turn.
  change({ turns: (item.turns + 1) % 4, marks: [] })
  draw()
}

/**
 * The new stamp comes last, so it lies on top, and it is chosen at once, so that the size and
 * remove buttons work on it.
 */
function addMark(mark: Stamp) {
  const marks = [...(shown()?.marks ?? []), mark]
  stageMarkSel = marks.length - 1
  change({ marks })
}

function removeMark() {
  if (stageMarkSel < 0) return
  // The filter reads `stageMarkSel`, so the choice may be cleared only after it has run.
  const marks = shown()?.marks.filter((_, i) => i !== stageMarkSel)
  stageMarkSel = -1
  change({ marks })
}

/**
 * The check runs at each press, not when the handler is made, so it follows whichever item shows
 * by then.
 */
const needsPicture = (run: () => unknown) => () => {
  if (isPicture(shown())) run()
  else toast('Pick an image first')
}

const openPalette = needsPicture(() => {
  palette = !palette
  repaint()
})

const addText = needsPicture(async () => {
  // Trimmed before it is cut to 60, so leading blanks don't use up the room. Blank or absent words
  // add no stamp.
  const words = (await inputModal('Text stamp', 'Words on the picture'))?.trim().slice(0, 60)
  if (words) addMark({ t: 'text', s: words, x: 0.5, y: 0.82, size: 0.09 })
})

/**
 * Answers a handler for one step: 0.09 grows to 0.11, and at 0.5 or 0.04 further presses change
 * nothing.
 */
const resize = (by: number) => () => changeMark(({ size }) => ({ size: within(size + by, SMALLEST, LARGEST) }))

/**
 * Steps in parts of the picture, not pixels. `y` grows downwards, so up is negative.
 */
const MOVES: Readonly<Record<string, readonly [x: number, y: number]>> = {
  ArrowLeft: [-STEP, 0],
  ArrowRight: [STEP, 0],
  ArrowUp: [0, -STEP],
  ArrowDown: [0, STEP],
}

const stamp = (mark: Stamp, i: number) => {
  const choose = () => {
    stageMarkSel = i
    repaint()
  }
  // Capturing the pointer keeps the moves coming to this stamp when the finger or mouse runs ahead
  // of it. `drag` also tells a drag from mere hovering by that capture.
  const press = (event: PointerEvent) => {
    choose()
    if (event.currentTarget instanceof Element) event.currentTarget.setPointerCapture(event.pointerId)
  }
  const drag = ({ currentTarget, pointerId, clientX, clientY }: PointerEvent) => {
    if (!(currentTarget instanceof Element) || !currentTarget.hasPointerCapture(pointerId)) return
    // Measured on the canvas as it is laid out now: with its left edge at 100 and a width of 400,
    // a pointer at 300 gives x = 0.5. Beyond the edges the stamp stops at 0 or 1.
    const { left, top, width, height } = surface.getBoundingClientRect()
    changeMark(() => ({ x: within((clientX - left) / width, 0, 1), y: within((clientY - top) / height, 0, 1) }))
  }
  const keys = (event: KeyboardEvent) => {
    // Keys that aren't arrows give no step and keep what the browser does with them; for arrows
    // that is prevented, so the page doesn't scroll along.
    const [x, y] = MOVES[event.key] ?? []
    if (event.key === 'Delete') removeMark()
    if (x === undefined || y === undefined) return
    event.preventDefault()
    changeMark((own) => ({ x: within(own.x + x, 0, 1), y: within(own.y + y, 0, 1) }))
  }
  // Letters are sized by the height at which the canvas is shown, with 300 standing in while it
  // has none: a size of 0.12 is then 36px. `draw` and the resize observer repaint so that this is
  // worked out again.
  const high = Math.max(60, surface.clientHeight || 300)
  const style = `left: ${mark.x * 100}%; top: ${mark.y * 100}%; font-size: ${Math.max(14, Math.round(high * mark.size))}px`
  return html`
    <button type="button" class="stamp" style=${style} aria-pressed=${i === stageMarkSel} @focus=${choose} @pointerdown=${press} @pointermove=${drag} @keydown=${keys}>${mark.s}</button>`
}

const tile = ({ name }: File) => html`<span class="file-tile">📄 ${(name || 'file').slice(0, 18)}</span>`

const thumb = ({ url, file, turns, filter }: StagedItem, i: number) => html`
  <button type="button" aria-label=${file.name || 'file'} aria-pressed=${i === stageSel} @click=${() => select(i)}>
    ${url ? html`<img src=${url} alt="" style="rotate: ${turns * 90}deg; filter: ${cssOf(filter)}">` : tile(file)}
  </button>`

const main = (item: StagedItem | undefined) =>
  item?.url
    ? html`<div class="picture-box" style="--look: ${cssOf(item.filter)}">${surface}${item.marks.map(stamp)}</div>`
    : item && tile(item.file)

/**
 * A value that isn't in the table counts as no filter.
 */
const chooseFilter = ({ target }: Event) => {
  const filter = target instanceof HTMLSelectElement && STAGE_FILTERS[target.value] ? target.value : 'none'
  if (isPicture(shown())) change({ filter })
}

const tools = (item: StagedItem | undefined) => html`
  <div class="tools" ?inert=${!isPicture(item)}>
    ${iconButton(RotateCw, 'Rotate 90°', rotate)}
    ${
      // Where the browser can't colour a drawing, what is sent would differ from what is seen.
      'filter' in CanvasRenderingContext2D.prototype
        ? html`<select aria-label="Filter" @change=${chooseFilter}>${Object.entries(STAGE_FILTERS).map(([key, { words }]) => html`<option value=${key} .selected=${key === item?.filter}>${words}</option>`)}</select>`
        : nothing
    }
    <button type="button" class="small" aria-expanded=${palette} @click=${openPalette}>${label('😀 Stickers')}</button>
    <button type="button" class="small" @click=${addText}>${label('🔤 Text', Type)}</button>
    <span class="for-stamp" ?inert=${stageMarkSel < 0}>
      ${iconButton(ZoomIn, 'Bigger', resize(STEP))}
      ${iconButton(ZoomOut, 'Smaller', resize(-STEP))}
      ${iconButton('remove', 'Remove stamp', removeMark)}
    </span>
  </div>`

const emojis = () =>
  palette
    ? html`<div class="palette">${STAGE_EMOJIS.map((s) => html`<button type="button" @click=${() => addMark({ t: 'emoji', s, x: 0.5, y: 0.5, size: 0.12 })}>${s}</button>`)}</div>`
    : nothing

/**
 * Shift+Enter stays a line break, and an Enter that ends an input method's composition must not
 * send. Pressing the form's main button takes the same way as a click on it.
 */
function sendByKey(event: KeyboardEvent) {
  if (event.key !== 'Enter' || event.shiftKey || event.isComposing || !(event.target instanceof HTMLTextAreaElement))
    return
  event.preventDefault()
  event.target.form?.querySelector<HTMLElement>('button.main')?.click()
}

/** Only what was changed is drawn anew; everything else goes out byte for byte. */
async function finished(item: StagedItem) {
  const { file, url } = item
  if (!url || !stageItemDirty(item)) return file
  if (file.type === 'image/gif') toast('⚠️ GIF flattens to a still when edited')
  // Only the last extension is replaced, as the bytes are now a PNG: `a.b.jpg` becomes `a.b.png`,
  // and `.jpg`, with nothing left before it, `image.png`.
  const name = `${file.name.replace(/\.[^.]*$/, '') || 'image'}.png`
  return new File([await flattened(await read(url), item)], name, { type: 'image/png' })
}

/**
 * Files go up one after another. Each result is noted as soon as it is there, so when one upload
 * throws, another run skips those already sent and goes on from the failed one.
 */
async function sendAll(channelId: string) {
  for (const [i, item] of stageItems.entries()) {
    if (item.sent) continue
    toast(html`⏫ ${i + 1}/${stageItems.length} <b>${item.file.name || 'file'}</b>…`)
    const sent = await uploadAttachment(await finished(item), channelId)
    stageItems = stageItems.map((own) => (own.file === item.file ? { ...own, sent } : own))
  }
}

const staged = (file: File): StagedItem => ({
  file,
  url: file.type.startsWith('image/') ? URL.createObjectURL(file) : undefined,
  turns: 0,
  filter: 'none',
  marks: [],
})

/** Answers the caption, and the files once the world has them; none when the person changed their mind. */
export async function openStage(files: readonly File[], baseText: string, channelId: string) {
  // Kept apart from `stageItems`, whose entries are replaced with each change: the object URLs
  // made here are released through this list at the end.
  const own = files.map(staged)
  stageItems = own
  palette = false
  let caption = baseText
  // There the keyboard would cover the picture.
  const touch = matchMedia('(pointer: coarse)').matches
  const write = ({ target }: Event) => {
    if (target instanceof HTMLTextAreaElement) caption = target.value
  }
  // The stamps' letters follow the canvas height, so a change of size needs a repaint. The `ref`
  // callback gets the element when it appears and nothing when it goes, which ends the watching.
  const sizes = new ResizeObserver(repaint)
  const follow = (place?: Element) => (place ? sizes.observe(place) : sizes.disconnect())
  const content = () => {
    const item = shown()
    return html`
      <h2>${label('📎 Prepare send', 'image')}</h2>
      ${stageItems.length > 1 ? html`<div class="strip">${stageItems.map(thumb)}</div>` : nothing}
      <div class="shown" ${ref(follow)}>${main(item)}</div>
      ${tools(item)}
      ${emojis()}
      <textarea name="caption" rows="1" aria-label="Caption" placeholder="Add a caption… (optional)" ?autofocus=${!touch} .defaultValue=${baseText} @input=${write} @keydown=${sendByKey}></textarea>
      <footer>${closeButton('stage')}<button class="main" ?autofocus=${touch}>Send ➤</button></footer>`
  }
  const answer = dialog('stage', content, () => sendAll(channelId))
  // Drops the choice left from an earlier stage and starts the first drawing.
  select(0)
  paintNow()
  const sent = await answer
  // Not before the dialog is done, because thumbnails, `draw` and `finished` all read these
  // addresses until then.
  for (const { url } of own) if (url) URL.revokeObjectURL(url)
  const attachments = sent ? stageItems.flatMap((item) => item.sent ?? []) : []
  // Another stage may have been opened during the wait. The shared list is emptied only while it
  // still holds files of this one.
  if (stageItems.some(({ file }) => own.some((item) => item.file === file))) stageItems = []
  return { caption, attachments }
}
