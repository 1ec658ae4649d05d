/** What the person notes down on a server for themselves. */
import { syncedMap } from '../page/synced-map.ts'

const notes = syncedMap('bm_servernotes', '/api/pnotes', 'notes')

export const pullPnotes = notes.pull

export const noteOn = (guildId: string) => notes.read()[guildId] ?? ''

export function keepNote(guildId: string, text: string) {
  const { [guildId]: before, ...others } = notes.read()
  const note = text.trim().slice(0, 1_000)
  if (note !== (before ?? '')) notes.write(note ? { ...others, [guildId]: note } : others)
}
