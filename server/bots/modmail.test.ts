/*
 * Follows tickets from the member who writes them to the moderator who answers, and on into the
 * member's direct messages. One test carries the same tickets through the limit, replies, closing
 * and the listings, so the counts at the end depend on each step before them.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from '../guilds/test-guild.ts'

test('members write to the moderators, whose answers reach them directly', async () => {
  const { world, owner, member, outsider, path } = await openTestGuild()
  const open = async (who = member, text = 'Help!') => {
    const { body } = await who.post(`${path}/tickets`, { text })
    return body.error ?? body.ticket.id
  }
  const reply = async (who: typeof member, id: string, body: object) => {
    const answer = (await who.post(`/api/tickets/${id}/reply`, body)).body
    return answer.error ?? answer.open
  }
  expect([await open(outsider), await open(member, ' ')]).toEqual(['not a member', 'text required'])
  const [first, second] = [await open(), await open()]
  // The third open ticket fills the limit, so the next one is refused.
  await open()
  expect(await open()).toBe('3 open tickets max — wait for staff')
  expect(await reply(outsider, first, { text: 'Hm' })).toBe('not yours')
  expect(await reply(member, first, { text: 'Still' })).toBe(true)
  const told = () => world.store.messages.filter(({ content }) => content.startsWith('✉️')).map(({ content }) => content)
  expect(told()).toEqual([])

  // Closing needs words as well. The refusal leaves the ticket open, as the later reply to it
  // shows.
  expect(await reply(owner, first, { close: true })).toBe('text required')
  // Counts the conversations still listed for the member: 0 after the delete, 1 once staff writes
  // again.
  const hidden = async () => (await member.get('/api/dms')).body.dms.length
  expect(await reply(owner, second, { text: 'On it' })).toBe(true)
  const [dm] = (await member.get('/api/dms')).body.dms
  await member.delete(`/api/dms/${dm.id}`)
  expect(await hidden()).toBe(0)
  expect(await reply(owner, first, { text: 'Done', close: true })).toBe(false)
  expect(await hidden()).toBe(1)
  expect(told()).toEqual(['✉️ **Staff reply (owner):** On it', '✉️ **Staff reply (owner):** Done'])
  expect(await reply(member, first, { text: 'Thanks' })).toBe('ticket closed')
  // Closing the first ticket left two open, which makes room for one more.
  expect(await open()).toMatch(/^tk_/)

  const seen = async (who: typeof member) => {
    const { tickets, mod } = (await who.get(`${path}/tickets`)).body
    return [tickets.length, mod]
  }
  // Closed tickets stay in the lists, and an outsider gets an empty list instead of an error.
  expect([await seen(owner), await seen(outsider), await seen(member)]).toEqual([
    [4, true],
    [0, false],
    [4, false],
  ])
  const { tickets } = (await owner.get(`${path}/modqueue`)).body
  // Three of the four are open. The preview shows the latest message.
  expect(tickets).toHaveLength(3)
  expect(tickets[0]).toEqual({ id: second, user: 'member', preview: 'On it' })
})
