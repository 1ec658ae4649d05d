// People in one room: 120 who listen, 32 who write. They run in threads of their own, beside whichever server is
// measured, so that it waits for none of them.
import { parentPort, Worker, workerData } from 'node:worker_threads'

const { address, tokens, channel, listeners, senders, seconds } = workerData
const THREADS = 4
const heard = new Map()
const waiting = new Map()

function hear(content) {
  const count = (heard.get(content) ?? 0) + 1
  heard.set(content, count)
  if (count === THREADS) waiting.get(content)?.()
}

/** One thread with its share of those who listen, once all of them do. */
const listen = (_, i) =>
  new Promise((done, failed) => {
    const share = tokens.slice(0, listeners).filter((_, own) => own % THREADS === i)
    const worker = new Worker(new URL('./talk-listeners.js', import.meta.url), {
      workerData: { address, tokens: share },
    })
    worker.once('error', failed)
    worker.once('message', () => {
      worker.on('message', hear)
      done()
    })
  })

let count = 0
/** Posts a message, and waits until everyone has heard it. */
async function post(token) {
  const content = `Message number ${++count}`
  const all = new Promise((done) => waiting.set(content, done))
  const began = performance.now()
  const answer = await fetch(`${address}/api/channels/${channel}/messages`, {
    method: 'POST',
    headers: { 'content-type': 'application/json', authorization: `Bearer ${token}` },
    body: JSON.stringify({ content }),
  })
  if (!answer.ok) throw new Error(`refused: ${answer.status} ${await answer.text()}`)
  await all
  waiting.delete(content)
  return performance.now() - began
}

await Promise.all(Array.from({ length: THREADS }, listen))
const writers = tokens.slice(-senders)
for (const token of writers) await post(token)

const until = performance.now() + seconds * 1_000
let delivered = 0
const write = async (token) => {
  while (performance.now() < until) {
    await post(token)
    delivered++
  }
}
await Promise.all(writers.map(write))

const times = []
for (let i = 0; i < 100; i++) {
  const next = new Promise((done) => setTimeout(done, 50))
  post(writers[i % senders]).then((time) => times.push(time))
  await next
}
await new Promise((done) => setTimeout(done, 300))
times.sort((a, b) => a - b)
parentPort.postMessage({ rate: delivered / seconds, median: times[50], slowest: times.at(-2) })
