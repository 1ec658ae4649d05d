/*
 * Runs the gateway with real socket.io clients on a world that has just the listeners each test
 * adds. Nobody signs in, so these listeners need `open: true`, or their events would be dropped.
 * They are added before the clients connect, because a connection gets the listeners known at that
 * moment.
 */
import { existsSync } from 'node:fs'
import { setImmediate as turn } from 'node:timers/promises'
import { io, type ManagerOptions } from 'socket.io-client'
import { expect, onTestFinished, test } from 'vitest'
import { testSettings } from '../test-world.ts'
import { faultLog } from './faults.ts'
import { makeWorld } from './world.ts'

async function openBare() {
  const world = makeWorld(testSettings())
  const address = `http://127.0.0.1:${await world.listen()}`
  onTestFinished(() => world.close())

  async function connect(options: Partial<ManagerOptions> = { transports: ['websocket'] }) {
    // A connection of its own for each client, and none that quietly comes back after a loss.
    const socket = io(address, { ...options, forceNew: true, reconnection: false })
    onTestFinished(() => void socket.close())
    await new Promise<void>((done) => socket.once('connect', done))
    return socket
  }
  return { world, connect }
}

test('a busy room reaches everyone whole and in order, however they are connected', async () => {
  const { world, connect } = await openBare()
  let inside = 0
  world.hear('subscribe', { open: true }, (from) => {
    from.join('channel:c_1')
    inside++
  })
  // Begins with polling and changes to a WebSocket on the way, so its events go through socket.io
  // while the plain WebSocket gets ready-made frames.
  const changing = await connect({ transports: ['polling', 'websocket'] })
  const pages = [await connect(), await connect({ transports: ['polling'] }), changing]
  const heard = pages.map((page) => {
    const ids: string[] = []
    page.on('message_delete', ({ id }) => ids.push(id))
    page.emit('subscribe')
    return ids
  })
  const sent = Array.from({ length: 400 }, (_, i) => `m_${i}`)
  // Whoever isn't in the room yet would miss the first events.
  await expect.poll(() => inside).toBe(3)
  for (const id of sent) {
    world.emit('channel:c_1', 'message_delete', { id, channelId: 'c_1' })
    // After `m_0` come `m_1` to `m_7` within one turn, and so on: events close together are held
    // back and leave in one write, which must not change their order.
    if (Number(id.slice(2)) % 7 === 0) await turn()
  }
  await expect.poll(() => heard.map(({ length }) => length), { timeout: 4_000 }).toEqual([400, 400, 400])
  expect(heard).toEqual([sent, sent, sent])
  expect(changing.io.engine.transport.name).toBe('websocket')
})

test('a text of any length arrives as it was sent', async () => {
  const { world, connect } = await openBare()
  // Around the lengths from which a WebSocket counts in more bytes.
  const around = (length: number) => Array.from({ length: 70 }, (_, i) => 'x'.repeat(length - i))
  // The event around an id adds 48 bytes, so these texts have 105 to 174 and 65,515 to 65,584
  // bytes, on both sides of 126 and 65,536. The last id is 60,000 long as a string but 120,000 in
  // bytes, so a length counted in characters would give a wrong head.
  const sent = [...around(126), ...around(65_536), 'ü💎'.repeat(20_000)]
  world.hear('subscribe', { open: true }, (from) => {
    for (const id of sent) from.emit('message_delete', { id, channelId: 'c_1' })
  })
  const page = await connect()
  const heard: string[] = []
  page.on('message_delete', ({ id }) => heard.push(id))
  page.emit('subscribe')
  await expect.poll(() => heard.length).toBe(sent.length)
  expect(heard).toEqual(sent)
})

test('a listener that fails costs nobody their connection, and is on record', async () => {
  const { world, connect } = await openBare()
  world.hear('typing', { open: true }, () => {
    throw new Error('No')
  })
  world.hear('subscribe', { open: true }, (from) => from.emit('message_delete', { id: 'm_1', channelId: 'c_1' }))
  const page = await connect()
  const answered = new Promise((done) => page.once('message_delete', done))
  page.emit('typing', {})
  // Sent on the same connection after the failure, so an answer shows that it survived.
  page.emit('subscribe')
  expect(await answered).toMatchObject({ id: 'm_1' })
  expect(existsSync(faultLog(world.settings.appRoot))).toBe(true)
})
