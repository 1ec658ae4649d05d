/** Consoles: what plays them, and which files are theirs. */
import { ROM_SYS } from '../../common/retro.ts'

interface System {
  id: string
  label: string
  /** On cards and in lists. */
  short: string
  /** What the emulator package calls it; none for what plays outside the page. */
  core?: string
}

const system = (core: string, short: string, label: string, id = core): System => ({ id, label, short, core })

export const SYSTEMS: readonly System[] = [
  system('mgba', 'GBA', 'Game Boy Advance (mGBA)', 'mgba-gba'),
  system('mgba', 'GB', 'Game Boy (mGBA)', 'mgba-gb'),
  system('mgba', 'GBC', 'Game Boy Color (mGBA)', 'mgba-gbc'),
  system('fceumm', 'NES', 'NES (FCEUmm)'),
  system('snes9x', 'SNES', 'SNES (Snes9x)'),
  system('genesis_plus_gx', 'Genesis', 'Genesis / Game Gear (Plus GX)'),
  system('melonds', 'NDS', 'Nintendo DS (melonDS)'),
  system('mupen64plus_next', 'N64', 'Nintendo 64 (Mupen64)'),
  system('pcsx_rearmed', 'PSX', 'PlayStation (PCSX)'),
  system('fbneo', 'Arcade', 'Arcade (FBNeo)'),
  system('stella2014', 'Atari 2600', 'Atari 2600 (Stella)'),
  system('smsplus', 'SMS', 'Master System (SMS Plus)'),
  { id: 'gamecube', label: 'GameCube (native, desktop)', short: 'GameCube' },
  // Played by the small package that every world has.
  system('chip8', 'Tiny', 'Tiny games (CHIP-8)'),
]

/** The consoles that a member's uploads may be for. */
export const SHARED = SYSTEMS.filter(({ id }) => id !== 'gamecube' && id !== 'chip8')

const byId = new Map(SYSTEMS.map((system) => [system.id, system]))

export const shortOf = (id: string) => byId.get(id)?.short ?? id
export const CORE_OF: Readonly<Record<string, string>> = Object.fromEntries(
  SYSTEMS.flatMap(({ id, core }) => (core ? [[id, core]] : [])),
)

const endingOf = (name: string) => /\.([^.]*)$/.exec(name)?.[1]?.toLowerCase() ?? ''

/** The console that a file's ending speaks for. An archive may hold anything. */
export function guessSystem(name: string) {
  const ending = endingOf(name)
  const sys = ending === 'ch8' ? 'chip8' : ROM_SYS.get(ending)
  return sys === 'gamecube' ? undefined : sys
}

/** Endings that speak for no console, or for another one. */
const MORE: Readonly<Record<string, readonly string[]>> = { fbneo: ['zip'], gamecube: ['iso'], chip8: ['ch8'] }

/** What a console's files end in, its own first. */
export function endingsOf(sys: string) {
  const own = [...(MORE[sys] ?? []), ...[...ROM_SYS].filter(([, id]) => id === sys).map(([ending]) => ending)]
  return own.length ? own : ['gb']
}

export const dotted = (endings: readonly string[]) => endings.map((ending) => `.${ending}`).join(',')

/** What may be picked as a game anywhere. */
export const ROM_FILES = dotted([...ROM_SYS.keys(), 'zip', 'ch8'])
