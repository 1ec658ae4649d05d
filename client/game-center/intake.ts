/** How a game's file gets here: picked, dropped, pasted as an address, or handed over by the app. None is uploaded. */

import type { RomHandoff } from '../page/desktop.ts'
import { fieldAt, fill, typedAt } from '../page/fields.ts'
import { pickFile } from './pick.ts'
import { startGame } from './session.ts'
import { autoTitleCard, effPresets, override } from './shelf.ts'
import { chooseSystem, chosenSystem, say, toTop } from './status.ts'
import { dotted, endingsOf, guessSystem } from './systems.ts'

/** 90 MiB of text, as the desktop application takes it. */
const LONGEST = 94_371_840
const MOST_HANDOFFS = 2

let droppedFile: File | undefined

const picker = () => {
  const own = fieldAt('romfile')
  return own instanceof HTMLInputElement ? own : undefined
}

/** Pages on the internet come encrypted; one's own network may do without. */
const OFFERED = /^(https:\/\/|http:\/\/(localhost|127\.|192\.168\.|10\.|172\.(1[6-9]|2\d|3[01])\.))/i

/** The last part of an address, as people read it. */
export function nameFrom(url: string, otherwise: string) {
  try {
    return decodeURIComponent(url.split('?')[0]?.split('/').at(-1) ?? '') || otherwise
  } catch {
    return otherwise
  }
}

export function loadAndPlay() {
  const file = droppedFile ?? picker()?.files?.[0]
  if (file) {
    autoTitleCard(file.name)
    droppedFile = undefined
    return startGame(URL.createObjectURL(file), file.name)
  }
  const url = typedAt('romurl')
  if (!OFFERED.test(url)) return say('Choose a ROM file or paste an https:// ROM URL first.')
  return startGame(url, nameFrom(url, url))
}

const takeOver = (event: DragEvent) => {
  if (event.dataTransfer?.types.includes('Files')) event.preventDefault()
}

function takeDropped(event: DragEvent) {
  const [file] = event.dataTransfer?.files ?? []
  if (!file) return
  event.preventDefault()
  droppedFile = file
  const own = picker()
  // What plays outside the page reads the file from there.
  if (own && event.dataTransfer) own.files = event.dataTransfer.files
  fill('romurl', '')
  chooseSystem(guessSystem(file.name))
  say(`Dropped ${file.name} — press ▶ Load + Play. (Stays on your device, never uploaded.)`)
}

const NAMELESS = ['mgba-gba', 'mgba-gb', 'mgba-gbc', 'fceumm', 'snes9x', 'genesis_plus_gx']

const ownName = (sys: string) => `rom.${NAMELESS.includes(sys) ? endingsOf(sys)[0] : 'rom'}`

function boot(file: Blob, name: string) {
  chooseSystem(guessSystem(name))
  return startGame(URL.createObjectURL(file), name || ownName(chosenSystem()))
}

function takeMessage({ origin, data }: MessageEvent) {
  const rom: { name?: unknown; blob?: unknown } | undefined = origin === location.origin ? data?.retroRom : undefined
  if (rom?.blob instanceof Blob) boot(rom.blob, typeof rom.name === 'string' ? rom.name : '')
}

export async function bootDrop(list: readonly RomHandoff[]) {
  const rom = list.at(-1)
  if (!rom) return
  if (list.length > 1) say(`${list.length} ROMs dropped — playing the latest.`)
  if (typeof rom.dataUrl !== 'string' || rom.dataUrl.length > LONGEST)
    return say('Dropped ROM too big — load it from file instead.')
  try {
    const text = atob(rom.dataUrl.slice(rom.dataUrl.indexOf(',') + 1))
    const bytes = Uint8Array.from(text, (sign) => sign.charCodeAt(0))
    await boot(new Blob([bytes], { type: 'application/octet-stream' }), String(rom.name ?? ''))
  } catch {
    say('Dropped ROM handoff failed — drop the file inside this window instead.')
  }
}

/** What the desktop application holds for this page. Whatever is left waits for the next time that it opens. */
async function takeHandoffs() {
  const kept: RomHandoff[] = []
  try {
    for (let n = 0; n < MOST_HANDOFFS; n++) {
      const rom = await globalThis.brimlakeRetro?.takeRom?.()
      if (rom?.dataUrl) kept.push(rom)
    }
  } catch {}
  await bootDrop(kept)
}

/** A card that plays a file of this device: browsers keep no path to it, so it is picked anew. */
export async function playLocalCard(at: number) {
  const card = effPresets()[at]
  if (!card) return
  const file = await pickFile('localpick', dotted(endingsOf(card.s)))
  if (!file) return
  chooseSystem(card.s)
  if (file.name !== card.n) {
    override(at, { n: file.name.slice(0, 80), s: card.s, u: '', local: 1 })
    say(`Card retitled to "${file.name}" to match your file.`)
  }
  startGame(URL.createObjectURL(file), file.name, card.s)
  toTop()
}

export function startIntake() {
  document.addEventListener('dragover', takeOver)
  document.addEventListener('drop', takeDropped)
  addEventListener('message', takeMessage)
  takeHandoffs()
  // The application only brings an open page to the front.
  if (globalThis.brimlakeRetro) addEventListener('focus', takeHandoffs)
  const opener: Window | null = window.opener
  opener?.postMessage({ retroReady: 1 }, location.origin)
}
