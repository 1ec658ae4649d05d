/*
 * Follows one guild through both ways of teaching bots: commands called with '!', and bots that
 * answer to words within a message. What is said goes through a helper that gives back the
 * answers, so silence shows as an empty list. The steps build on each other: commands and bots
 * made early are counted at the end.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from '../guilds/test-guild.ts'
import { ask } from './test-chat.ts'

test('a guild teaches the helper commands, and makes bots that others install by their code', async () => {
  const { world, staff, owner, member, path, record, id } = await openTestGuild()
  const [channelId = '', elsewhere = ''] = record.channels.map((channel) => channel.id)
  const say = (content: string, who = member, place = channelId) => ask(world, who, place, content)

  const teach = async (trigger: string, response: string, more = {}) => {
    const { body } = await owner.post(`${path}/commands`, { trigger, response, ...more })
    return body.error ?? body.command.trigger
  }
  expect(await teach('!Hi There', 'Welcome {USER} to {server}, {username}')).toBe('hithere')
  expect(await teach('hithere', 'Again')).toBe('that trigger already exists here')
  // An emoji holds no letter or number, so nothing is left of the trigger.
  expect(await teach('🎉', 'Party')).toBe('trigger (letters/numbers) + response required')
  expect(await teach('secret', 'For staff', { staffOnly: true, name: 'Vault' })).toBe('secret')
  expect(await teach('here', 'Only elsewhere', { channels: [elsewhere || 'c_general'] })).toBe('here')
  expect(await say('!HiThere you')).toEqual([`!hithere: Welcome <@${member.id}> to Den, member`])
  // In turn: a blank after the mark, an order for staff given by a member, and no mark at all.
  for (const nothing of ['! hithere', '!secret', 'hithere']) expect(await say(nothing)).toEqual([])
  await staff.post(`/api/guilds/join/${record.invite}`)
  expect(await say('!secret', staff)).toEqual(['Vault: For staff'])
  if (elsewhere) expect(await say('!here')).toEqual([])

  const make = async (name: string, triggers: unknown, who = owner) =>
    (await who.post(`${path}/custombots`, { name, triggers })).body
  expect((await make('Empty', [{ match: ' ', reply: 'x' }, null])).error).toContain('match→reply pair required')
  const greeter = await make('Greeter', [
    { match: 'HEY', reply: 'Hey {username}!' },
    { match: 'hello', reply: 'Hello!' },
  ])
  await make('Second', [{ match: 'there', reply: 'Where?' }])
  expect(greeter.bot).toMatchObject({ name: 'Greeter', triggers: 2 })
  // Three triggers occur here, 'hey' inside "heyday" among them, yet one answer comes. The earlier
  // bot goes before the later, and within it the first pair wins, though "hello" stands earlier in
  // the text.
  expect(await say('Well hello there, heyday')).toEqual(['Greeter: Hey member!'])
  await owner.patch(`${path}/custombots/${greeter.bot.id}`, { enabled: false })
  expect(await say('Well hello there')).toEqual(['Second: Where?'])

  const { code } = (await owner.post(`${path}/custombots/${greeter.bot.id}/publish`)).body
  const install = (given: string) => owner.post(`${path}/custombots/install`, { code: given })
  expect((await install('BMB-000000')).body.error).toBe('unknown share code')
  expect((await install(` ${code.toLowerCase()} `)).body.bot.name).toBe('Greeter')
  expect((await member.get('/api/custombots/directory')).body.bots).toMatchObject([
    { code, installs: 1, byName: 'owner', fromGuild: 'Den', triggers: 2 },
  ])
  // Starts from the bots already there, so that exactly 20 are reached.
  for (let i = record.customBots?.length ?? 0; i < 20; i++) await install(code)
  expect((await install(code)).body.error).toBe('custom bot cap reached (20)')
  expect((await make('Late', [{ match: 'a', reply: 'b' }])).error).toBe('custom bot cap reached (20)')

  const [{ commands }, { bots }, { guilds }] = await Promise.all(
    [`${path}/commands`, `${path}/custombots`, '/api/guilds'].map(async (address) => (await member.get(address)).body),
  )
  // The three commands include the one for staff and the one kept to a channel: a member may see
  // them listed even where they can't be used.
  expect([commands.length, bots.length]).toEqual([3, 20])
  expect(guilds.find((own: { id: string }) => own.id === id)).not.toHaveProperty('customBots')
})
