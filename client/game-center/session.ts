/** One game at a time: the newest that was asked for and can be had. */
import { html } from 'lit-html'
import { announce } from '../page/announce.ts'
import { jparse, lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { ownOrigin } from '../page/worlds.ts'
import { armedFor } from './armed.ts'
import { biosUrl } from './bios.ts'
import { type EmulatorSettings, emulator } from './contract.ts'
import { startNativeGame } from './native.ts'
import { folderOf, isPackaged } from './packages.ts'
import { iceServers, PLAYER_ONE, TOUCH } from './settings.ts'
import { chosenSystem, say } from './status.ts'
import { CORE_OF, shortOf } from './systems.ts'
import { API, absolute } from './world.ts'

declare module '../page/announce.ts' {
  interface PageEvents {
    /** A game has had the time to begin. */
    gameBegan: { name: string }
  }
}

export interface Game {
  url: string
  name: string
  sys: string
  /** A file of this device. */
  local: boolean
}

const PLAYS = 'bm_retro_plays'
const CHECK = 10_000
const BEGINS = 2_500

/** Counts the boots: whichever isn't the newest any more ends at its next step. */
let BOOT_TOKEN = 0
let last: Game | undefined

/** The game that was loaded last. */
export const lastGame = () => last

const playKey = (sys: string, name: string) => `${sys}|${name.slice(0, 60)}`
const plays = () => jparse<Record<string, number>>(lsGet(PLAYS), {})
export const playsOf = (sys: string, name: string) => plays()[playKey(sys, name)] ?? 0

function countPlay({ sys, name }: Game) {
  lsSet(PLAYS, JSON.stringify({ ...plays(), [playKey(sys, name)]: playsOf(sys, name) + 1 }))
}

/** Whoever plays a game of the same name meets in the same lobby. */
export function gameIdFor(name: string) {
  let hash = 0
  const text = name || 'rom'
  for (let at = 0; at < text.length; at++) hash = (hash * 31 + text.charCodeAt(at)) % 2 ** 32 || 1
  return (hash % 900_000) + 100_000
}

const area = () => document.getElementById('game')

function stopGame() {
  try {
    emulator().game?.pause?.()
  } catch (error) {
    console.warn('[brimlake:game]', error)
  }
  delete emulator().game
  area()?.replaceChildren()
  for (const script of [...document.scripts]) if (script.src && isPackaged(script)) script.remove()
  const { settings } = emulator()
  if (settings) Object.assign(settings, { player: null, gameUrl: null, gameName: null, cheats: [] })
}

const settingsFor = ({ url, name, sys }: Game, dataPath: string, loadStateUrl: string | undefined) => {
  const settings: EmulatorSettings = {
    player: '#game',
    core: CORE_OF[sys] ?? 'mgba',
    dataPath,
    gameUrl: url,
    gameName: name,
    gameId: gameIdFor(name),
    cheats: armedFor(sys),
    netplayServer: `${ownOrigin() || API}/netplay`,
    iceServers: [],
    threads: false,
    language: 'en-US',
    autoLanguage: false,
    accent: '#5865f2',
    background: '#08090f',
    startWhenLoaded: true,
    controls: [PLAYER_ONE, {}, {}, {}],
    touch: TOUCH,
  }
  const bios = biosUrl()
  if (bios) settings.biosUrl = bios
  if (loadStateUrl) settings.loadStateUrl = loadStateUrl
  return settings
}

async function run(own: number, game: Game, folder: string, loadStateUrl: string | undefined) {
  stopGame()
  last = game
  countPlay(game)
  const settings = settingsFor(game, folder, loadStateUrl)
  emulator().settings = settings
  repaint()
  settings.iceServers = await iceServers()
  if (own !== BOOT_TOKEN) return
  const loader = document.createElement('script')
  loader.src = `${folder}loader.js`
  loader.onerror = () => say('Could not load the emulator files.')
  document.body.append(loader)
  setTimeout(() => own === BOOT_TOKEN && announce('gameBegan', { name: game.name }), BEGINS)
}

/** Only a plain no counts: hosts may refuse the question, and the package tells of a download that failed. */
const isGone = (url: string) =>
  fetch(url, { method: 'HEAD', signal: AbortSignal.timeout(CHECK) }).then(
    ({ ok }) => !ok,
    () => false,
  )

/** Plays a game, from wherever it comes. What runs goes on until the next one is sure to be there. */
export async function startGame(address: string, name: string, sys = chosenSystem(), loadStateUrl?: string) {
  const url = absolute(address)
  if (sys === 'gamecube') return startNativeGame(url, name)
  const local = url.startsWith('blob:')
  if (!local && !/^https?:\/\//i.test(url))
    return say('That game has no playable URL (local slots need their file picked again).')
  if (!local && !navigator.onLine)
    return say('You look offline — reconnect, then play. (Local files already loaded keep working.)')
  const folder = await folderOf(CORE_OF[sys] ?? 'mgba')
  if (!folder)
    return say(
      html`<b>${shortOf(sys)} games need an emulator package, and none is installed on this world.</b> Night Boat plays without one.`,
    )
  const own = ++BOOT_TOKEN
  say(`Loading ${name} on ${sys}… (previous game stopped; first load fetches the ~1MB core)`)
  if (!local) {
    say(`Checking "${name}"…`)
    const gone = await isGone(url)
    if (own !== BOOT_TOKEN) return
    if (gone) return say(`"${name}" is gone (removed by its owner or mods) — pick another ROM.`)
  }
  await run(own, { url, name, sys, local }, folder, loadStateUrl)
}
