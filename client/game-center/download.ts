/** Keeping a game's file. */
import { say } from './status.ts'
import { absolute } from './world.ts'

const RELEASE = 4_000
const LONGEST_ENDING = 5

/** A name that any system takes, with the ending that the address has. */
export function fileNameOf(name: string, url: string) {
  const end = url.split('?')[0]?.split('/').at(-1) ?? ''
  const ending = `.${end.split('.').at(-1)}`
  return (name || 'rom').replace(/[\\/:*?"<>|]/g, '') + (ending.length > LONGEST_ENDING ? '' : ending)
}

function save(file: Blob, name: string) {
  const address = URL.createObjectURL(file)
  Object.assign(document.createElement('a'), { href: address, download: name }).click()
  setTimeout(URL.revokeObjectURL, RELEASE, address)
}

/** Hosts that give their files to no other page open in a tab of their own. */
export async function downloadRom(url: string, name: string) {
  if (!url) return
  const whole = absolute(url)
  say(`Downloading "${name}"…`)
  try {
    const answer = await fetch(whole)
    if (!answer.ok) throw new Error(String(answer.status))
    save(await answer.blob(), name || 'rom')
    say(`Saved "${name}" — keep it, replay it, share it.`)
  } catch {
    const isWeb = /^https?:/i.test(whole)
    say(isWeb && open(whole, '_blank') ? `Opened "${name}" in a new tab.` : 'Download blocked by browser.')
  }
}
