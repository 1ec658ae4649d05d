/** The person's guilds, conversations and friends: fetched when they come in, kept true by the world's events. */
import type { GuildView } from '../../common/records/guild.ts'
import type { DmChannel, Friendship } from '../../common/records/message.ts'
import { announce } from '../page/announce.ts'
import { api } from '../page/api.ts'
import { type KnownUser, S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { ensureUsers, remember } from '../people/users.ts'
import { lastView } from './last-view.ts'
import { leaveWhatIsGone, openChannel, openDm, openGuild, topmostText } from './open.ts'

declare module '../page/announce.ts' {
  interface PageEvents {
    /** The person left guilds, or lost them. */
    guildsLost: { ids: readonly string[] }
  }
}

const quietly = (work: Promise<unknown>) => work.catch(() => {})

/** What one account asked for is never shown to the next. */
async function ask<Answer>(where: string) {
  const { token } = S
  const answer = await api<Answer>('GET', where)
  if (token !== S.token) throw new Error('Someone else is signed in now')
  return answer
}

let peopleListed: Promise<unknown> = Promise.resolve()

/** Fetches, a few at a time, whoever appears in the lists and is not known yet. */
export async function knowPeople() {
  await peopleListed
  const ids = [
    ...S.dms.flatMap(({ memberIds }) => memberIds),
    ...S.friends.flatMap(({ userId, friendId }) => [userId, friendId]),
    ...(S.activeGuild?.members.map(({ userId }) => userId) ?? []),
  ]
  if (!(await ensureUsers(ids))) return
  repaint()
  await knowPeople()
}

/** Takes over the guilds as they are now. What was open in one that is gone gives way to something else. */
export async function keepGuilds(guilds: readonly GuildView[]) {
  const ids = S.guilds.map(({ id }) => id).filter((id) => !guilds.some((guild) => guild.id === id))
  S.guilds = [...guilds]
  if (ids.length) announce('guildsLost', { ids })
  repaint()
  await leaveWhatIsGone()
}

export async function refreshGuilds() {
  const { guilds } = await ask<{ guilds: GuildView[] }>('/api/guilds')
  await keepGuilds(guilds)
}

export async function refreshFriends() {
  const { friends } = await ask<{ friends: Friendship[] }>('/api/friends')
  S.friends = friends
  repaint()
  quietly(knowPeople())
}

export async function refreshDms() {
  const { dms } = await ask<{ dms: DmChannel[] }>('/api/dms')
  S.dms = dms
  repaint()
  quietly(knowPeople())
  await leaveWhatIsGone()
}

async function refreshPeople() {
  const { users } = await ask<{ users: KnownUser[] }>('/api/users/search?q=')
  remember(users)
  repaint()
}

async function refreshBlocks() {
  const [{ blocked }, { muted }] = await Promise.all([
    ask<{ blocked: string[] }>('/api/blocks'),
    ask<{ muted: string[] }>('/api/mutes'),
  ])
  Object.assign(S, { blocks: blocked, mutes: muted })
  repaint()
}

/** Where this device was last, else the first guild, else the first conversation. */
async function takeUp() {
  const { g, c, d } = lastView()
  if (d && S.dms.some(({ id }) => id === d)) return openDm(d)
  const last = S.guilds.find(({ id }) => id === g)
  const channel = last && (last.channels.find(({ id }) => id === c) ?? topmostText(last))
  if (channel) return openChannel(channel.id)
  const first = last ?? S.guilds[0]
  if (first) return openGuild(first.id)
  if (S.dms[0]) return openDm(S.dms[0].id)
}

/** Everything anew. Each list that can't be had stays as it was. */
export async function refreshAll() {
  const lists = Promise.all([refreshGuilds, refreshDms, refreshFriends].map((refresh) => quietly(refresh())))
  peopleListed = lists.then(() => quietly(refreshPeople()))
  await lists
  quietly(refreshBlocks())
  if (!S.guildId && !S.dmId) await takeUp()
}
