/*
 * Takes one outsider in and out of a test guild and reads what its first channel says after each
 * join. A public join stays silent, an invited one starts the drip, and the timed steps are run by
 * name instead of waited for. The steps build on each other, so their order matters.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from '../guilds/test-guild.ts'

test('newcomers are greeted, and hear more while they stay', async () => {
  const guild = await openTestGuild()
  const { world, outsider, invite, path, record } = guild
  const said = () =>
    world.store.messages.filter(({ channelId }) => channelId === record.channels[0]?.id).map(({ content }) => content)
  const bot = { id: 'b_1', userId: 'u_welcomebot', kind: 'welcome' }
  // The step without text is skipped, and the last one, without a delay, falls back to one hour.
  record.onboarding.drip = [{ text: 'Read the rules', delayH: 2 }, { text: '' }, { text: 'Say hi' }]

  await outsider.post(`${path}/join-public`)
  await outsider.delete(`${path}/members/@me`)
  record.bots = [{ ...bot, enabled: false }]
  await outsider.post(`/api/guilds/join/${invite}`)
  expect(said()).toEqual([])
  await world.run('welcome drip')
  expect(said()).toEqual(['👋 outsider — Read the rules', '👋 outsider — Say hi'])

  await outsider.delete(`${path}/members/@me`)
  record.bots = [bot]
  outsider.record.entitlements = ['class_ascendant']
  await outsider.post(`/api/guilds/join/${invite}`)
  await outsider.delete(`${path}/members/@me`)
  await world.run('welcome drip')
  expect(said().slice(2)).toEqual([
    '🌟 @everyone — **ASCENDANT outsider** has entered **Den**! Bow down. 👑',
    '🎉 Welcome to **Den**, outsider! Say hi in here!',
  ])

  // Loops over a copy, as the list may shrink with each delete. Without a channel the greetings
  // have nowhere to go, yet joining must still work.
  for (const { id } of [...record.channels]) await guild.owner.delete(`${path}/channels/${id}`)
  expect((await outsider.post(`/api/guilds/join/${invite}`)).status).toBe(200)
})
