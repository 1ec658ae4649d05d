/*
 * Checks what the two bot lists show and to whom, and what the builder proposes for a description.
 * Each test opens a guild of its own, sets the store directly where needed and reads the result
 * through the routes.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from '../guilds/test-guild.ts'
import { BOT_USERS } from './catalogue.ts'
import { botCode } from './directory.ts'

test('everyone finds the bots that take their orders', async () => {
  const { world, member, staff, outsider } = await openTestGuild()
  const bots = async (who: typeof member) => (await who.get('/api/bots')).body.bots.length
  // Being a co-owner lifts the outsider between staff and plain members, hence 23 bots against 25
  // and 21.
  world.store.coowners = [{ userId: outsider.id, at: '' }]
  expect([await bots(staff), await bots(outsider), await bots(member)]).toEqual([25, 23, 21])
  expect(Object.keys((await member.get('/api/bots')).body.levels)).toHaveLength(48)
  expect(world.store.users.filter(({ id }) => BOT_USERS.some((bot) => bot.id === id))).toHaveLength(24)
})

test('shared bots are listed newest first, and a builder puts new ones together from packs', async () => {
  const { world, owner, member, path } = await openTestGuild()
  const shared = (name: string) => ({ code: botCode(), name, triggers: [{ match: 'a', reply: 'b' }], by: '', at: '' })
  // Stored oldest first, so the route has to turn the list round.
  world.store.botCodes = [shared('Old'), { ...shared('New'), installs: 3 }]
  const { bots } = (await member.get('/api/custombots/directory')).body
  expect(bots).toMatchObject([
    { code: expect.stringMatching(/^BMB-[A-HJKMNP-Z2-9]{6}$/), name: 'New', triggers: 1, byName: '?', installs: 3 },
    { name: 'Old', installs: 0 },
  ])

  // Gives the error or, on success, the name and number of pairs, so that both outcomes compare in
  // one line.
  const build = async (description: string, name = '', who = owner) => {
    const { body } = await who.post(`${path}/custombots/generate`, { description, name })
    return body.error ?? [body.proposal.name, body.proposal.triggers.length]
  }
  expect(await build('hey!', '', member)).toBe('mods only')
  expect(await build('hey')).toMatch('describe the bot in a few words')
  // No pack fits these words, which leaves the default name and a single pair.
  expect(await build('Something ODD')).toEqual(['HelperBot', 1])
  expect(await build('Welcome people, tell the rules, say thanks, help, gg, joke')).toEqual(['GreeterBot', 9])
  expect(await build('Tell the rules', ' Judge ')).toEqual(['Judge', 2])
})
