/** Games that no page can play: an emulator of the desktop does. */

import { html } from 'lit-html'
import { fieldAt, fill, typedAt } from '../page/fields.ts'
import { wordsOf } from '../page/notices.ts'
import { lsGet, lsSet } from '../page/storage.ts'
import { say } from './status.ts'
import { API } from './world.ts'

const KEY = 'bm_gc_emu'

export const keepEmulator = () => lsSet(KEY, typedAt('gcemu'))
/**
 * Anything stored other than 'gamecube', or nothing at all, means 'dolphin'.
 */
export const keptEmulator = () => (lsGet(KEY) === 'gamecube' ? 'gamecube' : 'dolphin')

/** An address of this page means nothing outside of it, so a picked file goes as its bytes. */
async function romOf(url: string) {
  const picker = fieldAt('romfile')
  const file = picker instanceof HTMLInputElement ? picker.files?.[0] : undefined
  // Only a blob address with a file still in the picker is swapped for the bytes. Every other
  // address goes to the desktop app as it is.
  if (!url.startsWith('blob:') || !file) return url
  return { name: file.name, data: new Uint8Array(await file.arrayBuffer()) }
}

export async function startNativeGame(url: string, name: string) {
  // What the field says wins over what was stored. The two lines below then bring field and
  // storage to the same value.
  const pack = typedAt('gcemu') || keptEmulator()
  fill('gcemu', pack)
  lsSet(KEY, pack)
  const emulator = pack === 'dolphin' ? 'Dolphin' : 'WhineCube r7'
  const bridge = globalThis.brimlakeNative
  if (!bridge)
    return say(
      html`🎮 GameCube needs the <b>desktop app</b> (WhineCube runs natively, not in a browser). <a href="${API}/downloads/whinecube-pack.zip">Download the emulator pack</a>, or open this room in the installed Brimlake.`,
    )
  say(`🎮 Launching "${name}" in ${emulator}… (first run downloads the emulator pack)`)
  try {
    // The file is read inside the try as well, so a file that can't be read is told of like a
    // failed launch.
    await bridge.launch(API, pack, await romOf(url))
    say(`🎮 "${name}" launched in ${emulator} — game plays on your PC, ROM never uploads.`)
  } catch (error) {
    say(`${emulator} launch failed: ${wordsOf(error)}`)
  }
}
