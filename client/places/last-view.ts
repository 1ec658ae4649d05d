/** Where this device was last, in each world: it is taken up there again. */
import { S } from '../page/state.ts'
import { jparse, lsGet, lsSet } from '../page/storage.ts'

interface LastView {
  /** A guild, and its channel. */
  g: string | null
  c: string | null
  /** Or a conversation. */
  d: string | null
}

const KEY = 'bm_lastview'
const views = () => jparse<Record<string, Partial<LastView>>>(lsGet(KEY), {})

export const lastView = (): Partial<LastView> => views()[S.apiBase] ?? {}

export const keepView = (view: Partial<LastView>) =>
  lsSet(KEY, JSON.stringify({ ...views(), [S.apiBase]: { g: null, c: null, d: null, ...view } }))
