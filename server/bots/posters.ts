/** Words that a guild has said again and again, every so many hours. */
import { refuse } from '../core/http.ts'
import { uid } from '../core/ids.ts'
import { each } from '../core/look-ups.ts'
import { fields, text, whole } from '../core/read.ts'
import { attempt, type World } from '../core/world.ts'
import { inSeenChannels, managedGuild } from '../guilds/channels.ts'
import { joinedGuild } from '../guilds/permissions.ts'
import { say } from '../messages/create.ts'

interface CronJob {
  id: string
  channelId: string
  text: string
  everyH: number
  /** When it was said last, in epoch milliseconds; 0 for never. */
  last: number
}

declare module '../../common/records/guild.ts' {
  interface Guild {
    cron?: CronJob[]
  }
}

const MOST = 10
/**
 * In milliseconds, as Date.now() and `last` are.
 */
const HOUR = 60 * 60 * 1_000

/**
 * A job with `last` at 0 is due at the next check. With everyH 2 it is due again once 7,200,000 ms
 * have passed since it was last said.
 */
const isDue = ({ last, everyH }: CronJob) => Date.now() - last >= everyH * HOUR

function post(world: World, job: CronJob) {
  // Counted first: a channel whose filters stop it is not tried again every minute.
  job.last = Date.now()
  world.save()
  attempt(world, 'cron', () => say(world, job.channelId, job.text))
}

export function posters(world: World) {
  const { http } = world

  world.every('cron', 60_000, () => {
    // Picks guilds with at least one job due; the others in the same guild may not be, so each job
    // is tested again below.
    const due = world.store.guilds.filter(({ cron }) => cron?.some(isDue))
    for (const { cron = [], channels } of each(world, due)) {
      // A job whose channel is gone is skipped but not removed: it still counts towards the cap
      // until someone deletes it.
      const places = new Set(channels.map((channel) => channel.id))
      for (const job of cron.filter((own) => isDue(own) && places.has(own.channelId))) post(world, job)
    }
  })

  http.get('/api/guilds/:id/cron', ({ me, params }) => {
    const guild = joinedGuild(world, me, params.id)
    // Jobs in channels that this person cannot see are left out, since their text would give away
    // what is said there.
    return { jobs: inSeenChannels(world, me, guild, guild.cron).map(({ last, ...job }) => job) }
  })

  http.post('/api/guilds/:id/cron', ({ me, params, body }) => {
    const guild = managedGuild(world, me, params.id)
    const given = fields(body)
    const channel = guild.channels.find(({ id }) => id === given.channelId) ?? refuse(400, 'unknown channel')
    const words = text(given.text, 500) || refuse(400, 'text required')
    const { cron = [] } = guild
    if (cron.length >= MOST) refuse(422, `cron cap reached (${MOST})`)
    // 0 is falsy and becomes 24, a day. A -1 is truthy, so it passes that default and is raised to
    // 1.
    const everyH = Math.max(1, whole(given.everyH, -1, 168, 0) || 24)
    const job = { id: uid('cj'), channelId: channel.id, text: words, everyH, last: 0 }
    guild.cron = [...cron, job]
    world.save()
    return { ok: true, job: { id: job.id, everyH } }
  })

  http.delete('/api/guilds/:id/cron/:jid', ({ me, params }) => {
    const guild = managedGuild(world, me, params.id)
    // An id that matches nothing leaves the jobs as they were, and the answer is still ok.
    guild.cron = guild.cron?.filter(({ id }) => id !== params.jid)
    world.save()
    return { ok: true }
  })
}
