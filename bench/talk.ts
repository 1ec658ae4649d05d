/** How much talk one room takes, beside a bare server that only passes messages on. */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { Worker } from 'node:worker_threads'
import fastify from 'fastify'
import { Server } from 'socket.io'
import { openWorld } from '../server/brimlake.ts'
import { makeWorld } from '../server/core/world.ts'
import { blankMessage } from '../server/messages/create.ts'
import { sign } from '../server/people/sessions.ts'
import { crowd, type Figure, settingsIn, writeData } from './crowd.ts'

const LISTENERS = 120
const SENDERS = 32
const SECONDS = 5

/**
 * The rate is in messages a second, the others in milliseconds. They come from the 100 evenly
 * paced messages at the end, where the slowest is the second longest time, so that one stray delay
 * does not decide it.
 */
interface Measured {
  rate: number
  median: number
  slowest: number
}

/**
 * One run of the clients in a thread of its own. Its first message is the result, and the thread
 * is ended after it.
 */
const clients = (data: object) =>
  new Promise<Measured>((done, failed) => {
    // The path climbs three folders from where this module runs and then enters bench, so it
    // depends on how deep that place is.
    const worker = new Worker(new URL('../../../bench/talk-clients.js', import.meta.url), {
      workerData: { listeners: LISTENERS, senders: SENDERS, seconds: SECONDS, ...data },
    })
    worker.once('error', failed)
    worker.once('message', (measured) => {
      done(measured)
      worker.terminate()
    })
  })

/** What a message carries beside its text. */
const CARRIED = {
  ...blankMessage('u_mxz52i810o81jph', 'c_mxz52iex8ajspua', ''),
  ...{ quar: false, tts: false, fx: null, sensitive: false },
}

/** A server that checks and keeps nothing, and passes on messages of the same size. */
async function bare(): Promise<Measured> {
  const app = fastify()
  const sockets = new Server(app.server)
  sockets.on('connection', (socket) =>
    socket.on('identify', () => {
      // Joins before it says ready, since the clients begin to write once their listeners are
      // ready; one who joined later could miss a message, and its writer would wait on.
      socket.join('room')
      socket.emit('ready', {})
    }),
  )
  app.post<{ Body: { content: string } }>('/api/channels/:id/messages', ({ body }) => {
    // The body comes last, so its content replaces the empty one.
    const message = { ...CARRIED, ...body }
    sockets.to('room').emit('message_create', message)
    return { message }
  })
  const address = await app.listen({ port: 0, host: '127.0.0.1' })
  // The tokens are not looked at here, but their number counts: of the 152, the clients take the
  // first 120 as listeners and the last 32 as writers.
  const measured = await clients({ address, channel: 'room', tokens: Array(LISTENERS + SENDERS).fill('none') })
  await sockets.close()
  return measured
}

async function lived(accounts: number): Promise<Measured> {
  const folder = mkdtempSync(`${tmpdir()}/brimlake-bench-talk-`)
  // The data must be on disk before the world opens in this folder. The accounts have to number at
  // least 152, as u_0 to u_151 are signed in below.
  writeData(folder, crowd(makeWorld(settingsIn(folder)), accounts, 0))
  const world = await openWorld(settingsIn(folder))
  const address = `http://127.0.0.1:${await world.listen()}`
  const members = Array.from({ length: LISTENERS + SENDERS }, (_, i) => sign(world, `u_${i}`, { ip: '', agent: '' }))
  const post = async (token: string, path: string, body = {}) => {
    const headers = { 'content-type': 'application/json', authorization: `Bearer ${token}` }
    const answer = await fetch(address + path, { method: 'POST', headers, body: JSON.stringify(body) })
    return answer.json()
  }
  try {
    const [host = '', ...others] = members
    const { guild } = await post(host, '/api/guilds', { name: 'Room' })
    // One after the other, each waiting for the answer to the last.
    for (const token of others) await post(token, `/api/guilds/join/${guild.invite}`)
    // So many at once look like a raid.
    const room = world.store.guilds.find(({ id }) => id === guild.id)
    if (room) Object.assign(room, { raidLock: false, raidLevel: 0 })
    // The await keeps the finally block from closing the world while the clients still measure.
    return await clients({ address, channel: guild.channels[0].id, tokens: members })
  } finally {
    await world.close()
    rmSync(folder, { recursive: true, force: true })
  }
}

const shown = ({ rate, median, slowest }: Measured) =>
  `${rate.toFixed(0)}/s, ${median.toFixed(1)} ms (slowest ${slowest.toFixed(1)} ms)`

export default async function measure(): Promise<Figure[]> {
  const first = await bare()
  const large = await lived(5_000)
  const small = await lived(LISTENERS + SENDERS)
  // A process gets quicker with time, and its neighbours come and go: the mean of a run before and one after counts.
  const last = await bare()
  // With 900/s before and 1,100/s after, the relay counts as 1,000/s, and a world at 500/s is
  // shown as 0.50 times. For the slowest, the worse run counts, not the mean.
  const relay = {
    rate: (first.rate + last.rate) / 2,
    median: (first.median + last.median) / 2,
    slowest: Math.max(first.slowest, last.slowest),
  }
  const how = `${SENDERS} writers, ${LISTENERS} listeners: messages that all have heard for ${SECONDS} s; then, at 20 a second, from sending to the last delivery`
  return [
    { what: 'a bare server that relays', value: shown(relay), how },
    {
      what: 'a world of 5,000 accounts',
      value: `${shown(large)}, ${(large.rate / relay.rate).toFixed(2)} times the bare server`,
      how,
    },
    {
      what: `a world of ${LISTENERS + SENDERS} accounts`,
      value: `${shown(small)}, ${(small.rate / relay.rate).toFixed(2)} times`,
      how,
    },
  ]
}
