/** Bridges: what is written in a channel is sent on to the addresses that its moderators gave. */
import type { Message } from '../../common/records/message.ts'
import { fetchPublic } from '../core/fetch-public.ts'
import { guildChan, userById } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { HELPER } from './create.ts'

/** Marks of what came over a bridge: it is never sent back. */
const ECHO = /^(🔗|🌐)/u

function sendOn(world: World, { authorId, channelId, content, quar }: Message) {
  const bridges = guildChan(world, channelId)?.channel.bridges ?? []
  if (!bridges.length || quar || authorId === HELPER || ECHO.test(content)) return
  const username = (userById(world, authorId)?.username ?? 'someone').slice(0, 40)
  const body = JSON.stringify({ content: content.slice(0, 1_900), username })
  for (const { outUrl = '' } of bridges) {
    if (!/^https:\/\//i.test(outUrl)) continue
    const headers = { 'content-type': 'application/json' }
    // Whether it arrives is the other side's affair.
    fetchPublic(world, outUrl, { method: 'POST', headers, body, ms: 5_000 }).catch(() => {})
  }
}

export const bridges = (world: World) => world.when('messageCreated', ({ message }) => sendOn(world, message))
