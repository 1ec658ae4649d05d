/** Events that a guild plans: who goes, and how a series carries itself on. */
import { eventBonusOf } from '../../common/capacities.ts'
import { limitsOf } from '../../common/levels.ts'
import type { Guild, GuildEvent } from '../../common/records/guild.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { now, uid } from '../core/ids.ts'
import { each, guildById } from '../core/look-ups.ts'
import { fields, link, text, word } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { earnDiamonds } from '../wallet/earning.ts'
import { questTick } from '../wallet/quests.ts'
import { audit } from './audit.ts'
import { guildCan, guildFor } from './permissions.ts'
import { tellGuild } from './view.ts'

declare module '../../common/gateway.ts' {
  interface ServerEvents {
    event_create: GuildEvent
  }
}

const DAY = 24 * 60 * 60 * 1_000
const PERIODS = { none: 0, daily: DAY, weekly: 7 * DAY }
/**
 * Bounds how far a start may lie from 1970, in milliseconds. One period past it is still a date in
 * the year 9999, so dateOf gets the four-digit year that its ten characters need.
 */
const LATEST = Date.UTC(9999, 0)
const GOING_PAY = 5

/** Of the dates that passed while nobody looked, only the latest become events of their own. */
const MOST_MISSED = 31

const eventLimit = (guild: Guild, planner: User) => limitsOf(guild).events + eventBonusOf(planner)

function eventIn(world: World, guildId: string, eventId: string) {
  const guild = guildById(world, guildId) ?? refuse(404, 'not found')
  const event = guild.events.find(({ id }) => id === eventId) ?? refuse(404, 'not found')
  return { guild, event }
}

/** When a series goes on after this event, in epoch milliseconds. */
function nextStart({ startsAt }: GuildEvent, period: number) {
  const next = Date.parse(startsAt) + period
  // Counts the whole periods since the next date. For a daily series 100 periods late, 100 - 31
  // jumps over 69 dates and leaves 32 that have passed, which carrySeriesOn then makes one by one.
  // Up to 31, nothing is jumped over.
  const missed = Math.floor((Date.now() - next) / period)
  return next + Math.max(0, missed - MOST_MISSED) * period
}

const dateOf = (at: number) => new Date(at).toISOString().slice(0, 10)

/** Zero where nothing repeats; a start that is no date has no next one either. */
const periodOf = ({ startsAt, repeat = 'none' }: GuildEvent) =>
  Math.abs(Date.parse(startsAt)) < LATEST ? PERIODS[repeat] : 0
/**
 * An event is due once its own start has passed, not when the next date comes, so the successor of
 * a daily event is listed up to a day ahead.
 */
const isDue = (event: GuildEvent) => periodOf(event) > 0 && Date.parse(event.startsAt) <= Date.now()

/** Hands the repeating on to a new event, at the next date that is not skipped. */
function goOn(world: World, guild: Guild, event: GuildEvent) {
  const { id, name, repeat, cover = '', skipped = [] } = event
  const period = periodOf(event)
  let start = nextStart(event, period)
  for (; skipped.includes(dateOf(start)); start += period)
    audit(world, guild.id, 'auto', 'EVENT_SKIP', id, `${name} skipped ${dateOf(start)}`)
  const startsAt = new Date(start).toISOString()
  // The copy takes over repeat, so it has to be made before the old event is set to 'none'; the
  // other way round the series would end here. Nobody is going to the new date yet, and the
  // skipped dates travel along in a list of their own.
  const next: GuildEvent = { ...event, id: uid('ev'), cover, skipped: [...skipped], startsAt, rsvps: [] }
  event.repeat = 'none'
  guild.events = [...guild.events, next]
  audit(world, guild.id, 'auto', 'EVENT_RECUR', id, `${name} → next ${repeat}`)
  return next
}

function carrySeriesOn(world: World) {
  const due = world.store.guilds.filter(({ events }) => events.some(isDue))
  for (const guild of each(world, due)) {
    // The filter fixes which events to start from, while goOn replaces guild.events. The inner
    // loop follows each new event until one lies ahead, so a second run right after finds nothing
    // due.
    for (const event of guild.events.filter(isDue))
      for (let last = event; isDue(last); ) last = goOn(world, guild, last)
    tellGuild(world, guild)
  }
}

export function events(world: World) {
  const { http } = world
  world.every('event series', 5 * 60_000, () => carrySeriesOn(world))

  http.post('/api/guilds/:id/events', ({ me, params, body }) => {
    const guild = guildFor(world, me, params.id, 'MANAGE_EVENTS', 'event planners only')
    const limit = eventLimit(guild, me)
    if (guild.events.length >= limit) refuse(422, `Event limit reached (${limit}) — raise Server Level for more`)
    const given = fields(body)
    const channelId = text(given.channelId, 64)
    // The start is kept as text without being parsed. One that is no date, such as 'soon', is
    // stored too, but periodOf then answers 0 and the event does not go on.
    const event: GuildEvent = {
      id: uid('ev'),
      guildId: guild.id,
      ...(channelId && { channelId }),
      name: text(given.name, 100) || 'Event',
      description: text(given.description, 1_000),
      startsAt: text(given.startsAt, 40) || now(),
      repeat: word(given.repeat, ['daily', 'weekly'], 'none'),
      cover: link(given.cover) ?? '',
      skipped: [],
      creatorId: me.id,
      rsvps: [me.id],
    }
    guild.events = [...guild.events, event]
    audit(world, guild.id, me.id, 'EVENT_CREATE', event.id, event.name)
    world.emit(`guild:${guild.id}`, 'event_create', event)
    tellGuild(world, guild)
    return { event }
  })

  http.post('/api/guilds/:id/events/:eid/rsvp', { wallet: true }, ({ me, params, body }) => {
    const { event } = eventIn(world, params.id, params.eid)
    const isGoing = event.rsvps.includes(me.id)
    const { going = !isGoing } = fields(body)
    if (!!going === isGoing) return { event }
    event.rsvps = isGoing ? event.rsvps.filter((id) => id !== me.id) : [...event.rsvps, me.id]
    if (!isGoing) {
      // The event id stays in rsvpBonus after someone backs out, so coming back earns nothing
      // more, though the quest does tick again. A follow-up event has an id of its own and pays
      // anew.
      if (!me.rsvpBonus.includes(event.id)) {
        me.rsvpBonus = [...me.rsvpBonus, event.id]
        earnDiamonds(world, me.id, GOING_PAY, 'event')
      }
      questTick(world, me.id, 'rsvp')
    }
    world.save()
    return { event }
  })

  http.post('/api/guilds/:id/events/:eid/skip', ({ me, params }) => {
    const { guild, event } = eventIn(world, params.id, params.eid)
    if (!guildCan(world, guild, me.id, 'MANAGE_CHANNELS')) refuse(403, 'mods only')
    if (!periodOf(event)) refuse(400, 'only recurring events have a next occurrence')
    const skipped = dateOf(Date.parse(event.startsAt) + periodOf(event))
    // Asking again before the series moves on names the same date, and the Set keeps it in the
    // list once.
    event.skipped = [...new Set([...(event.skipped ?? []), skipped])]
    world.save()
    return { ok: true, skipped }
  })

  http.delete('/api/guilds/:id/events/:eid', ({ me, params }) => {
    const { guild, event } = eventIn(world, params.id, params.eid)
    // goOn copies creatorId, so whoever planned a series may also delete its later events.
    // Deleting the one that still repeats ends the series.
    if (event.creatorId !== me.id && !guildCan(world, guild, me.id, 'MANAGE_CHANNELS'))
      refuse(403, 'creator or mods only')
    guild.events = guild.events.filter((own) => own !== event)
    world.save()
    tellGuild(world, guild)
    return { ok: true }
  })
}
