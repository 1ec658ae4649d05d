/** What perks look like. The tables are fetched when someone first wears something from them. */
import type { Perk } from '../../common/perks/perk.ts'
import type { Styled } from '../../common/perks/styles.ts'
import { api } from '../page/api.ts'
import { isStill } from '../page/settings.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { remember } from './users.ts'

let tables: typeof import('../../common/perks/styles.ts') | undefined
/** Perks that people of this world made. */
let made: ReadonlyMap<string, Perk> = new Map()
const asked = { tables: false, made: false }

/** Asks once, and again only when that failed. Then whoever wears something is drawn anew. */
async function ask(what: keyof typeof asked, load: () => Promise<void>) {
  if (asked[what]) return
  asked[what] = true
  try {
    await load()
    remember(Object.values(S.users))
    repaint()
  } catch {
    asked[what] = false
  }
}

const askTables = () =>
  ask('tables', async () => {
    tables = await import('../../common/perks/styles.ts')
  })

const askMade = () =>
  ask('made', async () => knowMade((await api<{ perks: readonly Perk[] }>('GET', '/api/perks')).perks))

/** Takes over what the shop's list says of perks made here. */
export function knowMade(perks: readonly Perk[]) {
  made = new Map(perks.filter(({ autoMade, community }) => autoMade || community).map((perk) => [perk.id, perk]))
}

export function perkOf(id: string | undefined) {
  if (!id) return undefined
  if (!tables) return void askTables()
  const perk = tables.builtIn(id) ?? made.get(id)
  if (!perk && /^c(pk|uh)_/.test(id)) askMade()
  return perk
}

export function styleOf(kind: Styled, key: string) {
  if (!tables) return void askTables()
  return tables.styleOf(kind, key)
}

/** The colours of a style, for its rules. */
export const colorsOf = (colors: readonly string[]) => colors.map((color, i) => `--c${i + 1}: ${color}`).join('; ')

/** A perk's own background. Painted scenes hold still for those who want no motion. */
export const background = (css: string) => `background: ${isStill() ? css.replace(/%3Canimate.*?\/%3E/g, '') : css}`
