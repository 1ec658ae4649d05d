/** A channel's last messages as a public feed, where its moderators allow it. */
import type { Message } from '../../common/records/message.ts'
import { guildChan, messagesIn, userById } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'

const MOST = 20

/** Signs that have a meaning in XML are spelled out, and those that it can't hold are left out. */
const xml = (text: string) =>
  text
    .replace(/[^\P{Cc}\t\n\r]|[\uFFFE\uFFFF]/gu, '')
    .replaceAll('&', '&amp;')
    .replaceAll('<', '&lt;')
    .replaceAll('>', '&gt;')

function item(world: World, { id, channelId, authorId, content, createdAt }: Message) {
  const author = userById(world, authorId)?.username ?? 'someone'
  return `<item>
<title>${xml(`${author}: ${content.slice(0, 80)}`)}</title>
<link>${xml(`${world.settings.publicUrl}/#${channelId}/${id}`)}</link>
<guid isPermaLink="false">${xml(id)}</guid>
<pubDate>${new Date(createdAt).toUTCString()}</pubDate>
<description>${xml(content.slice(0, 500))}</description>
</item>`
}

export function feed(world: World) {
  world.http.get('/rss/:cid', { open: true }, ({ params, reply }) => {
    const place = guildChan(world, params.cid)
    if (!place?.channel.rssOut) {
      reply.code(404).type('text/plain; charset=utf-8')
      return 'no public feed here (mods enable RSS-out in Edit Channel)'
    }
    const { channel, guild } = place
    // What members in quarantine write is for moderators only.
    const messages = messagesIn(world, channel.id).filter(({ quar }) => !quar)
    reply.type('application/rss+xml; charset=utf-8')
    return `<?xml version="1.0" encoding="UTF-8"?>
<rss version="2.0">
<channel>
<title>${xml(`Brimlake #${channel.name}`)}</title>
<link>${xml(world.settings.publicUrl)}</link>
<description>${xml(`Latest in #${channel.name} on ${guild.name}`)}</description>
${messages
  .slice(-MOST)
  .reverse()
  .map((message) => item(world, message))
  .join('\n')}
</channel>
</rss>
`
  })
}
