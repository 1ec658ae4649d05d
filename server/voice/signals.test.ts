/*
 * Puts the owner and one page of a member in a call, keeps the member's second page out, and
 * checks which signals reach the owner. Nothing comes through from a page that hasn't joined, even
 * while the same person's other page has. From within the call, oversized and too deeply nested
 * signals vanish, and the rest arrive cut to their known fields.
 */
import { existsSync } from 'node:fs'
import { expect, test } from 'vitest'
import { faultLog } from '../core/faults.ts'
import { openTestCalls } from './test-calls.ts'

test('pages in a call hear each other’s signals, whole but not endless, and those of nobody else', async () => {
  const { world, channel, pageOf, owner, member } = await openTestCalls()
  const channelId = await channel()
  const [owners, members, elsewhere] = [await pageOf(owner), await pageOf(member), await pageOf(member)]
  await owners.join(channelId)
  // They may see the channel, but are not in its call.
  members.tell('signal', { channelId, kind: 'hello' })
  await members.settled()
  await members.join(channelId)
  elsewhere.tell('signal', { channelId, kind: 'hello' })
  await elsewhere.settled()

  // A page's own library would not send this.
  const deep = '['.repeat(40_000) + ']'.repeat(40_000)
  const stroke = { seg: [0.1, 0.2], color: '#fff', size: 3 }
  members.tell('signal', { channelId, kind: 'wb', ...stroke, from: owner.id, html: 'x' })
  // The sdp alone fills the 100,000 characters allowed, so the names around it push the signal
  // over.
  members.tell('signal', { channelId, kind: 'constructor', sdp: 'x'.repeat(100_000) })
  members.socket.io.engine.write(`2["signal",{"channelId":"${channelId}","kind":"ice","candidate":${deep}}]`)
  members.tell('signal', { channelId, kind: 'k'.repeat(99), target: 't'.repeat(99), sdp: { type: 'offer' }, ...stroke })
  // One connection's signals arrive in order, so once this last one is heard, those still missing
  // were dropped.
  await owners.hear('signal', ({ kind }) => kind.startsWith('k'))
  expect(owners.all('signal')).toEqual([
    { channelId, kind: 'wb', target: '', ...stroke, from: member.id },
    { channelId, kind: 'k'.repeat(16), target: 't'.repeat(64), sdp: { type: 'offer' }, from: member.id },
  ])
  expect([...members.all('signal'), ...elsewhere.all('signal')]).toEqual([])
  expect(existsSync(faultLog(world.settings.appRoot))).toBe(false)
})
