// Some of those who listen in the room. They say when all of them have heard a message.
import { parentPort, workerData } from 'node:worker_threads'
import { io } from 'socket.io-client'

const { address, tokens } = workerData
const heard = new Map()

function hear({ content }) {
  const count = (heard.get(content) ?? 0) + 1
  heard.set(content, count)
  if (count === tokens.length) parentPort.postMessage(content)
}

const listen = (token) =>
  new Promise((done) => {
    const socket = io(address, { transports: ['websocket'], forceNew: true })
    socket.on('connect', () => socket.emit('identify', { token }))
    socket.on('message_create', hear)
    socket.on('ready', done)
  })

await Promise.all(tokens.map(listen))
parentPort.postMessage('')
