/** The Game Center's consoles: what plays a file, and the games that a new world offers. */
import type { StarterSlot } from './records/store.ts'

/** What plays the games, in the order of the Game Center. */
export const SYSIDS = [
  ...(['mgba-gb', 'mgba-gbc', 'mgba-gba', 'fceumm', 'snes9x', 'genesis_plus_gx', 'melonds'] as const),
  ...(['mupen64plus_next', 'pcsx_rearmed', 'fbneo', 'stella2014', 'smsplus', 'gamecube'] as const),
]
export type SysId = (typeof SYSIDS)[number]

export const isSysId = (word: string): word is SysId => SYSIDS.some((own) => own === word)

const FILES: readonly (readonly [SysId, string])[] = [
  ['mgba-gb', 'gb'],
  ['mgba-gbc', 'gbc'],
  ['mgba-gba', 'gba'],
  ['fceumm', 'nes'],
  ['snes9x', 'sfc smc'],
  ['genesis_plus_gx', 'md gen gg bin'],
  ['smsplus', 'sms'],
  ['stella2014', 'a26'],
  ['melonds', 'nds'],
  ['mupen64plus_next', 'n64 z64'],
  ['pcsx_rearmed', 'cue iso chd pbp'],
  ['gamecube', 'gcm dol elf'],
]

/** What a file is played on, by its ending in lower case. */
export const ROM_SYS: ReadonlyMap<string, SysId> = new Map(
  FILES.flatMap(([sys, endings]) => endings.split(' ').map((ending) => [ending, sys] as const)),
)

/** Games on the starter shelf. */
export const MOST_STARTERS = 24

/** The shelf of a world whose staff never touched it. Its files belong into the public folder. */
export const RETRO_DEFAULTS: readonly StarterSlot[] = [
  { n: 'GB · 2048 (homebrew, Zlib)', s: 'mgba-gb', u: '/roms/2048.gb' },
  { n: 'GB · Max Brew Extra Boom (homebrew, MIT)', s: 'mgba-gb', u: '/roms/maxbrew.gb' },
  { n: 'GBC · GBHack roguelike (homebrew, MIT)', s: 'mgba-gbc', u: '/roms/gbhack.gbc' },
  { n: 'GBC · qulqy puzzle (homebrew, BSD-3)', s: 'mgba-gbc', u: '/roms/qulqy.gbc' },
  { n: 'GBA · Trogdor (homebrew, MIT)', s: 'mgba-gba', u: '/roms/trogdor.gba' },
  { n: 'GBA · Bloxorz port (homebrew, open source)', s: 'mgba-gba', u: '/roms/bloxorz.gba' },
  { n: 'NES · Concentration Room (homebrew, GPL-3.0)', s: 'fceumm', u: '/roms/concentrate.nes' },
  { n: 'NES · Zap Ruder (homebrew, Zlib)', s: 'fceumm', u: '/roms/zapruder.nes' },
]
