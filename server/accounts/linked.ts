/** Profiles elsewhere that people proved to be theirs, and show on their own. */
import { refuse } from '../core/http.ts'
import { now } from '../core/ids.ts'
import { userById } from '../core/look-ups.ts'
import { fields, text } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { tellProfile } from '../people/user.ts'
import { EXPIRED, isFresh, pageText, proofCode } from './proofs.ts'

interface Provider {
  /** Where the code goes. */
  place: string
  /** Pages that may hold it, of a handle that is safe in an address. */
  pages(handle: string): string[]
}

const raw = 'https://raw.githubusercontent.com'
const PROVIDERS = {
  github: {
    place: 'your GitHub profile README',
    // A profile README lives in the repository named like its owner, and its main branch may have
    // either name: "ann" gives ann/ann/main/README.md, then the same under master.
    pages: (handle) => ['main', 'master'].map((branch) => `${raw}/${handle}/${handle}/${branch}/README.md`),
  },
  youtube: {
    place: 'your channel About description',
    pages: (handle) => [`https://www.youtube.com/@${handle.replace(/^%40/, '')}/about`],
  },
  twitch: { place: 'your Twitch bio', pages: (handle) => [`https://www.twitch.tv/${handle}/about`] },
} satisfies Record<string, Provider>
type ProviderName = keyof typeof PROVIDERS

/**
 * Adds these fields to the user record: the one challenge that is open, and the proven profile for
 * each provider.
 */
declare module '../../common/records/user.ts' {
  interface Extras {
    linkChallenge?: { provider: ProviderName; handle: string; code: string; at: string } | null
    linked?: Partial<Record<ProviderName, { handle: string; at: string }>>
  }
}

/**
 * Looks at own keys only, so a name such as "constructor" does not count as a provider.
 */
const isProvider = (name: unknown): name is ProviderName => typeof name === 'string' && Object.hasOwn(PROVIDERS, name)

/** Whether one of the pages shows the code. */
async function shows(world: World, pages: readonly string[], code: string) {
  // Tries the pages in turn and stops at the first that shows the code. A page without text counts
  // as not showing it. The page is upper-cased to match, so the code passed in must be in
  // capitals.
  for (const page of pages) {
    const words = await pageText(world, page, { headers: { 'accept-language': 'en' }, ms: 8_000, most: 500_000 })
    if (words?.toUpperCase().includes(code)) return true
  }
  return false
}

export function linked(world: World) {
  // One route with two steps: without a code it opens a challenge, with one it looks for that code
  // on the profile.
  world.http.post('/api/auth/linkverify', async ({ me, body }) => {
    const given = fields(body)
    const { provider } = given
    // A cut can leave half a character, which no address holds.
    const handle = text(given.handle, 60).replace(/\p{Surrogate}/gu, '')
    if (!isProvider(provider) || !handle) return refuse(400, 'provider (github/youtube/twitch) + handle required')
    const { place, pages } = PROVIDERS[provider]
    const typed = text(given.code, 40).toUpperCase()
    if (!typed) {
      const code = proofCode(4)
      // Replaces an earlier challenge, whose code thereby stops working.
      me.linkChallenge = { provider, handle, code, at: now() }
      world.save()
      return { code, note: `Paste this into ${place}, wait a minute, then verify again with the same handle + code.` }
    }

    const challenge = me.linkChallenge
    // Provider and handle must be those the code was made for, or a code placed on one profile
    // would prove another.
    if (challenge?.provider !== provider || challenge.handle !== handle || !isFresh(challenge.at))
      return refuse(400, EXPIRED)
    if (typed !== challenge.code) refuse(400, 'code mismatch')
    if (!(await shows(world, pages(encodeURIComponent(handle)), typed))) {
      const often = provider === 'twitch' ? ' — Twitch often blocks bots; reports still count' : ''
      refuse(400, `code not found there yet (wait a minute, check publicity)${often}`)
    }

    // Fetching pages can take seconds. Meanwhile the account may have gone, or the challenge may
    // have been replaced or used by a parallel request, so both are read afresh.
    const user = userById(world, me.id)
    if (user?.linkChallenge?.code !== typed) return refuse(400, EXPIRED)
    // Keeps the links to other providers and overwrites an earlier one to the same.
    user.linked = { ...user.linked, [provider]: { handle, at: now() } }
    user.linkChallenge = null
    world.save()
    tellProfile(world, user.id)
    return { ok: true, linked: user.linked }
  })
}
