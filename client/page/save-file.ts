/** Giving the person a file: made here, or asked of the world. */
import { S } from './state.ts'

const RELEASE_AFTER = 30_000

export function saveFile(file: Blob, download: string) {
  const href = URL.createObjectURL(file)
  Object.assign(document.createElement('a'), { href, download }).click()
  setTimeout(() => URL.revokeObjectURL(href), RELEASE_AFTER)
}

/** An answer that is a file and not one to read. */
export async function saveFrom(where: string, download: string) {
  const answer = await fetch(S.apiBase + where, { headers: { authorization: `Bearer ${S.token}` } })
  if (!answer.ok) {
    const { error } = await answer.json().catch(() => ({}))
    throw new Error(typeof error === 'string' ? error : 'download failed')
  }
  saveFile(await answer.blob(), download)
}
