/** A world of its own for a test, with people in it who speak to it as their pages do. */
import { mkdtempSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { io } from 'socket.io-client'
import { onTestFinished } from 'vitest'
import type { ClientEvents, ServerEvents } from '../common/gateway.ts'
import type { User } from '../common/records/user.ts'
import { openWorld } from './brimlake.ts'
import { readSettings, type Settings } from './core/settings.ts'

// biome-ignore lint/suspicious/noExplicitAny: tests say what they expect of an answer, and that checks it
type Answer = { status: number; body: any }

/** Someone who calls the world, signed in or not. */
export function caller(address: string, token = '', headers: Record<string, string> = {}) {
  const call =
    (method: string) =>
    async (path: string, body?: unknown): Promise<Answer> => {
      const answer = await fetch(address + path, {
        method,
        headers: { 'content-type': 'application/json', ...(token && { authorization: `Bearer ${token}` }), ...headers },
        body: body === undefined ? undefined : JSON.stringify(body),
      })
      const text = await answer.text()
      return {
        status: answer.status,
        body: answer.headers.get('content-type')?.includes('json') ? JSON.parse(text) : text,
      }
    }
  return { get: call('GET'), post: call('POST'), put: call('PUT'), patch: call('PATCH'), delete: call('DELETE') }
}

type Caller = ReturnType<typeof caller>

export interface Member extends Caller {
  id: string
  token: string
  /** What the store holds of them now. */
  readonly record: User
}

export const PASSWORD = 'correct horse'

/** Settings of a world that leaves nothing behind. */
export function testSettings(own: Partial<Settings> = {}): Settings {
  const folder = mkdtempSync(`${tmpdir()}/brimlake-world-`)
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }))
  const defaults = readSettings([], { JWT_SECRET: 'the secret of a world in a test' }, folder)
  // Services outside are not bothered: whoever needs one sets up a stand-in.
  const nowhere = { textService: 'none:', answerService: 'none:', imageService: 'none:', homebrewService: 'none:' }
  return { ...defaults, ...nowhere, port: 0, host: '127.0.0.1', ...own }
}

export async function openTestWorld(own: Partial<Settings> = {}) {
  const world = await openWorld(testSettings(own))
  const address = `http://127.0.0.1:${await world.listen()}`
  onTestFinished(() => world.close())

  /** Signs up a new person, who has their own address. */
  async function member(username: string): Promise<Member> {
    const { status, body } = await caller(address).post('/api/auth/register', {
      username,
      password: PASSWORD,
      email: `${username.replace(/\W/g, '')}@example.org`,
    })
    if (status !== 200) throw new Error(`${username} could not register: ${body.error}`)
    return {
      ...caller(address, body.token),
      id: body.user.id,
      token: body.token,
      get record() {
        const record = world.store.users.find(({ id }) => id === body.user.id)
        if (!record) throw new Error(`${username} is gone`)
        return record
      },
    }
  }

  /** Connects to the gateway, signed in as that member unless the token says otherwise. */
  async function listen({ token }: { token: string }, identity: Partial<ClientEvents['identify']> = {}) {
    const socket = io(address, { transports: ['websocket'], forceNew: true, reconnection: false })
    onTestFinished(() => void socket.close())
    const heard: { event: string; data: unknown }[] = []
    let waiting: (() => void)[] = []
    socket.onAny((event, data) => {
      heard.push({ event, data })
      for (const look of waiting) look()
    })
    await new Promise<void>((done) => socket.once('connect', done))

    const connection = {
      socket,
      /** Everything heard so far of one event. */
      all: <Name extends keyof ServerEvents>(event: Name) =>
        heard.filter((one) => one.event === event).map(({ data }) => data as ServerEvents[Name]),
      /** The first event of that name that fits, heard already or still to come. */
      async hear<Name extends keyof ServerEvents>(
        event: Name,
        fits: (data: ServerEvents[Name]) => boolean = () => true,
      ) {
        for (;;) {
          const found = connection.all(event).find(fits)
          if (found !== undefined) return found
          await new Promise<void>((done) => waiting.push(done))
          waiting = []
        }
      },
      tell<Name extends keyof ClientEvents>(event: Name, data: ClientEvents[Name]) {
        const name: string = event
        socket.emit(name, data)
      },
      /** Resolves when the world has dealt with everything told so far. */
      async settled() {
        await caller(address).get('/api/health')
      },
    }
    connection.tell('identify', { token, ...identity })
    return connection
  }

  return Object.assign(world, { address, anyone: caller(address), member, listen })
}
