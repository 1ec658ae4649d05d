// The cheat tables: named codes for games that people own, made from what is known of each game's memory.
import { mkdirSync, writeFileSync } from 'node:fs'
import { byteCode, master, patch, write } from './codes.js'
import * as names from './names.js'

/**
 * Turns pairs of name and number into pairs of name and code, in the order of the list. codeOf
 * gets the number alone, so whatever else a code needs, such as its place, must already be bound:
 * ['Level 5', 5] with a byteCode at 0xd127 becomes 'Level 5' and the code that writes 5 there.
 */
const codes = (list, codeOf) => list.map(([name, number]) => [name, codeOf(number)])
const group = (name, codes) => ({ name, codes })

/** So many groups in the order of the alphabet, none of which ends within a letter. */
function ranges(what, parts, codes) {
  // Sorts a copy, by the rules of English whatever the machine is set to, so the groups come out
  // the same wherever the tables are written.
  const sorted = codes.toSorted(([a], [b]) => a.localeCompare(b, 'en'))
  // The first character of the name at this index. The index must lie within the list, which is
  // why the loop below checks the length before it asks.
  const letter = (at) => sorted[at][0][0]
  // Each end is the index after the last code of its part. Ten codes in three parts give 3, 7 and
  // 10; the last is the whole length, so no code is left over.
  const ends = Array.from({ length: parts }, (_, part) => {
    let end = Math.round((sorted.length * (part + 1)) / parts)
    // Pushes the end on while the next name begins as the last one did. If entries 2, 3 and 4 all
    // begin with M, an end of 3 becomes 5. Ask for few enough parts that each keeps a code, since
    // the label below reads the first and last letter of its part.
    while (end < sorted.length && letter(end) === letter(end - 1)) end++
    return end
  })
  return ends.map((end, part) => {
    // A part begins where the one before it ended, so nothing is lost or doubled. The first has
    // none before it and begins at 0.
    const start = ends[part - 1] ?? 0
    return group(`${what} ${letter(start)}–${letter(end - 1)}`, sorted.slice(start, end))
  })
}

/**
 * Both ends count: numbers(51, 100) gives fifty pairs, from 'Level 51' to 'Level 100'.
 */
const numbers = (from, to) => Array.from({ length: to - from + 1 }, (_, at) => [`Level ${from + at}`, from + at])

/** One of the party takes a hundred bytes, and what it can do stands at their end. */
const SIZE = 100
/**
 * Distances in bytes from the start of one member. They lie two apart because each value takes two
 * bytes (999 is 0x3E7), and the last, 98, ends exactly at SIZE. The keys become the labels, in
 * this order.
 */
const STATS = { 'Max HP': 88, Attack: 90, Defense: 92, Speed: 94, 'Sp. Atk': 96, 'Sp. Def': 98 }
/**
 * Counted from one, as the player sees them. The sums for an address therefore take slot - 1.
 */
const SLOTS = [1, 2, 3, 4, 5, 6]
/**
 * Six codes for one member. For slot 2 in sapphire, Attack is at 0x03004360 + 100 + 90 =
 * 0x0300441E. The label is put before each name and is needed when one group holds several slots,
 * whose codes would otherwise all read alike.
 */
const stats = (party, slot, label = '') =>
  Object.entries(STATS).map(([name, at]) => [`${label}${name} 999`, write(party + (slot - 1) * SIZE + at, 999)])

/** A thing in the PC, so many of it. */
const thing = (place, count) => (number) => write(place, count * 0x10000 + number, 4)
/** Doors lead to wherever this says. */
const door = (place, area) => (number) => write(place, number * 256 + area)

/**
 * Money is kept as decimal digits, two to a byte, so three bytes of 0x99 read as 999999; joined by
 * spaces they are one code and go on together. The count in the bag is a plain number instead,
 * hence 99 and not 0x99, and stands in the byte after the thing it counts.
 */
const gen1 = {
  id: 'gen1-rby',
  title: 'Pokémon Red / Blue / Yellow',
  sys: 'mgba-gb',
  formats: ['GameShark'],
  groups: [
    group('Red and Blue essentials', [
      ['Money 999999', [0xd347, 0xd348, 0xd349].map((place) => byteCode(place, 0x99)).join(' ')],
      ['All badges', byteCode(0xd356, 0xff)],
      ['First thing in the bag is Rare Candy', byteCode(0xd31e, 0x28)],
      ['99 of the first thing in the bag', byteCode(0xd31f, 99)],
      ['Repel never ends', byteCode(0xd0db, 0xff)],
    ]),
  ],
  tips: [
    'These are for Red and Blue. Yellow keeps everything one place earlier and has a table of its own.',
    'Carry at least one thing before you change the first in the bag.',
    'Switch the money off once you have it.',
    'Badges open the gates of Victory Road; the leaders still want to be fought.',
    'Change a thing only while the bag is closed.',
    'Rare Candy raises levels but not what training would: vitamins come first.',
    'Save in a slot of its own before you try a code for the first time.',
    'Codes for one language do not fit another.',
  ],
}

/**
 * Both Mart groups write the same byte, so of their codes one can act at a time; the same holds
 * for the two level groups. Kind and level of a wild encounter have places of their own, 0xcfd8
 * and 0xd127, and can be on together. The ranges are spread because that function returns a list
 * of groups.
 */
const redblue = {
  id: 'redblue',
  title: 'Pokémon Red & Blue — Mart / Wild / Levels',
  sys: 'mgba-gb',
  formats: ['GameShark'],
  groups: [
    group(
      'Mart sells things',
      codes(names.KANTO_THINGS, (number) => byteCode(0xcf7c, number)),
    ),
    group(
      'Mart sells machines',
      codes(names.KANTO_MACHINES, (number) => byteCode(0xcf7c, number)),
    ),
    ...ranges(
      'Wild encounters',
      3,
      codes(names.KANTO_SPECIES, (number) => byteCode(0xcfd8, number)),
    ),
    group(
      'Wild levels up to 50',
      codes(numbers(1, 50), (level) => byteCode(0xd127, level)),
    ),
    group(
      'Wild levels from 51',
      codes(numbers(51, 100), (level) => byteCode(0xd127, level)),
    ),
  ],
  tips: [
    'What a Mart sells takes the place of its first ware: talk to the clerk after the code is on.',
    'One wild code at a time. Switch it off right after the catch.',
    'A wild level goes well with a wild encounter: both may be on.',
    'Things of the story sell for nothing and cannot be thrown away.',
    'Trainers use the same places: switch wild codes off before a fight with one.',
  ],
}

/**
 * Its places are each one lower than those in gen1 and redblue, while the numbers of things and
 * species are the same. That makes a mix-up costly: 0xd31e is the count here but the thing itself
 * in gen1. The pattern is anchored at both ends, so a species must match by its full name.
 */
const yellow = {
  id: 'yellow',
  title: 'Pokémon Yellow',
  sys: 'mgba-gb',
  formats: ['GameShark'],
  groups: [
    group('Essentials', [
      ['Money 999999', [0xd346, 0xd347, 0xd348].map((place) => byteCode(place, 0x99)).join(' ')],
      ['All badges', byteCode(0xd355, 0xff)],
      ['First thing in the bag is Rare Candy', byteCode(0xd31d, 0x28)],
      ['First thing in the bag is Master Ball', byteCode(0xd31d, 0x01)],
      ['99 of the first thing in the bag', byteCode(0xd31e, 99)],
    ]),
    group(
      'Wild encounters',
      codes(
        names.KANTO_SPECIES.filter(([name]) =>
          /^(Mew|Mewtwo|Articuno|Zapdos|Moltres|Jynx|Magmar|Electabuzz)$/.test(name),
        ),
        (number) => byteCode(0xcfd7, number),
      ),
    ),
  ],
  tips: [
    'Switch the encounter off right after the catch.',
    'The first three cannot be met in the wild here, but the town folk give them away.',
    'Carry at least one thing before you change the first in the bag.',
  ],
}

/**
 * Matched against the full name, so Mew does not bring in Mewtwo. A name spelt differently in the
 * list of species drops out without an error. With no g flag, test() remembers nothing from one
 * call to the next.
 */
const FAVOURITES =
  /^(Chikorita|Cyndaquil|Totodile|Pikachu|Eevee|Togepi|Mareep|Sudowoodo|Espeon|Umbreon|Steelix|Scizor|Heracross|Sneasel|Houndour|Blissey|Raikou|Entei|Suicune|Larvitar|Dratini|Lugia|Ho-Oh|Celebi|Mew)$/

/**
 * Money here is one plain number over three bytes, highest first: 0x0F423F is 999,999. This
 * differs from the digit pairs of gen1, so the bytes cannot be carried over from there. The badges
 * of each region fill one byte, and 0xff sets all eight bits.
 */
const gold = {
  id: 'gold',
  title: 'Pokémon Gold',
  sys: 'mgba-gbc',
  formats: ['GameShark'],
  groups: [
    group('Essentials', [
      ['Money 999999', `${byteCode(0xd573, 0x0f)} ${byteCode(0xd574, 0x42)} ${byteCode(0xd575, 0x3f)}`],
      ['All badges of Johto', byteCode(0xd57c, 0xff)],
      ['All badges of Kanto', byteCode(0xd57d, 0xff)],
    ]),
    group(
      'First thing in the bag',
      codes(names.JOHTO_THINGS, (number) => byteCode(0xd5b8, number)),
    ),
    group(
      'Wild encounters',
      codes(
        names.JOHTO_SPECIES.filter(([name]) => FAVOURITES.test(name)),
        (number) => byteCode(0xd0ed, number),
      ),
    ),
  ],
  tips: [
    'Carry at least one thing before you change the first in the bag, and switch the code off once it is there.',
    'One encounter at a time: switch it off right after the catch.',
  ],
}

/**
 * Money, coins and the first place in the PC follow each other four bytes apart. A place in the PC
 * holds the number of the thing in its low half and the count in its high half, so 99 of thing 13
 * is written as 0x0063000D.
 */
const SAPPHIRE = { party: 0x03004360, pc: 0x02025bcc, money: 0x02025bc4, coins: 0x02025bc8 }

/**
 * Money is written with a width of 4 because 999,999 does not fit in two bytes. All the PC groups
 * write the same first place, so a second code there replaces the thing of the first. The party
 * shares one group, which is why its labels carry the slot.
 */
const sapphire = {
  id: 'sapphire',
  title: 'Pokémon Sapphire',
  sys: 'mgba-gba',
  formats: ['Action Replay'],
  groups: [
    group('Master code, on before all others', [['Master code of Sapphire', master(0x430, 'AXPE')]]),
    group('Essentials', [
      ['Money 999999', write(SAPPHIRE.money, 999_999, 4)],
      ['9999 coins', write(SAPPHIRE.coins, 9_999)],
    ]),
    group(
      'Full strength of the party',
      SLOTS.flatMap((slot) => stats(SAPPHIRE.party, slot, `Slot ${slot} `)),
    ),
    group('Balls in the PC', codes(names.BALLS, thing(SAPPHIRE.pc, 99))),
    group('Vitamins and stones in the PC', codes([...names.VITAMINS, ...names.STONES], thing(SAPPHIRE.pc, 99))),
    group('Machines in the PC', codes(names.TMS, thing(SAPPHIRE.pc, 99))),
  ],
  tips: [
    'A thing takes the first place in the PC: take it out, switch the code off, then choose the next.',
    'Strength lasts until the next level is reached or the PC was visited.',
  ],
}

/**
 * The outbreak is a record of several fields: the kind and where it happens at its start, the
 * level 4 bytes on, the move 8 bytes on, and the value that calls it 16 bytes on.
 */
const EMERALD = { party: 0x020244ec, pc: 0x02025f14, money: 0x02025e90, door: 0x020322e4, outbreak: 0x02028590 }
/** The grass of Route 101, as an outbreak names it. */
const ROUTE_101 = 16 * 0x10000

/**
 * A door takes the area in its low byte and the number within the area above it: number 5 in area
 * 24 is 5 * 256 + 24 = 1304. The outbreak codes write separate fields, so one of each sort works
 * together, but the code that ends it clears the field that the kinds fill. A kind carries the
 * route with it: species 25 becomes 0x00100019. Levels are written one byte wide, which leaves the
 * bytes beside them alone.
 */
const emerald = {
  id: 'emerald',
  title: 'Pokémon Emerald',
  sys: 'mgba-gba',
  formats: ['GameShark'],
  groups: [
    group('Master codes, on before all others', [
      ['Master code', master(0x5ec, 'BPEE')],
      ['Steady memory, for money and wild codes', patch(0x08076bea, 0x2400)],
    ]),
    group('Essentials', [
      ['Walk through walls', patch(0x08092c06, 0x2000)],
      ['No random battles', write(0x020375d4, 0)],
      ['Wild ones shine', patch(0x0806afa6, 0x6039)],
      ['Money, with steady memory', write(EMERALD.money, 999_999, 4)],
    ]),
    ...ranges('Things in the PC', 4, codes([...names.THINGS, ...names.HMS], thing(EMERALD.pc, 99))),
    group('Things of the story in the PC', codes(names.HOENN_KEYS, thing(EMERALD.pc, 1))),
    group('Next door leads to a town or route', codes(names.HOENN_PLACES, door(EMERALD.door, 0))),
    group('Next door leads to a cave or mountain', codes(names.HOENN_CAVES, door(EMERALD.door, 24))),
    group('Wild encounters: first call an outbreak', [
      ['Outbreak in the grass of Route 101', write(EMERALD.outbreak + 16, 0x00636400, 4)],
      ['End of the outbreak', write(EMERALD.outbreak, 0, 4)],
    ]),
    ...ranges(
      'Outbreak kinds',
      6,
      codes(names.HOENN_SPECIES, (number) => write(EMERALD.outbreak, ROUTE_101 + number, 4)),
    ),
    group(
      'Outbreak levels up to 50',
      codes(numbers(1, 50), (level) => write(EMERALD.outbreak + 4, level, 1)),
    ),
    group(
      'Outbreak levels from 51',
      codes(numbers(51, 100), (level) => write(EMERALD.outbreak + 4, level, 1)),
    ),
    ...ranges(
      'Outbreak moves',
      5,
      codes(names.MOVES, (number) => write(EMERALD.outbreak + 8, number)),
    ),
    ...SLOTS.map((slot) => {
      // Where this member begins: slot 1 at the party's address itself, slot 3 two hundred bytes
      // further.
      const place = EMERALD.party + (slot - 1) * SIZE
      // With a group for each slot the labels need no prefix. HP at 86 is what is left now and
      // sits just before Max HP at 88, which stats covers; the level at 84 is a single byte.
      return group(`Party slot ${slot}`, [
        ['Always well', write(place + 80, 0, 4)],
        ['Level 100', write(place + 84, 100, 1)],
        ['HP 999', write(place + 86, 999)],
        ...stats(EMERALD.party, slot),
      ])
    }),
  ],
  tips: [
    'Both master codes go in first and stay on. All others are switched on when needed.',
    'An outbreak needs its own code, one kind, one level and one move. Then walk the grass of Route 101.',
    'Save before you walk through walls or a changed door: both can lead to where nothing leads out.',
    'A thing waits in the PC: take it out, switch the code off, then choose the next.',
  ],
}

/**
 * Used by firered and lastfirered alike, so a change to an address here moves the codes of both
 * tables.
 */
const FIRERED = { party: 0x02024284, pc: 0x02025840, door: 0x02031dbc }
/**
 * Finished codes that firered and lastfirered both list. Each table gives them a label of its own,
 * because the same system, name and code must not occur twice: the test refuses it, and the
 * browser tells armed codes apart by those three, not by game.
 */
const KANTO = {
  master: master(0x5f0, 'BPRE'),
  walls: patch(0x08058e2e, 0x2100),
  catches: patch(0x0802d62e, 0x2101),
}

/**
 * Most doors lie in area 3. Viridian Forest is number 0 of area 1, so it is added by hand and
 * comes to the value 1. The three PC groups share one place and take turns.
 */
const firered = {
  id: 'firered',
  title: 'Pokémon FireRed',
  sys: 'mgba-gba',
  formats: ['GameShark'],
  groups: [
    group('Master code, on before all others', [['Master code of FireRed', KANTO.master]]),
    group('Essentials', [
      ['Walk through walls in Kanto', KANTO.walls],
      ['Every ball catches', KANTO.catches],
    ]),
    ...SLOTS.map((slot) => group(`Party slot ${slot}`, stats(FIRERED.party, slot))),
    group('Balls in the PC', codes(names.BALLS, thing(FIRERED.pc, 99))),
    group('Vitamins in the PC', codes(names.VITAMINS, thing(FIRERED.pc, 99))),
    group('Stones in the PC', codes(names.STONES, thing(FIRERED.pc, 99))),
    group('Next door leads to', [
      ...codes(names.KANTO_PLACES, door(FIRERED.door, 3)),
      ['Viridian Forest', door(FIRERED.door, 1)(0)],
    ]),
  ],
  tips: [
    'These are for revision 1.0. In 1.1 the codes for walls and catching change the wrong place.',
    'A thing waits in the PC: take it out, switch the code off, then choose the next.',
    'Switch a door off as soon as you are through, or the way back leads there again.',
  ],
}

/**
 * Built on the addresses of FIRERED. A place in the PC is four bytes long, so pc + 4 is the second
 * one. The party codes are the same as in firered and stay distinct through the 'Slot n' prefix
 * that the other table does not use.
 */
const lastfirered = {
  id: 'lastfirered',
  title: 'Pokémon Last Fire Red (ROM hack)',
  sys: 'mgba-gba',
  formats: ['GameShark'],
  groups: [
    group('Master code, on before all others', [['Master code, as in the game it was made from', KANTO.master]]),
    group('Essentials', [
      ['Walk through walls', KANTO.walls],
      ['Every ball catches, as in the game it was made from', KANTO.catches],
      ['First of the party is level 100', write(FIRERED.party + 84, 100, 1)],
    ]),
    // The second place, so that codes of both tables go together.
    ...ranges('Things in the PC', 4, codes(names.THINGS, thing(FIRERED.pc + 4, 99))),
    group('Machines and things of the story in the PC', [
      ...codes(names.HMS, thing(FIRERED.pc + 4, 1)),
      ...codes(names.KANTO_KEYS, thing(FIRERED.pc + 4, 1)),
    ]),
    group(
      'Full strength of the party',
      SLOTS.flatMap((slot) => stats(FIRERED.party, slot, `Slot ${slot} `)),
    ),
  ],
  tips: [
    'A hack moves things about: what worked in one release may not in the next.',
    'Save in a slot of its own before each code that you try for the first time.',
    'Things keep the numbers that they had in the original.',
    'Switch codes off before a scene of the story.',
  ],
}

/**
 * Here the second half of a pair is mostly advice in words, not a code. It keeps the same shape,
 * so the browser lists, searches and counts it like any other entry. The master code differs from
 * that of sapphire just in the name of the game.
 */
const gen3Notes = {
  id: 'gen3-notes',
  title: 'FireRed / LeafGreen / Ruby / Sapphire — Notes',
  sys: 'mgba-gba',
  formats: ['GameShark', 'CodeBreaker'],
  groups: [
    group('FireRed and LeafGreen', [
      ['Nothing arrives in the PC', 'Store any two things there first, then open it with the code on'],
      ['A door leads back to itself', 'Switch the code on before you step in, not on the doormat'],
      ['Which revision it is', 'Try walking through one wall: in 1.1 nothing happens'],
    ]),
    group('Ruby and Sapphire', [
      ['Master code of Ruby', master(0x430, 'AXVE')],
      ['Berries do not grow', 'The battery of the clock is empty: no code helps, but the save is fine'],
    ]),
  ],
  tips: [
    'A CodeBreaker line has eight digits and four, a GameShark line eight and eight.',
    'Never mix lines of two devices in one code.',
    'LeafGreen needs its own master code: the one of FireRed names the other game.',
  ],
}

/**
 * Notes alone, with no code to enter. They still need a system that FORMATS knows, as the test
 * checks for every game.
 */
const gen5Notes = {
  id: 'gen5-notes',
  title: 'Black / White / Black 2 / White 2 — Notes',
  sys: 'melonds',
  formats: ['Action Replay'],
  groups: [
    group('How these codes are written', [
      ['One code, many lines', 'Paste all of its lines together, in their order'],
      ['Codes that wait for buttons', 'A line that begins with 94000130 names them: hold them and the code acts'],
      ['Four games, four codes', 'Each edition has its own, and so has each language'],
    ]),
  ],
  tips: ['Save before each code: this system cannot take a code back.', 'Switch codes off before going online.'],
}

/**
 * One row for each emulator core, found by sys, which must be spelt as in the games. The formats
 * are a single text for display, unlike the list that a game has. A core without a game may stand
 * here too: the browser builds its choice of systems from the games.
 */
export const FORMATS = [
  ['mgba-gb', 'Game Boy', 'GameShark, Game Genie'],
  ['mgba-gbc', 'Game Boy Color', 'GameShark, Game Genie'],
  ['mgba-gba', 'Game Boy Advance', 'GameShark, Action Replay, CodeBreaker'],
  ['fceumm', 'NES', 'Game Genie'],
  ['snes9x', 'SNES', 'Game Genie, Pro Action Replay'],
  ['genesis_plus_gx', 'Genesis / Game Gear', 'Game Genie, Action Replay'],
  ['smsplus', 'Master System', 'Game Genie, Action Replay'],
  ['stella2014', 'Atari 2600', 'None (no cheat device existed)'],
  ['melonds', 'Nintendo DS', 'Action Replay'],
  ['mupen64plus_next', 'Nintendo 64', 'GameShark'],
  ['pcsx_rearmed', 'PlayStation', 'GameShark, Action Replay'],
  ['fbneo', 'Arcade', 'Built-in DIP/service-menu cheats'],
].map(([sys, name, formats]) => ({ sys, name, formats }))

export const HOWTO = [
  "Start the game, open the emulator's pause menu, and add the code under Cheats.",
  'Pick the device that the code is for: codes of one do not work on another.',
  'Master codes go in first and stay on. Switch the others on when you need them.',
  'One code a slot. Switch off what changes wild encounters or levels right after the catch.',
  'Save a state before you walk through walls: you may not find the way back.',
  'Codes belong to one region and revision of a game. If nothing happens, yours is another.',
]

/** The scripts in the order in which the page loads them, each with the games that it adds. */
export const TABLES = {
  gen1: [gen1],
  emerald: [emerald],
  misc: [gen3Notes, gen5Notes],
  gold: [gold],
  yellow: [yellow],
  sapphire: [sapphire],
  firered: [firered],
  lastfirered: [lastfirered],
  redblue: [redblue],
}

/** Plain data, as a script that adds it to the page. */
export function scriptOf(name) {
  // The formats and the instructions travel with misc alone, so the page gets them once. Drop that
  // script and the browser has neither.
  const more = name === 'misc' ? { BM_CHEAT_FORMATS: FORMATS, BM_CHEAT_HOWTO: HOWTO } : {}
  // Whichever script runs first creates the list and the others add to it, so any order works,
  // though it decides the order of the games. JSON keeps just plain data: a function left in a
  // table would vanish here. The empty last line ends the text with a newline.
  return [
    'globalThis.BM_CHEATS ??= { games: [] }',
    ...TABLES[name].map((game) => `globalThis.BM_CHEATS.games.push(${JSON.stringify(game)})`),
    ...Object.entries(more).map(([key, value]) => `globalThis.${key} = ${JSON.stringify(value)}`),
    '',
  ].join('\n')
}

/**
 * Writes one script per key of TABLES, named after it. The folder is made first, with its parents,
 * and may exist already. Scripts there are overwritten, but one whose key has gone from TABLES is
 * left lying.
 */
export function writeCheats(folder) {
  mkdirSync(folder, { recursive: true })
  for (const name of Object.keys(TABLES)) writeFileSync(`${folder}/${name}.js`, scriptOf(name))
}
