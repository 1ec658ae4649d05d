/** Who is here, as the world tells it. */
import { when } from '../page/announce.ts'
import { hear } from '../page/socket.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { ensureUsers } from './users.ts'

export function startPeople() {
  hear('ready', ({ presence }) => {
    S.presence = presence
    repaint()
  })
  hear('presence', async ({ userId, ...entry }) => {
    const { [userId]: _before, ...others } = S.presence
    S.presence = entry.status === 'offline' ? others : { ...others, [userId]: entry }
    repaint()
    if (await ensureUsers([userId])) repaint()
  })
  when('reconnected', () => repaint())
}
