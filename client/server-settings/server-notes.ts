/** What the person notes down on a server for themselves: kept on this device, and by the world for their others. */
import { api } from '../page/api.ts'
import { jparse, lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'

const KEY = 'bm_servernotes'
const PAUSE = 1_500

type Notes = Readonly<Record<string, string>>
const read = () => jparse<Notes>(lsGet(KEY), {})

let timer = 0

/** Tells the world of all notes, once nothing more changes. */
function pushPnotes() {
  clearTimeout(timer)
  timer = window.setTimeout(() => api('PUT', '/api/pnotes', { notes: read() }).catch(() => {}), PAUSE)
}

export const noteOn = (guildId: string) => read()[guildId] ?? ''

export function keepNote(guildId: string, text: string) {
  const { [guildId]: before, ...others } = read()
  const note = text.trim().slice(0, 1_000)
  if (note === (before ?? '')) return
  lsSet(KEY, JSON.stringify(note ? { ...others, [guildId]: note } : others))
  pushPnotes()
}

/** Adds what was noted elsewhere; on this device its own notes win. */
export async function pullPnotes() {
  const { notes } = await api<{ notes: Notes }>('GET', '/api/pnotes')
  lsSet(KEY, JSON.stringify({ ...notes, ...read() }))
  repaint()
}
