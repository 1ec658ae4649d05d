/** A guild's rules: written for its members to read, and tried out before the machine keeps them. */
import type { AutomodRule } from '../../common/records/guild.ts'
import { refuse } from '../core/http.ts'
import { fields, raw } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { moderated } from '../guilds/moderation.ts'
import { guildFor } from '../guilds/permissions.ts'
import { say } from '../messages/create.ts'
import { automodBlocked, fitsStars } from '../messages/filters.ts'

/**
 * The lines carry no numbers, since the guidelines route adds them with the title. The key
 * 'community' has to stay: it is what an unknown or absent kind falls back to.
 */
const GUIDE_TEMPLATES = {
  gaming: [
    'No cheating, exploits, or spoilers without tags.',
    'Trash-talk the play, never the player.',
    'No spam/ping abuse during events.',
    'Keep it SFW outside marked channels.',
    'Mods have final say — appeal in ModMail, not chat.',
  ],
  study: [
    'Stay on topic in study rooms.',
    'No homework-dumping without showing work.',
    'Cite sources when sharing facts.',
    'Quiet hours respected in voice.',
    'Be kind — everyone is learning.',
  ],
  community: [
    'Be kind and welcoming.',
    'No hate, harassment, or NSFW.',
    'No spam, ads, or DM soliciting.',
    'Use the right channels.',
    'Follow staff direction — appeal via ModMail.',
  ],
}

/**
 * Own keys only: with `in`, an inherited name such as 'toString' would pass, and the route would
 * then call map on a function.
 */
const isKind = (kind: unknown): kind is keyof typeof GUIDE_TEMPLATES =>
  typeof kind === 'string' && Object.hasOwn(GUIDE_TEMPLATES, kind)

/**
 * The expression is built only to see whether it throws, and is then dropped. Without this, an
 * unclosed '(' would not be told to the caller as a bad pattern.
 */
function checkExpression(pattern: string) {
  try {
    new RegExp(pattern, 'i')
  } catch (error) {
    refuse(400, `bad pattern: ${error instanceof Error ? error.message : error}`)
  }
}

export function rules(world: World) {
  const { http } = world

  http.post('/api/guilds/:id/automod/test', ({ me, params, body }) => {
    const guild = moderated(world, me, params.id)
    const given = fields(body)
    const pattern = raw(given.pattern, 500)
    const words = raw(given.text, 10_000)
    // Whatever is not exactly 'regex' lands here, a missing mode included, and is compared in
    // lower case on both sides.
    if (given.mode !== 'regex') {
      const isWhole = given.mode === 'wildcard' || pattern.includes('*')
      const [text, wanted] = [words.toLowerCase(), pattern.toLowerCase()]
      return { hit: isWhole ? fitsStars(text, wanted) : text.includes(wanted) }
    }
    checkExpression(pattern)
    // As a rule of its own: what bounds the time of the guild's expressions bounds this one's.
    const rule: AutomodRule = { id: '', name: '', keywords: [pattern], match: 'regex', action: 'block', enabled: true }
    // The trial rule stands in a copy of the guild, in place of the guild's own list. So no other
    // rule can cause the hit, and the guild's record keeps its rules as they were.
    return { hit: !!automodBlocked(world, { ...guild, automod: [rule] }, words) }
  })

  http.post('/api/guilds/:id/guidelines', ({ me, params, body }) => {
    const guild = guildFor(world, me, params.id, 'MANAGE_GUILD', 'owner or staff only')
    const { kind, post } = fields(body)
    const lines = GUIDE_TEMPLATES[isKind(kind) ? kind : 'community']
    const text = [`# ${guild.name} — Rules`, ...lines.map((line, i) => `${i + 1}. ${line}`)].join('\n')
    // The first text channel is taken, or else the first of whatever type. In a guild without
    // channels nothing is posted, but the text is still returned.
    const channel = guild.channels.find(({ type }) => type === 'text') ?? guild.channels[0]
    if (post && channel) say(world, channel.id, text)
    return { ok: true, text }
  })
}
