/** Where each account was last on this device, in each world: it is taken up there again. */
import { S } from '../page/state.ts'
import { jparse, lsGet, lsSet } from '../page/storage.ts'

interface LastView {
  /** A guild, and its channel. */
  g: string | null
  c: string | null
  /** Or a conversation. */
  d: string | null
}

interface WorldView extends LastView {
  /** Whose it is. */
  u: string
  /** Where the other accounts were. */
  others: Record<string, LastView>
}

const KEY = 'bm_lastview'
const views = () => jparse<Record<string, Partial<WorldView>>>(lsGet(KEY), {})
const here = () => views()[S.apiBase] ?? {}

/** Whether someone else was in this world last. */
export const wasOther = () => ![undefined, S.user?.id].includes(here().u)

export const lastView = (): Partial<LastView> => (wasOther() ? (here().others?.[S.user?.id ?? ''] ?? {}) : here())

export function keepView(view: Partial<LastView>) {
  const { u = '', g = null, c = null, d = null, others } = here()
  const own = { g: null, c: null, d: null, ...view, u: S.user?.id }
  const left = wasOther() ? { ...others, [u]: { g, c, d } } : others
  lsSet(KEY, JSON.stringify({ ...views(), [S.apiBase]: { ...own, others: left } }))
}
