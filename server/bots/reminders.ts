/** Reminders that the guild's bot gives in the channel where they were asked for. */
import type { Reminder } from '../../common/records/store.ts'
import { uid } from '../core/ids.ts'
import { guildChan } from '../core/look-ups.ts'
import { add, remove } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { canSeeChannel } from '../guilds/permissions.ts'
import { has } from './installing.ts'
import { postAsBot, type Written } from './speaking.ts'

const REMIND_BOT = 'u_remindbot'
const UNITS: Readonly<Record<string, number>> = { s: 1_000, m: 60_000, h: 3_600_000, d: 86_400_000 }
const LATEST = 7 * 86_400_000

/** People find their latest ones in the inbox; what was done before those is forgotten. */
const KEPT = 50

/** Gives a reminder, unless the person no longer reads that channel. */
function give(world: World, id: string) {
  const reminder = world.store.reminders.find((own) => own.id === id)
  if (!reminder || reminder.done) return
  reminder.done = true
  world.save()
  const { userId, channelId, what } = reminder
  const place = guildChan(world, channelId)
  if (place && canSeeChannel(world, place.guild, userId, place.channel))
    postAsBot(world, REMIND_BOT, channelId, `⏰ Reminder for <@${userId}>: ${what}`)
}

const wait = (world: World, { id, dueAt }: Reminder) =>
  world.after('reminder', Math.max(0, dueAt - Date.now()), () => give(world, id))

function forgetOld(world: World, userId: string) {
  const { reminders } = world.store
  const old = new Set(reminders.filter((own) => own.userId === userId).slice(0, -KEPT))
  if (old.size) remove(reminders, (own) => own.done && old.has(own))
}

export function remind({ world, guild, message, author, text }: Written) {
  const { id: replyTo, channelId } = message
  if (!text.startsWith('/remind') || !has(guild, 'remind', channelId)) return false
  const answer = (words: string) => !!postAsBot(world, REMIND_BOT, channelId, words, replyTo)
  const [, number, unit, what] = /^\/remind\s+(\d+)([smhd]?)\s+(\S.*)$/s.exec(text) ?? []
  if (!what) return answer('⏰ Usage: `/remind 10m stretch`')
  const delay = Math.min(LATEST, Number(number) * (UNITS[unit || 'm'] ?? 0))
  const reminder = { id: uid('rem'), userId: author.id, channelId, what: what.slice(0, 300), done: false }
  wait(world, add(world.store.reminders, { ...reminder, dueAt: Date.now() + delay }))
  forgetOld(world, author.id)
  return answer(`⏰ Got it — I'll remind you in ${number}${unit || 'm'}.`)
}

export function reminders(world: World) {
  // Those that came due while the world was away are given at once, but not after a week.
  world.when('loaded', () => {
    for (const own of world.store.reminders) if (!own.done && own.dueAt > Date.now() - LATEST) wait(world, own)
  })
}
