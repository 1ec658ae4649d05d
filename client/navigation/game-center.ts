/** The way to the Game Center, and a game's file that is dropped on the app: it goes along. */
import { html } from 'lit-html'
import { toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { bare, ownOrigin } from '../page/worlds.ts'

const ROM_EXTS = /\.(gb|gbc|gba|nes|sfc|smc|md|gen|bin|zip|7z)$/i
const isRomFile = ({ name }: File) => ROM_EXTS.test(name)

/** When the new page was not heard of by then, it is sent its file all the same. */
const READY = 4_000
const SLICE = 8_192

/** The world that the Game Center is to use: the one where this person's session is. */
const retroApiUrl = () => bare(S.apiBase || ownOrigin())

const openTab = () => open(`/retro.html#api=${encodeURIComponent(retroApiUrl())}`, '_blank')

/** Answers the tab that was opened, if it was one. */
export async function openRetro() {
  try {
    if (globalThis.brimlakeRetro) {
      await globalThis.brimlakeRetro.open(retroApiUrl())
      return null
    }
  } catch {}
  return openTab()
}

export function visitRetro() {
  openRetro()
  toast(html`🕹️ Game Center lives at <b>/retro.html</b>`)
}

export function offerRetro() {
  openRetro()
  toast(html`🕹️ Open <b>/retro.html</b> — load a ROM you own and play while you chat`)
}

async function textOf(file: File) {
  const bytes = new Uint8Array(await file.arrayBuffer())
  let text = ''
  for (let at = 0; at < bytes.length; at += SLICE) text += String.fromCharCode(...bytes.subarray(at, at + SLICE))
  return `data:application/octet-stream;base64,${btoa(text)}`
}

async function handToWindow(bridge: NonNullable<typeof brimlakeRetro>, file: File) {
  toast('🕹️ Opening Game Center…')
  try {
    await bridge.sendRom({ name: file.name, dataUrl: await textOf(file) })
    await bridge.open(retroApiUrl())
  } catch {
    toast('⚠️ ROM handoff failed — drop the ROM inside the Game Center window instead')
  }
}

function handToTab(file: File) {
  const tab = openTab()
  if (!tab) return toast('⚠️ Allow popups for the Game Center, or drop the ROM inside Retro Room')
  toast('🕹️ Opening Game Center…')
  const heard = new AbortController()
  function send() {
    if (heard.signal.aborted) return
    heard.abort()
    if (!tab?.closed) tab?.postMessage({ retroRom: { name: file.name, blob: file } }, location.origin)
  }
  const hear = ({ origin, source, data }: MessageEvent) => {
    if (origin === location.origin && source === tab && data?.retroReady) send()
  }
  addEventListener('message', hear, { signal: heard.signal })
  setTimeout(send, READY)
}

/** Only when every file is a game: all others are for the conversation. */
function takeRoms(event: DragEvent) {
  const files = [...(event.dataTransfer?.files ?? [])]
  const [file] = files
  if (!file || !files.every(isRomFile)) return
  event.preventDefault()
  event.stopImmediatePropagation()
  // The conversation was marked as the place to drop on.
  for (const marked of document.querySelectorAll('.dragging')) marked.classList.remove('dragging')
  const bridge = globalThis.brimlakeRetro
  if (bridge) handToWindow(bridge, file)
  else handToTab(file)
}

/** Ahead of whatever else takes files. */
export function startRomDrops() {
  const allow = (event: DragEvent) => event.dataTransfer?.types.includes('Files') && event.preventDefault()
  document.addEventListener('dragover', allow, true)
  document.addEventListener('drop', takeRoms, true)
}
