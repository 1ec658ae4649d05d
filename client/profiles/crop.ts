/** Framing a picture for the avatar: it is seen through its outline, moved and enlarged. */
import './crop.css'
import { html } from 'lit-html'
import { Scissors } from 'lucide'
import type { AVATAR_SHAPES } from '../../common/looks.ts'
import type { SelfUser } from '../../common/records/user.ts'
import { uploadFetch } from '../media/upload.ts'
import { api } from '../page/api.ts'
import { closeButton, dialog } from '../page/dialogs.ts'
import { icon } from '../page/icons.ts'
import { toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { knowSelf } from '../people/own.ts'

type Shape = (typeof AVATAR_SHAPES)[number]

/** Shapes that are taller than wide. */
const AVATAR_PORTRAIT: readonly Shape[] = ['oval', 'pill', 'arch']

/**
 * The widest the outline gets on screen, in pixels. The saved picture has its own size, so this
 * does not limit its sharpness.
 */
const MOST_WIDE = 320
/** The finished picture's width, in pixels. */
const EDGE = 512
const STEP = 8

/** Where a picture lies behind its outline. It always covers all of it. */
export function cropOf(image: { width: number; height: number }, width: number, height: number) {
  // The offsets are where the picture's top left corner lies, measured from the outline's corner
  // in screen pixels. They are zero or negative, as a positive one would leave a gap.
  const state = { zoom: 1, x: 0, y: 0 }
  // The larger of the two ratios makes the picture cover the outline both ways. A 1000 × 500
  // picture behind 320 × 320 gets max(0.32, 0.64) = 0.64 and is laid out as 640 × 320 at zoom 1.
  const scale = () => Math.max(width / image.width, height / image.height) * state.zoom
  // Keeps an offset between room - size and 0. With 640 laid out in 320, 50 becomes 0 and -400
  // becomes -320. If both sizes are equal, only 0 is left.
  const inside = (at: number, size: number, room: number) => Math.min(0, Math.max(room - size, at))
  const move = (x: number, y: number) => {
    state.x = inside(x, image.width * scale(), width)
    state.y = inside(y, image.height * scale(), height)
  }
  return {
    state,
    move,
    zoomTo(zoom: number) {
      // Zero and NaN count as 1, then the zoom is held between 1 and 3. Below 1 the picture would
      // no longer cover the outline.
      state.zoom = Math.min(3, Math.max(1, zoom || 1))
      // The offsets must be limited anew, since zooming out shrinks the picture. One 640 wide at
      // zoom 1 may lie at -960 at zoom 2, but at no less than -320 once it is back at 1.
      move(state.x, state.y)
    },
    /** The picture as it is laid out. */
    size: () => ({ width: image.width * scale(), height: image.height * scale() }),
    /** The part of it that shows, in its own pixels. */
    part: () => [-state.x / scale(), -state.y / scale(), width / scale(), height / scale()] as const,
  }
}

type Crop = ReturnType<typeof cropOf>

async function cut(image: HTMLImageElement, crop: Crop, isTall: boolean) {
  // A tall picture is 512 × 640. The 1.25 must match the one in openCrop, or the part that was
  // framed would be stretched when drawn.
  const canvas = Object.assign(document.createElement('canvas'), { width: EDGE, height: isTall ? EDGE * 1.25 : EDGE })
  // `part` gives the source rectangle in the picture's own pixels. For the 1000 × 500 picture at
  // scale 0.64 with x at -160, that is 250, 0, 500, 500, so the full resolution is used and not
  // the screen's.
  canvas.getContext('2d')?.drawImage(image, ...crop.part(), 0, 0, canvas.width, canvas.height)
  const picture = await new Promise<Blob | null>((done) => canvas.toBlob(done, 'image/png'))
  // A canvas that can't be encoded hands over null instead of failing, so the failure is raised
  // here.
  if (!picture) throw new Error('crop failed')
  return new File([picture], 'avatar.png', { type: 'image/png' })
}

async function wear(picture: File) {
  // The upload comes first because the profile stores only the address it returns.
  const { url } = await uploadFetch(picture)
  const { user } = await api<{ user: SelfUser }>('PATCH', '/api/auth/me', { avatar: url })
  knowSelf(user)
  toast('✅ Avatar cropped + set')
}

async function read(url: string) {
  const image = new Image()
  image.src = url
  await image.decode()
  // An image can decode and still report no size of its own. The scale divides by both sides, so
  // zero must not get through.
  if (!image.naturalWidth || !image.naturalHeight) throw new Error('It has no size')
  return image
}

/**
 * The steps move the picture and not the frame: the left arrow shifts it left and brings more of
 * its right side into view.
 */
const KEYS: Readonly<Record<string, readonly [x: number, y: number]>> = {
  ArrowLeft: [-STEP, 0],
  ArrowRight: [STEP, 0],
  ArrowUp: [0, -STEP],
  ArrowDown: [0, STEP],
}

function frame(image: HTMLImageElement, crop: Crop, shape: Shape, height: number) {
  const { state } = crop
  // The distance between the picture's offset and the pointer, taken at the press, and undefined
  // while nothing is held. With x at -20 and the pointer at 100 it is -120, so moving the pointer
  // to 110 puts x at -10.
  let held: { x: number; y: number } | undefined
  const move = (x: number, y: number) => {
    crop.move(x, y)
    repaint()
  }
  const press = (event: PointerEvent) => {
    event.preventDefault()
    // Capturing the pointer keeps the moves and the release coming here even when it leaves the
    // outline.
    if (event.currentTarget instanceof Element) event.currentTarget.setPointerCapture(event.pointerId)
    held = { x: state.x - event.clientX, y: state.y - event.clientY }
  }
  const drag = ({ clientX, clientY }: PointerEvent) => held && move(held.x + clientX, held.y + clientY)
  const drop = () => {
    held = undefined
  }
  const byKey = (event: KeyboardEvent) => {
    const [x, y] = KEYS[event.key] ?? []
    if (x === undefined || y === undefined) return
    // Only the arrow keys are held back, so that they don't scroll. Tab and the others must keep
    // working.
    event.preventDefault()
    move(state.x + x, state.y + y)
  }
  const zoom = ({ target }: Event) => {
    if (target instanceof HTMLInputElement) crop.zoomTo(Number(target.value))
    repaint()
  }
  // The picture's place is read anew at each drawing, which is why moving and zooming need only
  // change the crop and ask for a repaint.
  return () => {
    const { width, height: high } = crop.size()
    return html`
      <h2>${label('✂️ Crop avatar', Scissors)}</h2>
      <p class="hint">Drag to position · slider to zoom · cropped to your shape</p>
      <div id="crop-view" class="avatar ashape-${shape}" style="--disc: ${height}px" tabindex="0" role="application" aria-label="Picture: arrow keys move it"
        @pointerdown=${press} @pointermove=${drag} @pointerup=${drop} @pointercancel=${drop} @keydown=${byKey}>
        <img id="crop-img" src=${image.src} alt="" draggable="false" style="width: ${width}px; height: ${high}px; translate: ${state.x}px ${state.y}px">
      </div>
      <label class="with-zoom">${icon('search')}<span class="spoken">Zoom</span>
        <input type="range" id="crop-zoom" min="1" max="3" step="0.01" .defaultValue=${'1'} @input=${zoom}>
      </label>
      <footer>${closeButton('crop-modal')}<button class="main" id="crop-save">Use this</button></footer>`
  }
}

/** Lets someone frame a picture in their avatar's outline, and wears what shows. */
export async function openCrop(file: File, shape: Shape = S.user?.avatarShape ?? 'circle') {
  const url = URL.createObjectURL(file)
  try {
    const image = await read(url).catch(() => undefined)
    if (!image) return toast('⚠️ Could not read that image')
    const isTall = AVATAR_PORTRAIT.includes(shape)
    // In a window 360 wide this gives 288, and a tall outline is then 360 high. From a width of
    // 400 on it stays at 320.
    const width = Math.min(MOST_WIDE, innerWidth * 0.8)
    const height = isTall ? width * 1.25 : width
    const crop = cropOf({ width: image.naturalWidth, height: image.naturalHeight }, width, height)
    const save = async () => wear(await cut(image, crop, isTall))
    // The await matters: without it, the finally block would revoke the address at once, while the
    // dialog still shows the picture from it.
    return await dialog('crop-modal', frame(image, crop, shape, height), save)
  } finally {
    URL.revokeObjectURL(url)
  }
}
