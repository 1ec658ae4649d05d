/** What a guild says to its newcomers, and about a rush of them. */
import type { Guild } from '../../common/records/guild.ts'
import { guildById, memberOf, userById } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'
import { blankMessage, HELPER, say, storeMessage } from './create.ts'
import { tell } from './tell.ts'

const HOUR = 60 * 60 * 1_000
const WELCOME_BOT = 'u_welcomebot'

/** Where a guild's members read first. */
export const firstText = ({ channels }: Guild) => (channels.find(({ type }) => type === 'text') ?? channels[0])?.id

/** Posts without asking the filters. */
function post(world: World, guild: Guild, authorId: string, words: string) {
  const channelId = firstText(guild)
  // A guild may have no channel left. The greeting is then dropped, so that joining does not fail
  // over it.
  if (!channelId) return
  const message = storeMessage(world, blankMessage(authorId, channelId, words))
  world.save()
  tell(world, 'message_create', message)
}

/** Further words of welcome, over the first hours. */
function drip(world: World, guild: Guild, userId: string) {
  // Steps without text are dropped before the cut, so they use up none of the 12 places.
  for (const { text = '', delayH } of (guild.onboarding.drip ?? []).filter((step) => step.text).slice(0, 12)) {
    // A missing, zero or unreadable delay counts as one hour, and the wait is kept between a
    // minute and 72 hours: 0.01 h would be 36 s and becomes 60 s, 100 h becomes 72 h.
    const wait = Math.min(72 * HOUR, Math.max(60_000, (Number(delayH) || 1) * HOUR))
    world.after('welcome drip', wait, () => {
      // Hours may have passed, so guild, membership, channel and name are looked up afresh.
      // Whoever has left by then hears nothing more.
      const now = guildById(world, guild.id)
      const channelId = now && memberOf(now, userId) && firstText(now)
      const name = userById(world, userId)?.username ?? 'friend'
      if (channelId) say(world, channelId, `👋 ${name} — ${text.slice(0, 500)}`)
    })
  }
}

export function greetings(world: World) {
  world.when('memberJoined', ({ guild, userId, invite }) => {
    const user = userById(world, userId)
    // Joins without an invite, such as public ones, get neither drip nor greeting.
    if (!invite || !user) return
    drip(world, guild, userId)
    if (user.entitlements.includes('class_ascendant'))
      post(
        world,
        guild,
        HELPER,
        `🌟 @everyone — **ASCENDANT ${user.username}** has entered **${guild.name}**! Bow down. 👑`,
      )
    // A bot without an `enabled` field counts as switched on; only an explicit false silences it.
    if (guild.bots.some(({ kind, enabled }) => kind === 'welcome' && enabled !== false))
      post(world, guild, WELCOME_BOT, `🎉 Welcome to **${guild.name}**, ${user.username}! Say hi in here!`)
  })

  // Only posts the notice; the lock itself is not set here.
  world.when('raidLocked', ({ guild }) => {
    const channelId = firstText(guild)
    const words =
      '🛡️ **Raid shield up** — join spike detected, posting is mods-only for now. Staff: unlock in Server Settings.'
    if (channelId) say(world, channelId, words)
  })
}
