/** Steam profiles: proving that one is one's own, and the card that the game bot shows of it. */
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { now } from '../core/ids.ts'
import { userById } from '../core/look-ups.ts'
import { fields, text } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { tellProfile } from '../people/user.ts'
import { EXPIRED, isFresh, pageText, proofCode } from './proofs.ts'

declare module '../../common/records/user.ts' {
  interface Extras {
    /** The 17 digits of a Steam account, or the name in its address. */
    steamId?: string
  }
}

const COMMUNITY = 'https://steamcommunity.com'
const WEB_API = 'https://api.steampowered.com'

/** The 17 digits, or the name in a profile's address. */
export const isSteamId = (id: string) => /^[\w-]{2,32}$/.test(id)
const isSteamId64 = (id: string) => /^\d{17}$/.test(id)

/** What Steam tells programs about a profile; nothing when it doesn't answer. */
const steamXml = (world: World, path: string) => pageText(world, `${COMMUNITY}${path}?xml=1`, { ms: 10_000 })

async function steamId64Of(world: World, id: string) {
  if (isSteamId64(id)) return id
  const feed = isSteamId(id) && (await steamXml(world, `/id/${id}`))
  return /<steamID64>\s*(\d+)/.exec(feed || '')?.[1]
}

/** What the owner of a profile wrote about themselves. */
const summaryIn = (feed: string) =>
  (/<summary>(.*?)<\/summary>/s.exec(feed)?.[1] ?? '').replace(/<!\[CDATA\[|\]\]>/g, '').toUpperCase()

async function ask(world: World, method: string, query: Record<string, string>) {
  const answer = await pageText(world, `${WEB_API}/${method}/v1/?${new URLSearchParams(query)}`, { ms: 8_000 })
  return fields(fields(JSON.parse(answer ?? '{}')).response)
}

/** The last games of someone who gave their own key for asking, as one line. */
async function recentGames(world: World, key: string, id: string) {
  const steamid = isSteamId64(id)
    ? id
    : text((await ask(world, 'ISteamUser/ResolveVanityURL', { key, vanityurl: id })).steamid, 20)
  if (!steamid) return ''
  const { games } = await ask(world, 'IPlayerService/GetRecentlyPlayedGames', { key, steamid, count: '3' })
  return (Array.isArray(games) ? games : [])
    .slice(0, 3)
    .map(fields)
    .map(
      ({ name, playtime_2weeks: minutes }) =>
        `**${text(name, 100)}** (${Math.round((Number(minutes) || 0) / 60)}h/2wk)`,
    )
    .join(' · ')
}

/** What the game bot says of someone's Steam account. */
export async function steamCard(world: World, { username, steamId, steamApiKey }: User) {
  if (!steamId) return `🎮 **${username}** hasn't linked Steam — Profile → Steam ID.`
  const address = `${COMMUNITY}/${isSteamId64(steamId) ? 'profiles' : 'id'}/${steamId}`
  const recent = steamApiKey ? await recentGames(world, steamApiKey, steamId).catch(() => '') : ''
  const more = recent ? `🕹️ Recently: ${recent}` : '(Add a Steam API key in Profile for recent games.)'
  return `🎮 **${username}** on Steam: ${address}\n${more}`
}

export function steam(world: World) {
  const { http } = world

  http.post('/api/auth/steam/challenge', ({ me }) => {
    const code = proofCode(6)
    me.steamChallenge = { code, at: now() }
    world.save()
    return { code }
  })

  http.post('/api/auth/steam/verify', async ({ me, body }) => {
    const challenge = me.steamChallenge
    if (!challenge || !isFresh(challenge.at)) return refuse(400, EXPIRED)
    const steamId =
      text(fields(body).steamId ?? me.steamId, 33) || refuse(400, 'enter your Steam ID / custom name first')
    const steamVerified =
      (await steamId64Of(world, steamId)) ?? refuse(404, 'Steam profile not found (or private) — check the name')
    const feed =
      (await steamXml(world, `/profiles/${steamVerified}`)) ??
      refuse(502, 'Steam did not answer — try again in a minute')
    if (!summaryIn(feed).includes(challenge.code))
      refuse(
        400,
        'code not found in that Steam summary — paste it into your public Steam profile summary, wait a minute, retry',
      )

    const user = userById(world, me.id)
    if (user?.steamChallenge?.code !== challenge.code) return refuse(400, EXPIRED)
    Object.assign(user, { steamId, steamVerified, steamChallenge: null })
    world.save()
    tellProfile(world, user.id)
    return { ok: true, steamVerified }
  })

  http.post('/api/auth/steam/unlink', ({ me }) => {
    Object.assign(me, { steamVerified: '', steamChallenge: null })
    world.save()
    tellProfile(world, me.id)
    return { ok: true }
  })
}
