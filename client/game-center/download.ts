/** Keeping a game's file. */
import { saveFile } from '../page/save-file.ts'
import { say } from './status.ts'
import { absolute } from './world.ts'

const LONGEST_ENDING = 5

/** A name that any system takes, with the ending that the address has. */
export function fileNameOf(name: string, url: string) {
  const end = url.split('?')[0]?.split('/').at(-1) ?? ''
  const ending = `.${end.split('.').at(-1)}`
  return (name || 'rom').replace(/[\\/:*?"<>|]/g, '') + (ending.length > LONGEST_ENDING ? '' : ending)
}

/** Hosts that give their files to no other page open in a tab of their own. */
export async function downloadRom(url: string, name: string) {
  if (!url) return
  const whole = absolute(url)
  say(`Downloading "${name}"…`)
  try {
    const answer = await fetch(whole)
    if (!answer.ok) throw new Error(String(answer.status))
    saveFile(await answer.blob(), name || 'rom')
    say(`Saved "${name}" — keep it, replay it, share it.`)
  } catch {
    const isWeb = /^https?:/i.test(whole)
    say(isWeb && open(whole, '_blank') ? `Opened "${name}" in a new tab.` : 'Download blocked by browser.')
  }
}
