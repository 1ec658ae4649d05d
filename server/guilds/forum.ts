/** Forum channels: the tags of their posts, and templates to start one from. */
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { uid } from '../core/ids.ts'
import { guildChan } from '../core/look-ups.ts'
import { fields, text, texts } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { managedGuild, seenChannel } from './channels.ts'
import { guildCan } from './permissions.ts'
import { tellChannel } from './view.ts'

/**
 * The refusal further down spells this number out too, so both must change together.
 */
const MOST_TEMPLATES = 10

/**
 * Adding and deleting templates both pass here. The channel is found first, so an unknown id
 * answers 404 before rights are looked at, and then only channel managers go on. Reading goes
 * through seenChannel instead.
 */
function templatedChannel(world: World, me: User, channelId: string) {
  const { guild, channel } = guildChan(world, channelId) ?? refuse(404, 'not found')
  if (!guildCan(world, guild, me.id, 'MANAGE_CHANNELS')) refuse(403, 'mods only')
  return channel
}

export function forum(world: World) {
  const { http } = world

  http.post('/api/guilds/:id/forumtags', ({ me, params, body }) => {
    const guild = managedGuild(world, me, params.id)
    const { channelId, tags } = fields(body)
    // The id is looked for in this guild alone, so a channel of another guild answers 404 even to
    // its manager.
    const channel = guild.channels.find(({ id }) => id === channelId) ?? refuse(404, 'not found')
    // What is sent replaces the old tags, and at most ten of them stay.
    channel.forumTags = texts(tags, 100, 20).slice(0, 10)
    world.save()
    tellChannel(world, guild, channel, 'channel_update')
    return { ok: true, forumTags: channel.forumTags }
  })

  http.get('/api/channels/:cid/templates', ({ me, params }) => ({
    templates: seenChannel(world, me, params.cid).channel.postTemplates ?? [],
  }))

  http.post('/api/channels/:cid/templates', ({ me, params, body }) => {
    const channel = templatedChannel(world, me, params.cid)
    const given = fields(body)
    const template = { id: uid('pt'), title: text(given.title, 80), body: text(given.body, 2_000) }
    // Checked after text() has read both, so a value that comes out empty is refused as well.
    if (!template.title || !template.body) refuse(400, 'title + body required')
    const templates = channel.postTemplates ?? []
    if (templates.length >= MOST_TEMPLATES) refuse(422, 'template cap reached (10)')
    channel.postTemplates = [...templates, template]
    world.save()
    return { ok: true, template }
  })

  http.delete('/api/channels/:cid/templates/:tid', ({ me, params }) => {
    const channel = templatedChannel(world, me, params.cid)
    // A channel without a template list keeps it undefined, and an unknown id changes nothing;
    // both still answer ok.
    channel.postTemplates = channel.postTemplates?.filter(({ id }) => id !== params.tid)
    world.save()
    return { ok: true }
  })
}
