/** The person's guilds, conversations and friends: fetched when they come in, kept true by the world's events. */
import type { GuildView } from '../../common/records/guild.ts'
import type { DmChannel, Friendship } from '../../common/records/message.ts'
import { api } from '../page/api.ts'
import { type KnownUser, S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { remember } from '../people/users.ts'
import { lastView } from './last-view.ts'
import { leaveWhatIsGone, openChannel, openDm, openGuild } from './open.ts'

export async function refreshGuilds() {
  const { guilds } = await api<{ guilds: GuildView[] }>('GET', '/api/guilds')
  S.guilds = guilds
  repaint()
  await leaveWhatIsGone()
}

export async function refreshFriends() {
  const { friends } = await api<{ friends: Friendship[] }>('GET', '/api/friends')
  S.friends = friends
  repaint()
}

export async function refreshDms() {
  const { dms } = await api<{ dms: DmChannel[] }>('GET', '/api/dms')
  S.dms = dms
  repaint()
}

async function refreshPeople() {
  const { users } = await api<{ users: KnownUser[] }>('GET', '/api/users/search?q=')
  remember(users)
  repaint()
}

async function refreshBlocks() {
  const [{ blocked }, { muted }] = await Promise.all([
    api<{ blocked: string[] }>('GET', '/api/blocks'),
    api<{ muted: string[] }>('GET', '/api/mutes'),
  ])
  Object.assign(S, { blocks: blocked, mutes: muted })
  repaint()
}

const quietly = (work: Promise<unknown>) => work.catch(() => {})

/** Where this device was last, else the first guild, else the first conversation. */
async function takeUp() {
  const { g, c, d } = lastView()
  if (d && S.dms.some(({ id }) => id === d)) return openDm(d)
  const guild = S.guilds.find(({ id }) => id === g) ?? S.guilds[0]
  if (guild?.channels.some(({ id, type }) => id === c && type === 'text')) return openChannel(c ?? '')
  if (guild) return openGuild(guild.id)
  if (S.dms[0]) return openDm(S.dms[0].id)
}

/** Everything anew. Each list that can't be had stays as it was. */
export async function refreshAll() {
  await Promise.all([refreshGuilds, refreshDms, refreshFriends].map((refresh) => quietly(refresh())))
  quietly(refreshPeople())
  quietly(refreshBlocks())
  if (!S.guildId && !S.dmId) await takeUp()
}
