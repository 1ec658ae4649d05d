/** What was begun and not sent yet, by conversation: kept on this device, and in the world for the person's others. */
import { api } from '../page/api.ts'
import { curChanId, ent, S } from '../page/state.ts'
import { jparse, lsGet, lsSet } from '../page/storage.ts'
import { field, isFree, setText } from './field.ts'
import { isSealedPlace } from './sealed-sending.ts'

const KEY = 'bm_drafts'
const LONGEST = 4_000
const PAUSE = 500

const keepsDrafts = () => ent().includes('drafts_plus')
const drafts = () => jparse<Record<string, string>>(lsGet(KEY), {})
/** Each account has its own, in each world. */
const draftKey = (id: string) => [S.apiBase, S.user?.id, id].join(' ')

let told: Promise<unknown> = Promise.resolve()

/** One after another, so that the world ends up with the last. */
function tellWorld(channelId: string, text: string) {
  const { token } = S
  told = told.then(() => S.token === token && api('PUT', '/api/drafts', { channelId, text })).catch(() => {})
}

function keep(id: string | undefined, text: string) {
  if (!id || !keepsDrafts()) return
  const { [draftKey(id)]: before = '', ...others } = drafts()
  if (text === before) return
  lsSet(KEY, JSON.stringify(text ? { ...others, [draftKey(id)]: text } : others))
  // What will be sealed is nothing for the world.
  tellWorld(id, isSealedPlace(id) ? '' : text)
}

let timer = 0

/** Keeps what is written by now for when the person comes back here, once they pause. */
export function noteDraft() {
  clearTimeout(timer)
  timer = window.setTimeout(keep, PAUSE, curChanId(), field()?.value.slice(0, LONGEST) ?? '')
}

export function clearComposer() {
  clearTimeout(timer)
  setText('')
  keep(curChanId(), '')
}

export function restoreDraft() {
  const text = keepsDrafts() && drafts()[draftKey(curChanId() ?? '')]
  if (text && isFree()) setText(text)
}

/** Takes over what was begun on other devices. What was written here stays. */
export async function pullDrafts() {
  const { token } = S
  if (!keepsDrafts()) return
  const answer = await api<{ drafts: Record<string, { text: string }> }>('GET', '/api/drafts').catch(() => undefined)
  if (!answer || S.token !== token) return
  const elsewhere = Object.entries(answer.drafts).map(([id, { text }]) => [draftKey(id), text])
  lsSet(KEY, JSON.stringify({ ...Object.fromEntries(elsewhere), ...drafts() }))
  restoreDraft()
}
