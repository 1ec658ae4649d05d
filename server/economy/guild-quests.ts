/** A guild's own quests: whoever writes there often enough is paid, once. */
import type { Guild } from '../../common/records/guild.ts'
import { refuse } from '../core/http.ts'
import { uid } from '../core/ids.ts'
import { userById } from '../core/look-ups.ts'
import { fields, text, whole } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { guildFor, joinedGuild } from '../guilds/permissions.ts'
import { rewardDiamonds } from '../wallet/earning.ts'
import { sayIn } from './announcing.ts'

/**
 * Counts are kept by id and not by name, so two quests of one name are counted apart.
 */
interface GuildQuest {
  id: string
  name: string
  desc: string
  /** Messages in the guild. */
  target: number
  /** Diamonds, within what someone may still earn. */
  reward: number
}

declare module '../../common/records/guild.ts' {
  interface Guild {
    quests?: GuildQuest[]
  }
}

declare module '../../common/records/store.ts' {
  interface Store {
    /** Messages that count, by guild, person and quest; `PAID` once there were enough. */
    gquest?: Record<string, number>
  }
}

/**
 * Real counts start at 1, so a negative number can't be mistaken for one.
 */
const PAID = -1
const MOST = 20

/**
 * The announcement names what was really credited, which may be less than the quest's reward.
 */
function pay(world: World, guild: Guild, { name, reward }: GuildQuest, userId: string) {
  const user = userById(world, userId)
  if (!user) return
  const credited = rewardDiamonds(world, user, reward, `guildquest:${name}`)
  sayIn(world, guild, `🎯 **${user.username}** completed **${name}**! +💎${credited}`)
}

/** Counts a message towards every quest of its guild. */
function gquestTick(world: World, guild: Guild, userId: string) {
  // Leaves before the store is touched, so messages in guilds without quests cost no save.
  if (!guild.quests?.length || userById(world, userId)?.bot) return
  const { store } = world
  store.gquest ??= {}
  const counts = store.gquest
  for (const quest of guild.quests) {
    const key = `${guild.id}:${userId}:${quest.id}`
    // With a target of 2, the first message stores 1 and the second stores PAID and pays. For a
    // quest already paid this sum is 0, and the next line throws it away; storing it would start
    // the count again.
    const count = (counts[key] ?? 0) + 1
    if (counts[key] === PAID) continue
    // Marked as paid first: nothing that follows can have it paid twice.
    counts[key] = count >= quest.target ? PAID : count
    if (count >= quest.target) pay(world, guild, quest, userId)
  }
  // One save covers all the quests that the message counted towards.
  world.save()
}

export function guildQuests(world: World) {
  const { http } = world
  // A message without a guild, such as a direct one, counts for nothing.
  world.when('messagePosted', ({ message, guild }) => guild && gquestTick(world, guild, message.authorId))

  http.get('/api/guilds/:id/quests', ({ me, params }) => {
    const { id, quests = [] } = joinedGuild(world, me, params.id)
    // Quests without a counted message are left out of the list. For a paid one the client gets -1
    // as its progress and has to know that mark.
    const mine = quests.flatMap(({ id: questId }) => {
      const progress = world.store.gquest?.[`${id}:${me.id}:${questId}`]
      return progress === undefined ? [] : { questId, progress }
    })
    return { quests, mine }
  })

  http.post('/api/guilds/:id/quests', ({ me, params, body }) => {
    const guild = guildFor(world, me, params.id, 'MANAGE_GUILD', 'owner or staff only')
    const given = fields(body)
    const [name, target] = [text(given.name, 60), whole(given.target, 0, 10_000, 0)]
    // After reading, 0 means a target that was missing or not positive. One above 10,000 has
    // already been lowered to it.
    if (!name || !target) refuse(400, 'name + positive target required')
    const quests = guild.quests ?? []
    if (quests.length >= MOST) refuse(422, `quest cap reached (${MOST})`)
    // Because of the || a reward of 0 becomes 50 just like a missing one, so no quest is made
    // without a reward.
    const reward = whole(given.reward, 0, 5_000, 0) || 50
    const quest: GuildQuest = { id: uid('gq'), name, desc: text(given.desc, 200), target, reward }
    guild.quests = [...quests, quest]
    world.save()
    return { ok: true, quest }
  })

  http.delete('/api/guilds/:id/quests/:qid', ({ me, params }) => {
    const guild = guildFor(world, me, params.id, 'MANAGE_GUILD', 'owner or staff only')
    // Only the quest goes; its counts stay in gquest, where nothing reads them any more, since
    // both readers start from the guild's list.
    guild.quests = guild.quests?.filter(({ id }) => id !== params.qid)
    world.save()
    return { ok: true }
  })
}
