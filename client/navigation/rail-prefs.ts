/** How a person arranged their guilds on the rail: order, favourites, folders. Kept on this device. */
import type { GuildView } from '../../common/records/guild.ts'
import { S } from '../page/state.ts'
import { jparse, lsDrop, lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'

export interface RailFolder {
  id: string
  name: string
  color: string
  /**
   * Ids of guilds in the order they stand in the folder. Some may belong to no guild known here;
   * they are skipped when the rail is drawn but stay stored.
   */
  ids: string[]
  open: boolean
}

export interface RailPrefs {
  /**
   * Need not name every guild: those missing from it follow after the ones it names.
   */
  order: string[]
  fav: string[]
  hidden: string[]
  folders: RailFolder[]
  /** A look of one's own for a guild. */
  custom: Record<string, { img?: string; color?: string }>
  showHidden: boolean
}

const KEY = 'bm_rail'
/**
 * Checks only that the value is an array. The items are cast, not examined.
 */
const list = <Item>(value: unknown) => (Array.isArray(value) ? (value as Item[]) : [])

/**
 * Parses the stored text anew on each call, with empty defaults for absent or misshapen parts. The
 * caller may therefore alter the result freely, but nothing lasts until it is saved.
 */
export function railPrefs(): RailPrefs {
  const stored = jparse<Record<string, unknown>>(lsGet(KEY), {})
  const custom = stored.custom
  return {
    order: list(stored.order),
    fav: list(stored.fav),
    hidden: list(stored.hidden),
    folders: list(stored.folders),
    custom: custom && typeof custom === 'object' && !Array.isArray(custom) ? { ...custom } : {},
    showHidden: stored.showHidden === true || stored.showHidden === '1',
  }
}

export const saveRailPrefs = (prefs: RailPrefs) => lsSet(KEY, JSON.stringify(prefs))

export function resetRail() {
  lsDrop(KEY)
  repaint()
}

/** Changes the arrangement and shows it. */
export function changeRail(change: (prefs: RailPrefs) => void) {
  const prefs = railPrefs()
  change(prefs)
  // A folder that lost its last guild goes away here, so callers may take ids out without tidying
  // up.
  prefs.folders = prefs.folders.filter(({ ids }) => ids.length)
  saveRailPrefs(prefs)
  repaint()
}

/** Adds the id, or takes it out. */
export const toggled = (ids: readonly string[], id: string) =>
  ids.includes(id) ? ids.filter((own) => own !== id) : [...ids, id]

/** Guilds that the person left go from the arrangement; those of other worlds stay in it. */
export function forgetGuilds(left: readonly string[]) {
  const stays = (id: string) => !left.includes(id)
  // Going through changeRail also drops the folders that this empties.
  changeRail((prefs) => {
    prefs.order = prefs.order.filter(stays)
    prefs.fav = prefs.fav.filter(stays)
    prefs.hidden = prefs.hidden.filter(stays)
    for (const folder of prefs.folders) folder.ids = folder.ids.filter(stays)
  })
}

const HEADQUARTERS = 'g_voduro'
export const headquarters = () =>
  S.guilds.find(({ id }) => id === HEADQUARTERS) ?? S.guilds.find(({ name }) => name === 'Brimlake HQ')

export interface Rail {
  favourites: GuildView[]
  pinned: GuildView | undefined
  folders: (RailFolder & { guilds: GuildView[]; shown: GuildView[] })[]
  others: GuildView[]
  /** Shown only on request. */
  hidden: GuildView[]
}

/** The guilds as they stand on the rail. */
export function railGuilds(prefs = railPrefs()): Rail {
  const known = new Map(S.guilds.map((guild) => [guild.id, guild]))
  // Turns ids into guilds in the order given and leaves out ids without a known guild: with only a
  // and c known, [a, b, c] gives a and c.
  const pick = (ids: readonly string[]) => ids.flatMap((id) => known.get(id) ?? [])
  const isHidden = ({ id }: GuildView) => prefs.hidden.includes(id)
  const isFavourite = ({ id }: GuildView) => prefs.fav.includes(id)
  const grouped = new Set(prefs.folders.flatMap(({ ids }) => ids))
  // Neither hidden nor in a folder. A favourite inside a folder thus stays there and is missing
  // from the favourites row.
  const isFree = (guild: GuildView) => !isHidden(guild) && !grouped.has(guild.id)
  const home = headquarters()
  const pinned = home && isFree(home) && !isFavourite(home) ? home : undefined
  // The set keeps the first place of each id. With the order [c, a] and guilds a, b, c known, the
  // result is c, a, b, so a newly joined guild lands at the end.
  const ordered = pick([...new Set([...prefs.order, ...known.keys()])])
  return {
    favourites: pick(prefs.fav).filter(isFree),
    pinned,
    folders: prefs.folders
      .map((folder) => {
        // Holds the hidden ones too, so a folder whose guilds are all hidden still stands on the
        // rail, with nothing in its shown list.
        const guilds = pick(folder.ids)
        const shown = guilds.filter((guild) => !isHidden(guild))
        return { ...folder, guilds, shown: [...shown.filter(isFavourite), ...shown.filter((own) => !isFavourite(own))] }
      })
      .filter(({ guilds }) => guilds.length),
    others: ordered.filter((guild) => isFree(guild) && !isFavourite(guild) && guild !== pinned),
    hidden: prefs.showHidden ? ordered.filter(isHidden) : [],
  }
}
