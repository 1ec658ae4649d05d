/** Cheats that someone armed: they go along into every later game of their system. They belong to the browser. */
import { jparse, lsGet, lsSet } from '../page/storage.ts'

export interface ArmedCheat {
  sys: string
  /** The game it was listed under, for show. */
  game: string
  name: string
  code: string
}

const KEY = 'bm_enabled_cheats'
const MOST = 50

/** Oldest first. */
export const enabledCheats = () => jparse<ArmedCheat[]>(lsGet(KEY), [])
export const saveEnabledCheats = (list: readonly ArmedCheat[]) => lsSet(KEY, JSON.stringify(list.slice(0, MOST)))

const isCheat = (own: Partial<ArmedCheat> | null, sys: string, name: string, code: string) =>
  own?.sys === sys && own.name === name && own.code === code

/** Answers for any number of cheats whether they are armed now. */
export function armedNow() {
  const list = enabledCheats()
  return (sys: string, name: string, code: string) => list.some((own) => isCheat(own, sys, name, code))
}

/** Arms the cheat, or disarms it; answers which. When it is one too many, the oldest goes. */
export function toggleCheat(cheat: ArmedCheat) {
  const list = enabledCheats()
  const rest = list.filter((own) => !isCheat(own, cheat.sys, cheat.name, cheat.code))
  const arms = rest.length === list.length
  saveEnabledCheats(arms ? [...rest.slice(1 - MOST), cheat] : rest)
  return arms
}

/** What a game of that system is handed. */
export const armedFor = (sys: string) =>
  enabledCheats()
    .filter((own) => own && typeof own === 'object' && own.sys === sys && own.name && own.code)
    .slice(0, MOST)
    .map(({ game, name, code }) => [`${game} — ${name}`, code] as const)
