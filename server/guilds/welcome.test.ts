/*
 * Sets up a guild's welcome screen over HTTP, then takes members through its entry quiz. The first
 * test covers how pasted text becomes rules and questions. The second keeps one guild through all
 * its steps, and each step builds on the settings and answers left by the one before.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from './test-guild.ts'

test('the welcome screen is set line by line, and a field that is left out stays', async () => {
  const { owner, member, path } = await openTestGuild()
  expect((await member.post(`${path}/welcome`, { message: 'mine' })).body.error).toBe('owner only (for now)')
  const given = {
    message: 'Hello',
    rules: ' Be kind \r\n\n No spoilers ',
    quiz: 'Capital of France? | Paris \nno answer\n | nothing\nTwo | or | three',
    screening: true,
    verification: 9,
  }
  await owner.post(`${path}/welcome`, given)
  // Only quizKick is sent this time; the message, rules and quiz below must come from the first
  // post.
  const { welcome, verification } = (await owner.post(`${path}/welcome`, { quizKick: true })).body
  // The 9 that was given is brought down to the highest level.
  expect(verification).toBe(3)
  expect(welcome).toEqual({
    ...{ message: 'Hello', rules: ['Be kind', 'No spoilers'], screening: true, questions: [], quizKick: true },
    quiz: [
      { q: 'Capital of France?', a: 'paris' },
      { q: 'Two', a: 'or | three' },
    ],
  })
})

test('a wrong answer takes a member out, where the guild says so', async () => {
  const guild = await openTestGuild()
  const { owner, member, staff, path, invite, world } = guild
  const page = await world.listen(member)
  await page.hear('ready')
  await owner.post(`${path}/welcome`, { quiz: 'Capital? | paris' })
  const accept = async (who = member, answers: unknown = ['Rome']) =>
    (await who.post(`${path}/accept`, { answers })).body
  // Rome is wrong, but quizKick is still off, so nobody is graded.
  expect(await accept()).toEqual({ ok: true })

  await owner.post(`${path}/welcome`, { quizKick: true })
  await staff.post(`/api/guilds/join/${invite}`)
  expect([await accept(staff), await accept(owner)]).toEqual([{ ok: true }, { ok: true }])
  // Trimmed and in small letters, the first answer contains "paris". The second has no question at
  // its place and is not looked at.
  expect(await accept(member, [' In PARIS, I think', 'a question'])).toEqual({ ok: true })
  const [seen, managed] = [(await staff.get('/api/guilds')).body, (await member.get('/api/guilds')).body].map(
    ({ guilds }) => JSON.stringify(guilds).includes('In PARIS'),
  )
  // Staff find the member's answer in their list; the member's own list leaves it out.
  expect([seen, managed]).toEqual([true, false])
  const heard = JSON.stringify([page.all('guild_update'), (await member.get('/api/guilds')).body])
  expect([heard.includes('Capital?'), heard.includes('"paris"')]).toEqual([true, false])
  expect(JSON.stringify((await staff.get('/api/guilds')).body)).toContain('"paris"')
  // Answers count by their place: "paris" comes second, so the only question is left with an empty
  // answer.
  expect(await accept(member, ['', 'paris'])).toEqual({ ok: false, kicked: true })
  await page.hear('member_leave')
  expect(guild.record.auditLog[0]).toMatchObject({ action: 'QUIZ_KICK', target: member.id })
  expect((await member.post(`${path}/accept`)).body.error).toBe('not a member')
})
