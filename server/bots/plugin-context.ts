/**
 * Where a plug-in runs: a context that shares no object with the world. What the plug-in wants of the world it writes
 * down as text, and the world reads that after each of its turns, so nothing in there leads out.
 */
import { createContext, Script } from 'node:vm'

/** What a plug-in may keep the world waiting, in milliseconds. */
const PATIENCE = 2_000

/** What it wants of the world, as it wrote it down. */
export type Wish =
  | readonly ['log', words: string]
  | readonly ['say', place: string, text: string]
  | readonly ['set', key: string, value?: unknown]
  | readonly ['wait', id: number, ms: number]
  | readonly ['failed', event: string, error: string]

/** Runs in the context, before the plug-in does. */
const HOST = new Script(
  `(version, kept) => {
    const { parse, stringify } = JSON
    const handlers = { ready: [], message: [] }
    const store = new Map(parse(kept))
    const waiting = new Map()
    let count = 0
    let wishes = ''
    const wish = (...words) => void (wishes += stringify(words) + '\\n')
    const log = (...values) => wish('log', values.map(String).join(' '))
    const world = { say: (place, text) => wish('say', String(place), String(text ?? '')) }
    const guarded = (event, work) => {
      const failed = (error) => wish('failed', event, String(error?.message ?? error))
      try {
        const answer = work()
        if (answer instanceof Promise) answer.catch(failed)
      } catch (error) {
        failed(error)
      }
    }
    for (const name of ['console', 'WebAssembly', 'SharedArrayBuffer', 'Atomics']) delete globalThis[name]
    Object.assign(globalThis, {
      Brimlake: {
        version,
        log,
        on(event, handler) {
          if (Object.hasOwn(handlers, event) && typeof handler === 'function') handlers[event].push(handler)
        },
        store: {
          get: (key, fallback) => store.get(String(key)) ?? fallback,
          set(key, value) {
            store.set(String(key), value)
            wish('set', String(key), value)
          },
        },
      },
      console: { log },
      setTimeout(work, ms, ...values) {
        waiting.set(++count, () => work(...values))
        wish('wait', count, Number(ms) || 0)
        return count
      },
      clearTimeout: (id) => void waiting.delete(id),
    })
    return {
      event: (name, data) => () => {
        for (const handler of handlers[name]) guarded(name, () => handler(parse(data), world))
      },
      timer: (id) => () => {
        const work = waiting.get(id)
        waiting.delete(id)
        if (work) guarded('timer', work)
      },
      wishes() {
        const all = wishes
        wishes = ''
        return all
      },
    }
  }`,
)

/** Takes the turn that was laid out for it, and leaves no name behind. */
const TURN = new Script('{ const go = turn; delete globalThis.turn; go() }')

/** Loading a module is the one thing that the language itself reaches out for. */
const LOADS = /\bimport\s*[(./<-]/

export const errorText = (error: unknown) => {
  const message = typeof error === 'object' && error && 'message' in error ? error.message : error
  return String(message).slice(0, 200)
}

export const isTimeout = (error: unknown) =>
  typeof error === 'object' && error && 'code' in error && error.code === 'ERR_SCRIPT_EXECUTION_TIMEOUT'

/** `kept` is what the plug-in stored before. */
export function openPluginContext(version: string, kept: ReadonlyMap<string, unknown>) {
  const names: Record<string, unknown> = Object.create(null)
  const context = createContext(names, {
    // Promises are part of a turn, and so of its time. Code from strings could load modules unseen.
    microtaskMode: 'afterEvaluate',
    codeGeneration: { strings: false, wasm: false },
  })
  const limits = { timeout: PATIENCE }
  const host = HOST.runInContext(context)(version, JSON.stringify([...kept]))
  const take = (turn: unknown) => {
    names.turn = turn
    TURN.runInContext(context, limits)
  }
  return {
    /** Runs the plug-in's file. Throws what it throws, or that it took too long. */
    start(source: string, filename: string) {
      if (LOADS.test(source)) throw new Error('a plug-in cannot load modules')
      new Script(source, { filename }).runInContext(context, limits)
    },
    /** Calls its handlers of an event. Throws only when they take too long. */
    event: (name: 'ready' | 'message', data: unknown) => take(host.event(name, JSON.stringify(data))),
    timer: (id: number) => take(host.timer(id)),
    /** What it wants since it was last asked. */
    wishes: (): Wish[] =>
      String(host.wishes())
        .split('\n')
        .filter(Boolean)
        .map((line) => JSON.parse(line)),
  }
}

export type PluginContext = ReturnType<typeof openPluginContext>
