/** A question a day, for a guild to talk about. */
import type { Guild } from '../../common/records/guild.ts'
import { refuse } from '../core/http.ts'
import { each } from '../core/look-ups.ts'
import { fields, whole } from '../core/read.ts'
import { attempt, type World } from '../core/world.ts'
import { managedGuild } from '../guilds/channels.ts'
import { tellGuild } from '../guilds/view.ts'
import { say } from '../messages/create.ts'

declare module '../../common/records/guild.ts' {
  interface Guild {
    /** Where it asks, from which hour on, the day on which it did last, and which question that was. */
    qotd?: { channelId: string; hour: number; day: string; idx?: number } | null
  }
}

/**
 * The hour is only looked at this often, so a question set for 9 can come up to about ten minutes
 * after nine.
 */
const EVERY = 10 * 60_000

/**
 * Guilds store a position in this list, not the question itself: inserting or reordering entries
 * changes which one they get next.
 */
const QOTD_BANK = [
  'Which game could you play for ever?',
  'What was the first game that you finished?',
  'Which film do you quote the most?',
  'What did you eat last that was worth telling about?',
  'Which hobby would you take up if time cost nothing?',
  'Tea, coffee, or neither?',
  'What do you do first in the morning?',
  'Which song is stuck in your head?',
  'Which fictional place would you move to?',
  'What is the best thing on your desk?',
  'Which skill took you the longest to learn?',
  'What was your favourite game as a child?',
  'Which book did you never finish, and why?',
  'Sweet or salty popcorn?',
  'Which animal would you trust with your secrets?',
  'What is the best advice that you ever ignored?',
  'Which villain had a point?',
  'What would you put on a pizza that others would not?',
  'Early bird or night owl?',
  'Which app would you miss the most?',
  'What are you looking forward to this month?',
  'Which sport would be funnier with two balls?',
  'What was the last thing that you built or repaired?',
  'Which series would you like to see again for the first time?',
  'What do you collect, even if by accident?',
  'Which boss fight still haunts you?',
  'What makes a weekend a good one?',
  'Which smell takes you back in time?',
  'What would your own museum show?',
  'Which small thing made you smile today?',
] as const

/** By the clock on the wall, like the hour. */
function today() {
  const at = new Date()
  // Months count from 0, hence the 1 added, and padding turns a 3 into 03. The result is only
  // compared for equality with the stored day, so both must be built here in the same form.
  return [at.getFullYear(), at.getMonth() + 1, at.getDate()].map((part) => String(part).padStart(2, '0')).join('-')
}

/**
 * Any later hour of the same day will do, not just the one set: if the world was down at 9 and is
 * back at 14, the question is asked then. After midnight the hour has to come round again.
 */
const isDue = ({ qotd }: Guild) => !!qotd?.channelId && qotd.day !== today() && qotd.hour <= new Date().getHours()

function ask(world: World, guild: Guild) {
  const { qotd, channels } = guild
  if (!qotd) return
  // Where the channel has been deleted, the setting is cleared below and nothing is said, so the
  // guild is not picked again until someone sets it anew.
  const isThere = channels.some(({ id }) => id === qotd.channelId)
  // Steps on before asking: without a stored idx the first question asked is entry 1, and from 29,
  // the last of the thirty, it wraps round to 0.
  const idx = ((qotd.idx ?? 0) + 1) % QOTD_BANK.length
  // Counted first: where the filters stop it, it is not tried again every ten minutes.
  guild.qotd = isThere ? { ...qotd, day: today(), idx } : null
  world.save()
  if (isThere) say(world, qotd.channelId, `❓ **Question of the day:** ${QOTD_BANK[idx]}`)
}

export function questions(world: World) {
  world.every('question of the day', EVERY, () => {
    for (const guild of each(world, world.store.guilds.filter(isDue)))
      attempt(world, 'question of the day', () => ask(world, guild))
  })

  world.http.post('/api/guilds/:id/qotd', ({ me, params, body }) => {
    const guild = managedGuild(world, me, params.id)
    const { channelId, hour } = fields(body)
    const channel = guild.channels.find(({ id }) => id === channelId)
    // Leaving the channel out is how the daily question is switched off, so only an id that was
    // given and matches no channel of this guild is refused.
    if (channelId && !channel) refuse(400, 'unknown channel')
    const at = Math.max(0, whole(hour, -1, 23, 0) || 9)
    // The whole record is replaced, idx included, so saving the setting again starts the round of
    // questions from its beginning.
    guild.qotd = channel ? { channelId: channel.id, hour: at, day: '' } : null
    world.save()
    tellGuild(world, guild)
    return { ok: true, qotd: guild.qotd }
  })
}
