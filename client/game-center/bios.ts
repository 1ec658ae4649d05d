/** A console's own software, picked by its owner: it stays on the device, for as long as the page lives. */
import { lsSet } from '../page/storage.ts'
import { pickFile } from './pick.ts'
import { say } from './status.ts'

let url = ''
export const biosUrl = () => url

export async function pickBios() {
  const file = await pickFile('biosfile', '.bin,.rom,.bios,.fw')
  if (!file) return
  url = URL.createObjectURL(file)
  lsSet('bm_retro_bios', file.name)
  say(`BIOS "${file.name}" loaded for this session — boot PSX/NDS now.`)
}
