/** People call each other, and really hear one another: over the connections that their browsers make. */
import { expect, test } from 'vitest'
import { hears, LOUNGE, meet, openWorld, sees, visit } from './callers.ts'

test('Three meet in a voice channel and hear each other, one of them without a microphone', async () => {
  const world = await openWorld()
  const annId = await world.member('ann')
  // Ann alone comes with this setting, and she alone has to press 'Join voice' after `join`.
  const ann = await visit(world, annId, { [`bm_lobby_${LOUNGE}`]: '0' })
  const bo = await visit(world, await world.member('bo'))
  const cy = await visit(world, await world.member('cy'), { no_microphone: '1' })

  await ann.join()
  await ann.page.getByText('Nobody else here yet').waitFor()
  await ann.page.getByRole('button', { name: 'Join voice' }).click()
  await ann.card.getByText('Calling…').waitFor()
  // Both come in at the same moment, and each would make the other an offer.
  await Promise.all([bo.join(), cy.join()])
  await cy.notice('Mic blocked — joined muted')
  await ann.card.getByText('Calling…').waitFor({ state: 'detached' })
  // Cy has no microphone and sends no sound: Ann hears only Bo, Bo only Ann, and Cy hears both.
  await Promise.all([hears(ann.page, 1), hears(bo.page, 1), hears(cy.page, 2)])
  // Sorted, because Bo and Cy come in together and either may be first.
  expect((await ann.sitting()).sort()).toEqual(['ann', 'bo', 'cy'])

  await ann.press('mute')
  await bo.page.locator('.sitting [title="muted"]', { hasText: 'ann' }).waitFor()
  await hears(bo.page, 0)
  await ann.press('mute')
  await hears(bo.page, 1)
  // Push-to-talk silences Ann until the key is held, so Bo goes from 1 to 0 and back to 1.
  await ann.pick('Push-to-talk')
  await hears(bo.page, 0)
  await ann.page.keyboard.down('Space')
  await hears(bo.page, 1)

  // The key is still down here and is released only after the call has ended.
  await ann.press('leave')
  await ann.notice('Call ended')
  await ann.page.keyboard.up('Space')
  await expect.poll(bo.sitting).toHaveLength(2)
  expect(await ann.tray.count()).toBe(0)
  // Leaving has to let go of the microphone, not just mute it.
  expect(await ann.openTracks()).toEqual([])

  // The key was held when the call ended: the next one begins in silence all the same.
  await ann.page.evaluate(() => localStorage.setItem('bm_ptt_key', 'v'))
  // Tells for each track still being sent whether it carries sound. Connections of the former call
  // may be among those kept; their ended tracks, and senders without one, fall out through the
  // 'live' filter.
  const sends = () =>
    ann.page.evaluate(() => {
      const tracks = window.kept.peers.flatMap((peer) => peer.getSenders()).map(({ track }) => track)
      return tracks.filter((track) => track?.readyState === 'live').map((track) => track?.enabled)
    })
  await ann.join()
  // Two entries, one connection each to Bo and Cy, and both silent. Polled, as the connections
  // come about only after joining.
  await expect.poll(sends).toEqual([false, false])
  await ann.page.keyboard.down('v')
  await expect.poll(sends).toEqual([true, true])
})

test('A screen shows to whoever comes later, and a call that ended unseen is gone', async () => {
  const world = await openWorld()
  const annId = await world.member('ann')
  const [ann, bo] = [await visit(world, annId), await visit(world, await world.member('bo'))]
  const cy = await visit(world, await world.member('cy'), { no_microphone: '1' })
  // Both are seated, one after the other, before the screen is shared, so that Ann is the one who
  // comes later.
  for (const { join, tray } of [bo, cy]) {
    await join()
    await tray.waitFor()
  }
  // It is all that this person sends.
  await cy.press('screen')
  await cy.page.getByRole('button', { name: 'clearer text' }).click()
  await sees(bo.page, '[data-screen]')
  await ann.join()
  await sees(ann.page, '[data-screen]')
  await ann.press('leave')

  // The others leave while her connection is lost.
  for (const connection of world.gateway.connectionsOf(annId.id)) connection.close()
  await Promise.all([bo.press('leave'), cy.press('leave')])
  await ann.notice('Reconnected')
  await expect.poll(ann.sitting, { timeout: 5_000 }).toEqual([])
})

test('After a lost connection the call goes on, and everyone sees what the others show', async () => {
  const { world, annId, boId, ann, bo } = await meet()
  // Cut from the server's side: Bo did not leave, so his page has to notice the loss and return to
  // the call by itself.
  for (const connection of world.gateway.connectionsOf(boId.id)) connection.close()
  await bo.notice('Call dropped')
  await bo.notice('Rejoining your call')
  await Promise.all([hears(ann.page, 1), hears(bo.page, 1)])

  // Both have news for the other in the same moment.
  await Promise.all([ann.press('camera'), bo.press('camera')])
  await sees(ann.page, `#tile-${boId.id}`)
  await sees(bo.page, `#tile-${annId.id}`)

  await ann.press('screen')
  await ann.page.getByRole('button', { name: 'clearer text' }).click()
  await sees(bo.page, '[data-screen]')
  // The same control that started the screen ends it, and it must vanish at the other side too.
  await ann.press('screen')
  await bo.page.locator('[data-screen]').waitFor({ state: 'detached' })
  await ann.press('camera')
  await bo.page.locator(`#tile-${annId.id} video`).waitFor({ state: 'detached' })
})

test('A call in direct messages rings until it is declined, cancelled or answered', async () => {
  const world = await openWorld()
  const [annId, boId] = [await world.member('ann'), await world.member('bo')]
  const { body } = await annId.post('/api/dms', { memberIds: [boId.id] })
  const [ann, bo] = [await visit(world, annId), await visit(world, boId, { bm_ring: 'hw2-dingdong' })]
  await ann.page.goto(`${world.address}/#c=${body.dm.id}`)
  // Used three times. The button is there to press only when Ann is not in the call, so each round
  // must end before the next.
  const call = () => ann.page.getByRole('button', { name: 'Join voice call' }).click()
  const rings = bo.card.getByText('Incoming call')

  // Waiting for the ringtone begins before the call is made, or a quick response could slip by.
  // The file is the one named in Bo's setting.
  const [ringtone] = await Promise.all([bo.page.waitForResponse('**/sounds/rings/hw2-dingdong.mp3'), call()])
  expect(ringtone.ok()).toBe(true)
  await rings.waitFor()
  await bo.card.getByRole('button', { name: 'Decline' }).click()
  await ann.notice('bo declined the call')
  // Being declined does not take Ann out of her own call, so she leaves before calling again.
  await ann.press('leave')

  await call()
  await rings.waitFor()
  await ann.card.getByRole('button', { name: 'Cancel' }).click()
  // Bo did nothing here: the ringing must stop on his page because Ann gave up.
  await rings.waitFor({ state: 'detached' })

  await call()
  await bo.card.getByRole('button', { name: 'Accept' }).click()
  await Promise.all([hears(ann.page, 1), hears(bo.page, 1)])

  // Another window of the same person takes the call over, and the first one lets go of the microphone.
  const second = await visit(world, boId)
  await second.page.goto(`${world.address}/#c=${body.dm.id}`)
  await second.page.getByRole('button', { name: 'Join voice call' }).click()
  await bo.notice('joined in another window')
  expect(await bo.openTracks()).toEqual([])
  await bo.tray.locator('[data-control="mute"]').waitFor({ state: 'detached' })
  // Ann still hears one person, not two, so the second window has taken the place of the first.
  await Promise.all([hears(ann.page, 1), hears(second.page, 1)])
})

test('Moderators silence and disconnect people, and whoever finds no seat is back where they were', async () => {
  const { world, boId, ann, bo } = await meet()
  // Needs Ann and Bo both in the call, since the menu belongs to Bo's tile. The confirming button
  // is sought within the dialog, where 'Mute' cannot match a control elsewhere.
  const moderate = async (entry: string, yes: string) => {
    await ann.page.locator(`#tile-${boId.id}`).click({ button: 'right' })
    await ann.page.getByRole('menuitem', { name: entry }).click()
    await ann.page.getByRole('dialog').getByRole('button', { name: yes }).click()
  }

  await moderate('Server-mute bo', 'Mute')
  await bo.notice('A mod server-muted you')
  // Bo tries to lift the silence himself. He is told why he cannot, and Ann still hears nobody.
  await bo.press('mute')
  await bo.notice('server-muted by a mod')
  await hears(ann.page, 0)

  await moderate('Disconnect bo', 'Disconnect')
  await bo.notice('A mod disconnected you from voice')
  await bo.tray.waitFor({ state: 'detached' })

  const lounge = world.store.guilds.flatMap(({ channels }) => channels).find(({ id }) => id === LOUNGE)
  // Ann is still sitting there, so a limit of 1 leaves no seat for Bo. Were the channel not found,
  // the change would go to a throwaway object and the wait for 'Voice channel is full' would fail.
  Object.assign(lounge ?? {}, { userLimit: 1 })
  await bo.join()
  await bo.notice('Voice channel is full')
  await bo.tray.waitFor({ state: 'detached' })
  // The refused attempt must not leave a microphone open.
  expect(await bo.openTracks()).toEqual([])

  // On a stage everyone begins in the audience; whoever looks after it has nobody to ask for the microphone.
  Object.assign(lounge ?? {}, { type: 'stage' })
  // The type was changed directly in the store, so the page loads again to learn of it.
  await ann.page.reload()
  await ann.join()
  await ann.press('hand')
  await ann.press('mute')
  // `exact` matters: without it 'Unmute' would match as well, and the check would pass while Ann
  // was still silent.
  await ann.tray.getByRole('button', { name: 'Mute', exact: true }).waitFor()
})
