// Codes for the game that comes with every world.
globalThis.BM_CHEATS ??= { games: [] }
globalThis.BM_CHEATS.games.push({
  id: 'night-boat',
  title: 'Night Boat',
  sys: 'chip8',
  formats: ['Memory'],
  groups: [
    {
      name: 'On the lake',
      codes: [
        ['The boat never sinks', '202:03'],
        ['Stars drift down slowly', 'V7:08'],
        ['Stars race', 'V7:01'],
      ],
    },
  ],
  tips: ['202:03 holds the place 202 in memory at 03, and V7:08 the register V7 at 08.'],
})
// The list is built anew from whatever is there already, so entries of scripts that ran earlier
// stay, and it makes no difference whether this one runs first or last.
globalThis.BM_CHEAT_FORMATS = [
  ...(globalThis.BM_CHEAT_FORMATS ?? []),
  { sys: 'chip8', name: 'Tiny games', formats: 'Memory and registers' },
]
