/** What this device keeps for someone: each account has its own, in each world. */
import { S } from './state.ts'
import { jparse, lsDrop, lsGet, lsSet } from './storage.ts'
import { repaint } from './views.ts'

export function keptFor<Value>(key: string, none: Value) {
  const own = () => [key, S.apiBase, S.user?.id].filter(Boolean).join(':')
  return {
    read() {
      // Kept from before accounts were told apart: it goes to whoever looks first.
      const shared = lsGet(key)
      if (shared && S.user && lsSet(own(), lsGet(own()) ?? shared)) lsDrop(key)
      return jparse(lsGet(own()), none)
    },
    /** Answers whether the browser took it. */
    write(value: Value) {
      const taken = lsSet(own(), JSON.stringify(value))
      repaint()
      return taken
    },
  }
}
