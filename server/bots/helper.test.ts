/*
 * Checks the built-in helper by writing messages as different people and reading what it posts.
 * The first test goes through the orders in a guild and in a direct conversation; the second
 * covers greetings and whom the helper leaves unanswered. Chance is met by loose patterns in the
 * first and by a fixed Math.random in the second, which is restored at the end.
 */
import { expect, test, vi } from 'vitest'
import { openTestGuild } from '../guilds/test-guild.ts'
import { createMessage, HELPER } from '../messages/create.ts'
import { ask } from './test-chat.ts'

test('the helper answers its orders in guilds and conversations', async () => {
  const { world, owner, member, record, invite } = await openTestGuild()
  const channelId = record.channels[0]?.id ?? ''
  const { dm } = (await member.post('/api/dms', { memberIds: [owner.id] })).body
  const say = async (content: string, place = channelId) => (await ask(world, member, place, content))[0]

  // Orders match by their beginning, so /rolling rolls too, while the leading blank in the next
  // check keeps /roll from matching.
  expect(await say('/rolling')).toMatch(/^d_uvirado: 🎲 rolled \*\*([1-9]|1\d|20)\*\* \(1d20\)$/)
  expect(await say(' /roll')).toBeUndefined()
  expect(await say('/flip', dm.id)).toMatch(/(Heads|Tails)\*\*$/)
  expect(await say('/server')).toContain(
    `**Den** — 2 members · ${record.channels.length} channels · 0 events · invite \`${invite}\``,
  )
  expect(await say('/server', dm.id)).toContain('This is a DM')
  expect(await say('/whoami')).toContain('**member** 💎')

  // The flag counts only after a blank within the wish. At the very start it stays in the prompt,
  // and the picture keeps 768.
  expect(await say('/imagine --big a dragon')).toMatch(
    /\*\*--big a dragon\*\*\n.*\?width=768&height=768&model=\w+&nologo=true&seed=\d+\)\n_seed/,
  )
  expect(await say('/imagine a (red) dragon --BIG')).toMatch(/\/prompt\/a%20%28red%29%20dragon\?width=1024/)
  expect(await say('/imagine')).toContain('🎨 Usage')

  member.record.diamonds = 1_000
  expect(await say('/slots 5000')).toMatch(/^d_uvirado: 🎰 \S+ \S+ \S+ —/)
  expect(member.record.diamondTx[0]?.reason).toBe('slots')
  member.record.diamonds = 0
  expect(await say('/bj x')).toBe('d_uvirado: 🃏 cannot cover that bet')
  expect(await say('/fish')).toContain('🎣 Caught')
  expect(await say('/fish')).toBe('d_uvirado: ⏳ Waters resting — try again in a bit')
})

test('bots greet people, follow what is said by the clock, and leave one another and the quarantined alone', async () => {
  const { world, owner, member, record } = await openTestGuild()
  const channelId = record.channels[0]?.id ?? ''
  // Zero is below the 0.25 that a greeting needs, so each greeting that may come does come.
  vi.spyOn(Math, 'random').mockReturnValue(0)
  expect(await ask(world, member, channelId, 'Hey all')).toEqual([expect.stringContaining('👋hi! Welcome')])
  expect(await ask(world, member, channelId, 'Heyday')).toEqual([])

  const heard = async (authorId: string, content: string) => {
    createMessage(world, authorId, channelId, { content })
    // Counted after the message was written, so the difference holds answers alone.
    const before = world.store.messages.length
    await world.run('helper')
    return world.store.messages.length - before
  }
  // The helper follows its own /roll, but it greets nobody for its own words, and bots cannot bet.
  expect([await heard(HELPER, '/roll'), await heard(HELPER, 'hi'), await heard(HELPER, '/slots')]).toEqual([1, 0, 0])
  expect(await heard('u_jokebot', '/roll')).toBe(0)
  record.quarantine = [member.id]
  expect(await heard(member.id, '/roll')).toBe(0)
  expect(await heard(owner.id, '/roll')).toBe(1)
  vi.restoreAllMocks()
})
