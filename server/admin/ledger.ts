/** The discipline ledger: everyone with a record, the riskiest first. */
import type { GuildBan } from '../../common/records/guild.ts'
import type { GlobalBan } from '../../common/records/staff.ts'
import type { User } from '../../common/records/user.ts'
import { userById } from '../core/look-ups.ts'
import { raw } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { PARDON, staffOnly } from './discipline.ts'

const SHOWN = 20
const MOST_ROWS = 200
/**
 * Matches the whole action in either case, so longer action names that merely contain one of these
 * words do not count as removals.
 */
const REMOVALS = /^(KICK|TIMEOUT|MUTE)$/i

/**
 * Automatic bans carry auto in place of an id, so it is shown as it is. Any other id without an
 * account becomes a question mark.
 */
export const ledgerName = (world: World, id: string) => userById(world, id)?.username ?? (id === 'auto' ? 'auto' : '?')

/** Puts entries in piles, one for each person whom they are about. */
function piles<Entry>() {
  const found = new Map<string, Entry[]>()
  return {
    // For someone without a pile this is a fresh empty list. Pushing to it would store nothing, so
    // entries go in through put.
    of: (userId: string) => found.get(userId) ?? [],
    put(userId: string, entry: Entry) {
      const own = found.get(userId)
      if (own) own.push(entry)
      else found.set(userId, [entry])
    },
  }
}

/** What staff and the guilds did about people: every list is gone through once for everyone. */
function allRecords(world: World) {
  // Each pile keeps names instead of ids for those who acted, so they are looked up while the
  // piles are built.
  const name = (id: string) => ledgerName(world, id)
  const gbans = piles<Omit<GlobalBan, 'userId'>>()
  for (const { userId, reason, by, at, expiresAt = 0 } of world.store.globalBans)
    gbans.put(userId, { reason, by: name(by), at, expiresAt })
  const sbans = piles<Pick<GuildBan, 'reason' | 'at' | 'by'> & { guild: string; guildId: string; msg: object | null }>()
  const kicks = piles<{ guild: string; action: string; by: string; at: string; detail: string }>()
  for (const { id: guildId, name: guild, bans, auditLog } of world.store.guilds) {
    // Takes only the last 20 bans of each guild. Someone banned earlier than those gets no entry,
    // and no risk, from that guild.
    for (const { userId, reason, at, by, msg } of bans.slice(-SHOWN)) {
      sbans.put(userId, { guild, guildId, reason, by: name(by), at, msg: msg ?? null })
    }
    // The whole audit log is read, but only removals are kept, with their detail cut to 120
    // characters.
    for (const { target, action, actorId, at, detail } of auditLog)
      if (REMOVALS.test(action))
        kicks.put(target, { guild, action, by: name(actorId), at, detail: detail.slice(0, 120) })
  }
  // True as soon as one pile holds something. The ledger uses it to pass over people before it
  // builds a row for them.
  const isIn = (userId: string) => [gbans, sbans, kicks].some((own) => own.of(userId).length > 0)
  return { gbans, sbans, kicks, isIn }
}

/**
 * Thresholds are tested from the top. One strike gives a risk of 2 and is low, two give 4 and mean
 * watch, four give 8 and are high; only 0 is clean.
 */
function levelOf(risk: number) {
  if (risk >= 8) return 'high'
  if (risk >= 4) return 'watch'
  return risk ? 'low' : 'clean'
}

function row(world: World, user: User, records: ReturnType<typeof allRecords>) {
  const { id, username, discriminator, strikes = 0, warnLog = [] } = user
  const name = (by: string) => ledgerName(world, by)
  // Pardons sit in the same list as warnings, so they are taken out here and reported as a number
  // of their own.
  const warned = warnLog.filter(({ reason }) => reason !== PARDON)
  const [gbans, sbans, kicks] = [records.gbans.of(id), records.sbans.of(id), records.kicks.of(id)]
  // Counts the full piles, not the shortened lists in the answer. Two strikes, one world ban, one
  // guild ban and 14 removals give 4 + 5 + 3 + 10 = 22, as removals add 10 at most.
  const risk = strikes * 2 + gbans.length * 5 + sbans.length * 3 + Math.min(10, kicks.length)
  return {
    ...{ id, username, discriminator, strikes },
    warns: warned
      .slice(0, SHOWN)
      .map(({ reason, by, at, strikes: strike = 0, msg = null }) => ({ reason, by: name(by), at, strike, msg })),
    pardons: warnLog.length - warned.length,
    gbans: gbans.slice(0, 10),
    sbans: sbans.slice(0, SHOWN),
    kicks: kicks.slice(-10),
    risk,
    level: levelOf(risk),
  }
}

export function ledger(world: World) {
  world.http.get('/api/admin/ledger', ({ me, query }) => {
    staffOnly(world, me, 'founder/co-owners only')
    // Lower case on both sides makes the search ignore case. An empty word is part of every name,
    // so it leaves everyone with a record in.
    const wanted = raw(query.q, 100).toLowerCase()
    // Built once for each request and shared by all rows, so that the guilds are not gone through
    // again for every person.
    const records = allRecords(world)
    const users = world.store.users
      .filter(({ bot, id, username, strikes, warnLog }) => {
        // Hardly anyone has a record, and a row takes a while.
        if (bot || !(strikes || warnLog?.length || records.isIn(id))) return false
        // Part of a name is enough, but an id has to match as a whole.
        return username.toLowerCase().includes(wanted) || id.toLowerCase() === wanted
      })
      .map((user) => row(world, user, records))
      .filter(({ risk, warns }) => risk > 0 || warns.length > 0)
      .sort((a, b) => b.risk - a.risk)
    // Cut only after sorting, so that the 200 rows are those with the highest risk.
    return { users: users.slice(0, MOST_ROWS) }
  })
}
