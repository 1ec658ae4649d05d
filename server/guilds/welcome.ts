/** What newcomers read and answer before they look around, and what an account must have to write here. */
import type { Guild, Welcome } from '../../common/records/guild.ts'
import { refuse } from '../core/http.ts'
import { guildById, memberOf } from '../core/look-ups.ts'
import { fields, flag, raw, text, whole } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { isStaff } from '../people/staff.ts'
import { audit } from './audit.ts'
import { removeMember } from './members.ts'
import { guildFor } from './permissions.ts'
import { tellGuild, tellMember } from './view.ts'

/**
 * As many as quizOf keeps questions, so each graded question can have its answer stored.
 */
const MOST_ANSWERS = 5
const LONGEST_TEXT = 20_000

/**
 * Lies under whatever is stored, so that setting a single field still gives a whole record.
 */
const BLANK: Welcome = { message: '', rules: [], screening: false, questions: [], quiz: [], quizKick: false }

/** The lines of a text that hold something. */
const linesOf = (value: unknown, most: number, max: number) =>
  raw(value, LONGEST_TEXT)
    .split('\n')
    .map((line) => text(line, max))
    .filter(Boolean)
    .slice(0, most)

/** Each line asks something and says, after a bar, what is right. */
const quizOf = (value: unknown) =>
  linesOf(value, 5, LONGEST_TEXT).flatMap((line) => {
    // Only the first bar divides. "Two | or | three" asks "Two", and the rest is joined again into
    // "or | three".
    const [question, ...answer] = line.split('|')
    // Kept in small letters because passes compares in small letters.
    const [q, a] = [text(question, 120), text(answer.join('|'), 120).toLowerCase()]
    // A line without a question or without an answer gives an empty array, which flatMap drops.
    return q && a ? { q, a } : []
  })

/**
 * The welcome route walks through these readers, so a field of the body that has none here is
 * ignored.
 */
const takes: { readonly [Field in keyof Welcome]: (value: unknown) => Welcome[Field] } = {
  message: (value) => text(value, 500),
  rules: (value) => linesOf(value, 10, 200),
  screening: flag,
  questions: (value) => linesOf(value, 5, 120),
  quiz: quizOf,
  quizKick: flag,
}

/** Whether every answer has what it should, or is a part of it. */
const passes = ({ quiz }: Welcome, answers: readonly string[]) =>
  quiz.every(({ a }, i) => {
    const answer = answers[i]?.trim().toLowerCase()
    // With "paris" as the right answer, both "in paris" and "pari" pass. An empty answer has to be
    // ruled out first, since every text includes the empty one.
    return !!answer && (answer.includes(a) || a.includes(answer))
  })

/** The host is never turned away at their own door. */
const isGraded = (world: World, guild: Guild, userId: string) =>
  !!guild.welcome?.quizKick && guild.ownerId !== userId && !isStaff(world, userId)

export function welcome(world: World) {
  const { http } = world

  http.post('/api/guilds/:id/welcome', ({ me, params, body }) => {
    const guild = guildFor(world, me, params.id, 'MANAGE_GUILD', 'owner only (for now)')
    const given = fields(body)
    const changes = Object.entries(takes)
      .filter(([field]) => given[field] !== undefined)
      .map(([field, take]) => [field, take(given[field])])
    // Later spreads win: blank fields first, then what is stored, then what was sent now.
    guild.welcome = { ...BLANK, ...guild.welcome, ...Object.fromEntries(changes) }
    if (given.verification !== undefined) guild.verification = whole(given.verification, 0, 3, 0)
    world.save()
    tellGuild(world, guild)
    return { ok: true, welcome: guild.welcome, verification: guild.verification ?? 0 }
  })

  http.post('/api/guilds/:id/accept', ({ me, params, body }) => {
    const guild = guildById(world, params.id) ?? refuse(404, 'not found')
    const member = memberOf(guild, me.id) ?? refuse(403, 'not a member')
    const { answers } = fields(body)
    member.acceptedRules = true
    // When no array is sent, the answers given earlier stay, and the grading below uses those.
    if (Array.isArray(answers)) member.rulesAnswers = answers.slice(0, MOST_ANSWERS).map((answer) => text(answer, 200))
    world.save()
    // A guild without questions lets everyone through, as there is nothing to fail.
    if (guild.welcome && isGraded(world, guild, me.id) && !passes(guild.welcome, member.rulesAnswers ?? [])) {
      removeMember(world, guild, me.id)
      audit(world, guild.id, me.id, 'QUIZ_KICK', me.id, 'failed entry quiz')
      // Returns before tellMember, which would otherwise announce someone who has just been taken
      // out.
      return { ok: false, kicked: true }
    }
    tellMember(world, guild, member)
    return { ok: true }
  })
}
