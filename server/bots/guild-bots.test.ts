/*
 * Drives the installable bots through their HTTP routes and through chat, and checks both the
 * answers and what they leave in the world's records. openChat sets up a guild with install and
 * say for the chat tests, while the sound test opens a call instead. Timed work such as a reminder
 * is started by name with world.run, so no test waits for the clock. Later lines in a test rest on
 * the balances, bots and messages that earlier ones left, so their order matters.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from '../guilds/test-guild.ts'
import type { Member } from '../test-world.ts'
import { openTestCalls } from '../voice/test-calls.ts'
import { ask } from './test-chat.ts'

async function openChat() {
  const guild = await openTestGuild()
  const { world, owner, path, record } = guild
  const channelId = record.channels[0]?.id ?? ''
  // Writes the entitlements straight into the owner's record, 'calc' as bot_calc, so that priced
  // bots install without a purchase.
  const install = async (...kinds: string[]) => {
    owner.record.entitlements = [...owner.record.entitlements, ...kinds.map((kind) => `bot_${kind}`)]
    for (const kind of kinds) expect((await owner.post(`${path}/bots`, { kind })).status).toBe(200)
  }
  // Gives the first answer with the speaker's name and colon cut off, or undefined when nobody
  // answered.
  const say = async (who: Member, content: string, more?: object) =>
    (await ask(world, who, channelId, content, more))[0]?.replace(/^\w+: /, '')
  return { ...guild, record, channelId, install, say }
}

test('bots are bought once, installed once for each guild, and answer where they should', async () => {
  const { world, staff, owner, member, path, record, channelId, say } = await openChat()
  const buy = async (kind: string, who = owner) => (await who.post('/api/bots/buy', { kind })).body
  // A kind is for sale when the catalogue lists it with a price and its botMinLevel is 3. Each of
  // these fails that check, and all get the same answer.
  for (const kind of ['warn', 'game', 'brim', 'x'])
    expect(await buy(kind)).toEqual({ error: 'this bot is not for sale' })
  expect(await buy('events')).toEqual({ error: 'Need 300💎 for EventsBot' })
  owner.record.diamonds = 200
  // The balance drops from 200 to 50 once. The second purchase finds the perk in the entitlements
  // and returns before anything is charged.
  expect(await buy('calc')).toMatchObject({ ok: true, balance: 50 })
  expect(await buy('calc')).toMatchObject({ owned: true, balance: 50 })

  const install = async (kind: string, who = owner) => {
    const { body } = await who.post(`${path}/bots`, { kind })
    return body.error ?? body.bots.map((bot: { name?: string }) => bot.name)
  }
  // Permission is checked before the kind and the purchase, so a plain member learns nothing about
  // either.
  expect(await install('calc', member)).toBe('Need Manage Channels to add bots')
  expect(await install('brim')).toBe('unknown bot (RoroZav is always on)')
  expect(await install('joke')).toBe('Buy JokeBot first — Bot Directory (💎100)')
  expect(await say(member, '/calc 2+2')).toBeUndefined()
  // A guild may have bots from the start, so the checks below look just at those added after this
  // count.
  const before = record.bots.length
  expect((await install('calc')).slice(before)).toEqual(['CalcBot'])
  expect((await install('calc')).slice(before)).toEqual(['CalcBot'])
  // Staff bought nothing here: the founder check waives the purchase that stopped the owner at
  // JokeBot.
  expect((await install('joke', staff)).slice(before)).toEqual(['CalcBot', 'JokeBot'])
  expect(await say(member, '/calc 2+2')).toBe('🔢 `2+2` = **4**')
  // Guild bots compare the whole first word, so a longer word that begins with an order is no
  // order.
  expect(await say(member, '/calculate 2')).toBeUndefined()

  const calc = record.bots.find(({ kind }) => kind === 'calc')
  const scope = (body: object) => owner.patch(`${path}/bots/${calc?.id}`, body)
  const other = (await owner.post(`${path}/channels`, { name: 'sums' })).body.channel.id
  // c_general is no channel of this guild and is dropped from the scope, which leaves the new
  // channel alone.
  expect((await scope({ channels: ['c_general', other] })).body.bot.channels).toEqual([other])
  expect(await say(member, '/calc 2+2')).toBeUndefined()
  expect(await ask(world, member, other, '/calc x')).toEqual([expect.stringContaining('🔢 Usage')])
  // An empty scope means every channel, so the silence that follows comes from enabled alone.
  await scope({ channels: [], enabled: false })
  expect(await say(member, '/calc 2+2')).toBeUndefined()

  // Installing makes the bot's account a member of the guild, and removing the last bot that uses
  // the account takes it out again.
  const isMember = () => record.members.some(({ userId }) => userId === 'u_calcbot')
  expect(isMember()).toBe(true)
  await owner.delete(`${path}/bots/${calc?.id}`)
  expect(isMember()).toBe(false)
  expect(channelId).not.toBe(other)
})

test('anyone has bots look things up', async () => {
  const { member, outsider, record, install, say } = await openChat()
  await install('compliment', 'stats', 'whois', 'rules', 'events', 'roles', 'avatar', 'invite', 'remind', 'sound')
  // A stored status is not enough to count as online: /whois below still reports this person as
  // offline.
  outsider.record.status = 'online'
  expect(await say(member, '/compliment @owner')).toMatch(/^💝 @owner — ./)
  expect(await say(member, '/stats')).toMatch(/^📊 \*\*Den\*\* — Level 0 · \d+ members · /)
  // Names are found whatever their case, here and for /avatar below.
  expect(await say(member, '/whois OUTSIDER')).toMatch(
    /^🔍 \*\*outsider#\d{4}\*\* · offline · badges \d+ · joined [\d-]{10} · 1 servers$/,
  )
  expect(await say(member, '/whois nobody')).toBe('🔍 No user named `nobody`')
  expect(await say(member, '/rules')).toContain('📜 **Server rules**\n')
  expect(await say(member, '/events')).toContain('📅 No upcoming events')
  expect(await say(member, '/roles')).toContain('@everyone')
  // JokeBot is not installed in this test, yet its account can be looked up.
  expect(await say(member, '/avatar joKebot')).toBe('🖼️ **JokeBot** rocks the classic J initial')
  expect(await say(member, '/invite')).toContain(`/invite/${record.invite}\``)
  expect(await say(member, '/airhorn')).toBe('📯 Join a voice channel first, then drop the airhorn!')
})

test('sounds are played in the call that someone is in', async () => {
  const { world, path, owner, member, pageOf, channel, record } = await openTestCalls()
  owner.record.entitlements = ['bot_sound']
  await owner.post(`${path}/bots`, { kind: 'sound' })
  const call = await channel()
  const page = await pageOf(member)
  await page.join(call)
  // The order is written in a text channel and gets no words back; the sound goes to the call that
  // the member has joined.
  expect(await ask(world, member, record.channels[0]?.id ?? '', '/drumroll')).toEqual([])
  expect(await page.hear('soundboard')).toEqual({ channelId: call, sound: 'drum', from: 'u_soundbot' })
})

test('reminders come once, also after a restart, and only to those who still read the channel', async () => {
  const { world, member, path, channelId, install, say } = await openChat()
  await install('remind')
  // The unit must be a small letter, so 10M ends in the usage text.
  expect(await say(member, '/remind 10M tea')).toBe('⏰ Usage: `/remind 10m stretch`')
  expect(await say(member, '/remind 30d tea\nand cake')).toBe("⏰ Got it — I'll remind you in 30d.")
  const [first] = world.store.reminders
  // The due time lies at most 7 days ahead, which is 604,800,000 milliseconds, although 30 days
  // were asked for.
  expect((first?.dueAt ?? 0) - Date.now()).toBeLessThanOrEqual(7 * 24 * 60 * 60 * 1_000)
  // Stands in for a restart. If the reminder were laid out twice and given twice, the list
  // compared below would hold two entries.
  world.announce('loaded', {})
  await world.run('reminder')
  const given = () =>
    world.store.messages.filter(({ content }) => content.startsWith('⏰ Reminder for')).map((own) => own.content)
  expect(given()).toEqual([`⏰ Reminder for <@${member.id}>: tea\nand cake`])
  expect((await member.get('/api/reminders')).body.reminders).toMatchObject([{ channelId, done: true }])

  await say(member, '/remind 5 secrets')
  // The member leaves before the second reminder is run, so the count has to stay at the one given
  // earlier.
  await member.delete(`${path}/members/@me`)
  await world.run('reminder')
  expect(given()).toHaveLength(1)
})

test('those who run a guild or the world have bots warn, pin, clear away and slow down', async () => {
  const { world, staff, owner, member, path, record, channelId, install, say, empower } = await openChat()
  await install('warn', 'pin', 'purge', 'slowmode')
  // These permissions do not replace clearance: /purge and /warn still refuse the member.
  await empower(member, 'MANAGE_MESSAGES', 'MANAGE_GUILD', 'MANAGE_CHANNELS')
  expect(await say(member, '/purge 5')).toContain('🔒 **/purge** is Owner-only')
  expect(await say(member, '/warn owner Hm')).toBe('🔒 **/warn** needs Co-Owner clearance or higher.')
  // A warning without a reason and a discriminator cut to two digits both end in the usage text.
  expect(await say(owner, '/warn staff')).toContain('⚠️ Usage')
  expect(await say(owner, '/warn member#12 Hm')).toContain('⚠️ Usage')
  // The two blanks in the reason become one, in the answer as well as in the audit log, whose
  // newest entry stands first.
  expect(await say(owner, `/warn member#${member.record.discriminator} Be  kind`)).toContain(
    `<@${owner.id}>: Be kind *(on record)*`,
  )
  expect(record.auditLog[0]).toMatchObject({ action: 'WARN', target: member.id, detail: 'Be kind' })

  expect(await say(owner, '/pin')).toContain('📌 Reply to a message first')
  const [oldest] = world.store.messages.filter((own) => own.channelId === channelId)
  expect(await say(owner, '/pin', { replyTo: oldest?.id })).toBe('📌 Pinned!')
  expect(oldest?.pinned).toBe(true)

  // Staff has to join so that a founder's message lies among those that the purge reaches.
  await staff.post(`/api/guilds/join/${record.invite}`)
  await say(staff, 'Mine stays')
  const count = () => world.store.messages.filter((own) => own.channelId === channelId).length
  const before = count()
  await say(owner, '/purge 3')
  // Three messages were asked for: two were deleted, and the spared one from staff still counts
  // towards the three.
  expect(record.auditLog[0]).toMatchObject({ action: 'PURGE', detail: '2 messages (1 founder spared)' })
  // The order itself and one more went, and the answer came.
  expect(count()).toBe(before)
  expect(await say(owner, '/purge all')).toContain('🧹 Usage')

  // 500 seconds are cut to 300, and the member's own list of guilds shows the same number.
  expect(await say(owner, '/slowmode 500')).toContain('**300s**')
  expect(
    (await member.get('/api/guilds')).body.guilds.find((own: { id: string }) => path.endsWith(own.id)).slowmode.secs,
  ).toBe(300)
  expect(await say(owner, '/slowmode OFF')).toContain('**off**')
  // Switching it off removes the setting instead of storing a zero.
  expect(record.slowmode).toBeUndefined()
})

test('the first right answer wins a question', async () => {
  const { world, owner, member, channelId, install, say } = await openChat()
  await install('trivia')
  expect(await say(member, '/trivia')).toContain('🏆 **Trivia!**')
  // Questions are kept by channel id, so the one read here is the one open in this channel.
  const answer = world.store.trivia?.[channelId]?.a ?? ''
  const before = owner.record.diamonds
  // The right words inside a longer sentence do not win; case and outer blanks, as in the next
  // try, do not matter.
  expect(await say(member, `Maybe ${answer}`)).toBeUndefined()
  expect(await say(owner, ` ${answer.toUpperCase()} `)).toBe(`🏆 <@${owner.id}> got it — **${answer}**! +💎5`)
  // At least 5 more, since the owner may earn other diamonds along the way.
  expect(owner.record.diamonds).toBeGreaterThanOrEqual(before + 5)
  // The question closed with the first right answer, so repeating it brings no reply.
  expect(await say(member, answer)).toBeUndefined()
})
