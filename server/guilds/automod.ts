/** A guild's automatic rules: the words that keep a message out. */
import { limitsOf } from '../../common/levels.ts'
import type { AutomodRule } from '../../common/records/guild.ts'
import { refuse } from '../core/http.ts'
import { uid } from '../core/ids.ts'
import { fields, raw, text, word } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { moderated } from './moderation.ts'
import { tellGuild } from './view.ts'

/**
 * Counted before empty entries are dropped, so blanks in a list use up places too: 40 words given
 * leave 30, and 30 empty ones followed by a word leave none.
 */
const MOST_KEYWORDS = 30
const MATCHES = ['keyword', 'wildcard', 'regex'] as const

/** Blanks count: an expression may need them at its ends. */
const keywordsOf = (value: unknown) =>
  (Array.isArray(value) ? value : [])
    .slice(0, MOST_KEYWORDS)
    .map((keyword) => raw(keyword, 500))
    .filter(Boolean)

/**
 * All three routes ask moderated for the guild first, so a refusal there comes before any change.
 * Each then changes the guild's own record, saves, and tells the guild.
 */
export function automod(world: World) {
  const { http } = world

  http.post('/api/guilds/:id/automod', ({ me, params, body }) => {
    const guild = moderated(world, me, params.id)
    const limit = limitsOf(guild).automod
    // A guild that holds more rules than its present limit keeps them; it just can't add another.
    if (guild.automod.length >= limit) refuse(422, `AutoMod limit reached (${limit}) — raise Server Level for more`)
    const given = fields(body)
    const rule: AutomodRule = {
      id: uid('am'),
      name: text(given.name, 60) || 'Rule',
      keywords: keywordsOf(given.keywords),
      action: 'block',
      enabled: true,
      match: word(given.match, MATCHES, 'keyword'),
    }
    guild.automod = [...guild.automod, rule]
    world.save()
    tellGuild(world, guild)
    return { rule }
  })

  http.patch('/api/guilds/:id/automod/:rid', ({ me, params, body }) => {
    const guild = moderated(world, me, params.id)
    const rule = guild.automod.find(({ id }) => id === params.rid) ?? refuse(404, 'not found')
    const given = fields(body)
    // A missing or unknown value keeps the present way of matching, and a rule that has none
    // stored becomes 'keyword'.
    rule.match = word(given.match, MATCHES, rule.match ?? 'keyword')
    // An empty list clears the keywords, while anything that is no list leaves them alone.
    if (Array.isArray(given.keywords)) rule.keywords = keywordsOf(given.keywords)
    if (given.enabled !== undefined) rule.enabled = !!given.enabled
    world.save()
    tellGuild(world, guild)
    return { ok: true, rule }
  })

  http.delete('/api/guilds/:id/automod/:rid', ({ me, params }) => {
    const guild = moderated(world, me, params.id)
    // An id that matches no rule changes nothing and is still answered with ok, unlike a change,
    // which gets a 404.
    guild.automod = guild.automod.filter(({ id }) => id !== params.rid)
    world.save()
    tellGuild(world, guild)
    return { ok: true }
  })
}
