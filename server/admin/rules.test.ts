/*
 * Tries a guild's rules over its routes, each test in a guild opened for itself. The first test
 * sends a table of patterns to the trial route and compares each whole answer. The second has
 * guidelines written, and tells what was posted by comparing the channel's messages before and
 * after.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from '../guilds/test-guild.ts'

test('a rule can be tried on a text before it holds', async () => {
  const { owner, member, path } = await openTestGuild()
  const trial = async (pattern: unknown, mode: string, text: string, who = owner) =>
    (await who.post(`${path}/automod/test`, { pattern, mode, text })).body
  // The same word differs by mode: 'spam' as a keyword may stand anywhere in the text, but as a
  // wildcard it must fit the whole of it, so 'spammers' is no hit. A star makes even a keyword fit
  // the whole, so 'free*' misses 'get free stuff'.
  const cases: [string, string, string, boolean][] = [
    ['spam', 'keyword', 'No SPAM here', true],
    ['spam', 'wildcard', 'No SPAM here', false],
    ['spam', 'wildcard', 'spammers', false],
    ['*spam*', 'wildcard', 'No SPAM here', true],
    ['free*', 'keyword', 'get free stuff', false],
    ['a.c (x)*', 'wildcard', 'A.C (X) and more', true],
    ['a.c', 'wildcard', 'abc', false],
    ['a*c', 'wildcard', 'a\nc', false],
    ['^b.d$', 'regex', 'BAD', true],
    ['^b.d$', 'regex', 'bread', false],
    // Would take for ever if it were let.
    ['^(a+)+$', 'regex', `${'a'.repeat(60)}!`, false],
  ]
  for (const [pattern, mode, text, hit] of cases)
    expect(await trial(pattern, mode, text), `${mode} ${pattern}`).toEqual({ hit })
  expect((await trial('(', 'regex', 'x')).error).toMatch(/^bad pattern: /)
  expect(await trial('x', 'keyword', 'x', member)).toEqual({ error: 'mods only' })
})

test('rules for people are written for a guild, and posted when it wants them', async () => {
  const { owner, member, path, record } = await openTestGuild()
  const write = async (body: object, who = owner) => (await who.post(`${path}/guidelines`, body)).body
  const { text } = await write({ kind: 'gaming' })
  expect(text.split('\n')).toEqual([
    '# Den — Rules',
    '1. No cheating, exploits, or spoilers without tags.',
    ...Array(4).fill(expect.any(String)),
  ])
  const messages = async () => (await member.get(`/api/channels/${record.channels[0]?.id}/messages`)).body.messages
  const before = (await messages()).length
  // Plain objects inherit a 'toString', so this kind shows that only the templates' own keys count
  // and that the community text steps in.
  expect((await write({ kind: 'toString', post: true })).text).toContain('1. Be kind and welcoming.')
  expect((await messages()).slice(before)).toMatchObject([{ authorId: 'd_uvirado' }])
  expect(await write({}, member)).toEqual({ error: 'owner or staff only' })
})
