/** What the world's host has to tell everyone, above the conversation until it is closed. */
import { html, nothing } from 'lit-html'
import { when } from '../page/announce.ts'
import { api } from '../page/api.ts'
import { icon, iconButton } from '../page/icons.ts'
import { lsGet, lsSet } from '../page/storage.ts'
import { repaint, view } from '../page/views.ts'

interface Broadcast {
  id: string
  text: string
}

const KEY = 'bm_announce_dismiss'
const EVERY = 5 * 60_000

let live: Broadcast | null = null

/** Asks whether there is one. Without an answer the last one stays. */
export async function pollAnnounce() {
  const answer = await api<{ announce: Broadcast | null }>('GET', '/api/announce').catch(() => undefined)
  if (!answer) return
  live = answer.announce
  repaint()
}

function dismiss() {
  if (live) lsSet(KEY, live.id)
  live = null
  repaint()
}

const bar = () =>
  live && live.id !== lsGet(KEY)
    ? html`${icon('announce')}<p dir="auto">${live.text}</p>${iconButton('close', 'Dismiss', dismiss)}`
    : nothing

export function followBroadcasts() {
  view('#broadcast', bar)
  when('entered', pollAnnounce)
  when('reconnected', pollAnnounce)
  setInterval(pollAnnounce, EVERY)
}
