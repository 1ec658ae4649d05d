/** Texts by name that someone has on all their devices: this one keeps them, and the world hands them on. */
import { api } from './api.ts'
import { keptFor } from './kept.ts'
import { toast } from './notices.ts'
import { S } from './state.ts'

type Texts = Readonly<Record<string, string>>

const PAUSE = 1_500
/** So many failures in a row are told, once. */
const TOLD = 3

/** `field` is what the world calls them; `failing` is said when it doesn't get them for a while. */
export function syncedMap(key: string, where: string, field: string, failing = '') {
  const { read, write } = keptFor<Texts>(key, {})
  /** Whose own were joined with the world's. */
  let joined = ''
  let timer = 0
  let fails = 0

  /** Adds what came from other devices; on this one its own texts win. */
  async function pull() {
    const { token } = S
    const answer = await api<Record<string, Texts>>('GET', where)
    if (token !== S.token) return
    joined = token
    const theirs = answer[field] ?? {}
    if (Object.keys(theirs).length) write({ ...theirs, ...read() })
  }

  async function push(token: string) {
    if (token !== S.token) return
    try {
      // What goes up takes the place of everything there: it must hold what other devices added.
      if (joined !== token) await pull()
      await api('PUT', where, { [field]: read() })
      fails = 0
    } catch {
      fails++
      if (failing && fails === TOLD) toast(failing)
    }
  }

  return {
    read,
    pull: () => pull().catch(() => {}),
    write(texts: Texts) {
      write(texts)
      clearTimeout(timer)
      timer = window.setTimeout(push, PAUSE, S.token)
    },
  }
}
