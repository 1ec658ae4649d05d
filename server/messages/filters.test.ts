/*
 * Posts messages into a test guild and checks which filter stops them, by the exact reason that
 * the sender is given. The tests change the stored guild, channel or member between posts, and
 * those changes count from the next post on. They cover word rules, links, images, the moderation
 * bot, slow mode and the conditions for writing at all. The last one sends very long texts and
 * costly patterns, and limits the time that an answer may take.
 */
import { mkdirSync, writeFileSync } from 'node:fs'
import { dirname } from 'node:path'
import { expect, test, vi } from 'vitest'
import type { AutomodRule, Guild } from '../../common/records/guild.ts'
import { openTestGuild } from '../guilds/test-guild.ts'
import { hashFile } from './media/files.ts'

/** Posts into a guild and answers the rule that stopped it, or nothing. */
async function openGuardedChannel() {
  const guild = await openTestGuild()
  const [channel] = guild.record.channels
  if (!channel) throw new Error('No channel')
  const path = `/api/channels/${channel.id}/messages`
  // The extra fields come after the content, and the sender is an ordinary member unless another
  // is given, since an owner is exempt from some of the limits.
  const stopped = async (content: string, more: object = {}, by = guild.member) => {
    const { status, body } = await by.post(path, { content, ...more })
    // Any other status fails the test here; otherwise a broken request could pass for a filter's
    // refusal.
    expect([200, 422]).toContain(status)
    // Only the prefix of the word rules is cut off, which leaves the rule's name. Other filters'
    // reasons come back whole.
    return status === 200 ? undefined : String(body.error).replace('Blocked by AutoMod: ', '')
  }
  return { ...guild, guild: guild.record, channel, stopped }
}

/**
 * The name is made from the kind and the keywords, which join with commas, so a refusal shows
 * which rule it came from: "regex b(uy,sell".
 */
const rule = (match: AutomodRule['match'], ...keywords: string[]): AutomodRule => ({
  ...{ id: 'am', name: `${match} ${keywords}`, action: 'block', enabled: true, match, keywords },
})

test('a guild keeps out the words that its rules name', async () => {
  const { guild, stopped } = await openGuardedChannel()
  // A rule, texts that it stops and texts that it lets through. The empty keyword must not match
  // everything, and b(uy, which is no valid pattern, is looked for as plain text without keeping
  // the next keyword from working.
  const cases: [AutomodRule, string[], string[]][] = [
    [rule('keyword', '', 'spam'), ['SPAM!!', 'no spAm here'], ['spa m', '']],
    [
      rule('wildcard', 'free*gift'),
      ['free big GIFT', 'so freegift here', 'free a gift b gift'],
      ['a free gift', 'free\ngift'],
    ],
    [rule('keyword', 'a*b*'), ['a1b2', 'xaby'], ['ba', 'b a b']],
    [rule('regex', '^b[au]y\\b'), ['Buy now', 'bay'], ['to buy', 'buys']],
    [rule('regex', 'b(uy'), ['now B(UY it'], ['buy']],
    [rule('regex', 'b(uy', 'sell'), ['I sell'], ['buy']],
  ]
  for (const [own, hit, free] of cases) {
    // The disabled copy in front must be passed over, and the live one must answer before its
    // later twin; the name in the refusal proves both.
    guild.automod = [{ ...own, enabled: false, name: 'off' }, own, { ...own, name: 'later' }]
    for (const words of hit) expect(await stopped(words), `${own.name}: ${words}`).toBe(own.name)
    for (const words of free) expect(await stopped(words), `${own.name}: ${words}`).toBeUndefined()
  }
})

test('links are held against the list of the guild, and phishing sites against ours', async () => {
  const { guild, stopped } = await openGuardedChannel()
  const phish = 'Link filter: suspected phishing link 🪝'
  // The guild's settings, a text and the reason, if it is stopped. Phishing is caught even with no
  // list in use, and in any link, not just the first. A list is held against the host, so "bad."
  // in a path does no harm, and an empty list of approved sites lets no link through.
  const cases: [Partial<Guild>, string, string?][] = [
    [{}, 'http://a.example https://login-secure.example/x', phish],
    [{}, 'https://bad.example https://%'],
    [{ linkmode: 'blocklist', links: ['', 'bad.'] }, 'see <https://BAD.example>', 'Link filter: blocked domain ⛔'],
    [{ linkmode: 'blocklist', links: ['bad.'] }, 'https://good.example/bad.'],
    [{ linkmode: 'allowlist', links: ['good.'] }, 'https://good.example'],
    [{ linkmode: 'allowlist', links: [] }, 'https://good.example', 'Link filter: only approved domains here 📋'],
    [{ linkmode: 'allowlist', links: [] }, 'no link'],
  ]
  for (const [settings, words, reason] of cases) {
    // Goes back to no list before each case, so that one case's settings don't leak into the next.
    Object.assign(guild, { linkmode: 'open', links: undefined }, settings)
    expect(await stopped(words), words).toBe(reason)
  }
})

test('images are known by their address or by what is in them', async () => {
  const { guild, world, stopped } = await openGuardedChannel()
  // 64 hexadecimal digits, the length of a SHA-256 hash.
  const hash = 'a1'.repeat(32)
  mkdirSync(dirname(hashFile(world, '/uploads/x.png')), { recursive: true })
  // The picture itself is never written; the stored hash beside its address is enough for the
  // filter.
  writeFileSync(hashFile(world, '/uploads/x.png'), hash)
  // An empty entry, part of an address and a hash. The empty one must not block every picture, and
  // the hash has to be found although the address below carries a query.
  guild.imgblock = ['', 'evil', `sha256:${hash}`]
  const blocked = 'Image filter: blocked upload 🚫'
  const cases = { 'https://evil.example/a': blocked, '/uploads/x.png?v=1': blocked, '/uploads/y.png': undefined }
  // The two addresses added here name no file, and have to pass without an error.
  for (const [url, reason] of Object.entries({ ...cases, '/uploads/..': undefined, '/uploads/': undefined }))
    expect(await stopped('', { attachments: [{ url }] }), url).toBe(reason)
})

test('the moderation bot stops shouting, mass mentions and the same again and again', async () => {
  const { guild, stopped } = await openGuardedChannel()
  const shout = 'ModBot: no ALL-CAPS shouting'
  guild.bots = [{ id: 'b', userId: 'u', kind: 'mod', enabled: false }]
  expect(await stopped('THIS IS VERY LOUD')).toBeUndefined()
  // A bot without the enabled field is on; only an explicit false turns it off.
  guild.bots = [{ id: 'b', userId: 'u', kind: 'mod' }]
  expect(await stopped('THIS IS VERY LOUD')).toBe(shout)
  // Ten capital letters are let through, where the fourteen above were stopped.
  expect(await stopped('THIS IS LOUD 123!')).toBeUndefined()
  expect(await stopped('@a @b @c @d @e')).toBeUndefined()
  expect(await stopped('@a @b @c @d @e @f')).toBe('ModBot: mass mentions')
  // The odd turns send "gg" three times between different numbers. The fourth still passes and the
  // fifth is stopped, so the repeats needn't follow each other directly.
  for (let i = 0; i < 7; i++) expect(await stopped(i % 2 ? 'gg' : `${i}`)).toBeUndefined()
  expect(await stopped('gg')).toBe(undefined)
  expect(await stopped('gg')).toBe('ModBot: macro spam — vary your messages')
  expect(await stopped('something else')).toBeUndefined()
  expect(guild.auditLog[0]).toMatchObject({ action: 'MACRO_WATCH', detail: 'identical spam x5' })
})

test('slow mode makes members wait, and tightens in a rush', async () => {
  const { guild, channel, owner, member, stopped } = await openGuardedChannel()
  // Only the date is faked. Real timers keep running, which the requests may need.
  vi.useFakeTimers({ toFake: ['Date'], now: Date.now() })
  try {
    guild.slowmode = { secs: 10 }
    expect(await stopped('1')).toBeUndefined()
    vi.advanceTimersByTime(3_500)
    // 3.5 of 10 seconds have passed, and the 6.5 that remain are rounded up to 7.
    expect(await stopped('2')).toBe('Slowmode: wait 7s (spike surge 🐢)')
    // The channel's own 5 seconds replace the guild's 10: 1.5 are left, shown as 2.
    channel.slowmode = 5
    expect(await stopped('3')).toBe('Slowmode: wait 2s (spike surge 🐢)')
    channel.slowExempt = [member.id]
    expect(await stopped('4')).toBeUndefined()
    channel.slowExempt = []
    member.record.entitlements.push('slowmode_bypass')
    expect(await stopped('5')).toBeUndefined()
    member.record.entitlements = []
    vi.advanceTimersByTime(60_000)

    guild.slowEsc = true
    // Ten quick posts by the owner don't tighten anything by themselves. The member's first one
    // still passes, but it sets off the longer wait for the posts after it.
    for (let i = 0; i < 10; i++) expect(await stopped(`${i}`, {}, owner)).toBeUndefined()
    expect(channel.slowBoost).toBeFalsy()
    expect(await stopped('first of mine')).toBeUndefined()
    expect(channel.slowBoost).toMatchObject({ secs: 40 })
    expect(guild.auditLog[0]).toMatchObject({ action: 'SLOW_ESCALATE', detail: 'spike → 40s for 60s' })
    vi.advanceTimersByTime(10_000)
    // 10 of the 40 seconds are over, so 30 remain.
    expect(await stopped('second')).toBe('Slowmode: wait 30s (spike surge 🐢)')
    // Makes it 61 seconds since the rush, just past the 60 that the boost lasts. The next post
    // passes and clears it.
    vi.advanceTimersByTime(51_000)
    expect(await stopped('third')).toBeUndefined()
    expect(channel.slowBoost).toBeNull()
  } finally {
    // Has to run even if a check fails, or the tests after this one would keep the faked date.
    vi.useRealTimers()
  }
})

test('mutes, missing addresses, young accounts and locked threads keep members from writing', async () => {
  const { guild, member, owner, world, stopped } = await openGuardedChannel()
  const own = guild.members.find(({ userId }) => userId === member.id)
  const hoursAgo = (hours: number) => new Date(Date.now() - hours * 3_600_000).toISOString()
  const root = (await owner.post(`/api/channels/${guild.channels[0]?.id}/messages`, { content: 'Root' })).body.message
  // 90 seconds are a minute and a half, which the refusal rounds up to 2m.
  Object.assign(own ?? {}, { mutedUntil: Date.now() + 90_000 })
  expect(await stopped('Hi')).toBe('Muted: wait 2m')
  Object.assign(own ?? {}, { mutedUntil: 0 })

  // The guild's level, the member's address, the age of the account in hours and the reason. Both
  // sides of each limit are tried: 23 and 25 hours around a day, and 169 just over the 168 hours
  // of a week.
  const cases: [number, string, number, string?][] = [
    [1, '', 999, 'Verification: verify an email in Settings first'],
    [2, '', 1, 'Verification: verify an email in Settings first'],
    [2, 'a@b.example', 23, 'Verification: accounts must be 24h old here'],
    [2, 'a@b.example', 25],
    [3, 'a@b.example', 25, 'Verification: verified email + 7-day-old account required'],
    [3, 'a@b.example', 169],
  ]
  for (const [verification, email, hours, reason] of cases) {
    Object.assign(guild, { verification })
    Object.assign(member.record, { email, createdAt: hoursAgo(hours) })
    expect(await stopped('Hi'), `${verification} ${email} ${hours}`).toBe(reason)
  }
  guild.verification = 0
  // Changes the stored message, as the one in the answer is only a copy. Archiving stops members,
  // while the owner can still write in the thread.
  Object.assign(world.store.messages.find(({ id }) => id === root.id) ?? {}, { threadArchived: true })
  expect(await stopped('Hi', { threadParent: root.id })).toBe('Thread archived 🔒 — start a new thread')
  expect(await stopped('Hi', { threadParent: root.id }, owner)).toBeUndefined()
})

test('no text and no rule holds up the world', async () => {
  const { guild, member, stopped } = await openGuardedChannel()
  // Allows texts long enough that the words at their very end aren't cut off; the checks below
  // depend on those words being seen.
  member.record.entitlements.push('msglen_t5')
  guild.bots = [{ id: 'b', userId: 'u', kind: 'mod' }]
  guild.linkmode = 'blocklist'
  guild.links = Array.from({ length: 50 }, (_, i) => `site${i}.`)
  // Nested repetitions like (a+)+$ can take a backtracking matcher exponentially long on a text
  // that almost fits.
  guild.automod = [
    rule('wildcard', '*a*b*1*2*', '*free*gift*'),
    rule('regex', '(a+)+$', '(\\w+\\s?)*!$', 'never'),
    rule('keyword', 'secret word'),
  ]
  // Openings that don't close, and pieces that match again and again. Each is repeated to about
  // 127,000 characters, so "![" comes 63,500 times.
  const hostile = [
    '![',
    '![](http://a',
    '![a](https://',
    'http://a.b ',
    'ab',
    'free',
    ',',
    '@game ab\n',
    '😀',
    '\u0000',
  ]
  for (const piece of hostile) {
    const text = `@${piece.repeat(Math.ceil(127_000 / piece.length))}`
    const start = performance.now()
    // The piece that starts with @ makes thousands of mentions, so the bot stops it where the
    // other texts pass.
    const calls = piece.startsWith('@') ? 'ModBot: mass mentions' : undefined
    expect(await stopped(`${text} x`), piece).toBe(calls)
    expect(performance.now() - start, piece).toBeLessThan(1_000)
    // What takes too long to test does not let the rest pass.
    expect(await stopped(`${text} secret word`), piece).toBe('keyword secret word')
    // The word is the last of three keywords in its rule, so it is found only if the two costly
    // patterns before it are given up without ending the search.
    expect(await stopped(`${text} never`), piece).toBe('regex (a+)+$,(\\w+\\s?)*!$,never')
  }
})
