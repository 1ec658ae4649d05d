/** Nameplates: two colours or three behind a name, which may flow or catch the light. */
import { artBy, type Perk, rows, signIn } from './perk.ts'

/**
 * Colours keep the order in which they are written, and a row may have two or three, as `neon` and
 * `rainbow` do. Rows ending in `-tag` have an emoji and no style. Keys lose their hyphens, so
 * `neon-pink` becomes `plate_neonpink`, and a second row written `neonpink` would clash with it.
 */
const PLATES = rows(`
  neon #0891b2 #c026d3 flow, ember #7c2d12 #ea580c flow, candy #db2777 #7c3aed flow, abyss #0c1a3a #155e75 flow,
  royal #3730a3 #b45309 sheen, matrix #052e16 #16a34a flow, gold #92610a #d9a514 sheen, silver #475569 #94a3b8 sheen,
  fire #991b1b #f59e0b flow, ice #0369a1 #67c7e8 sheen, toxic #365314 #84cc16 flow, bubble #0e7490 #a78bfa flow,
  ascendant #4c1d95 #c4a24a sheen, titan #7c2d12 #b7791f sheen, storm #1e293b #4f6fd8 sheen, aurora #0f766e #7c3aed flow,
  obsidian #18181b #52525b sheen, glacier #155e75 #93c5fd sheen, rose-gold #9f5f52 #d8a48f sheen,
  midnight #0f172a #3b4fb0 flow, sunset #9d174d #ea8a3c flow, ocean #0c4a6e #0ea5b7 flow, forest #14532d #4d8b31 flow,
  volcano #450a0a #dc4a1a flow, galaxy #1e1b4b #a21caf flow, rainbow #dc2626 #16a34a #7c3aed flow,
  pastel #b76e9a #6d8fc7 flow, chrome #334155 #a3b1c2 sheen, copper #7c3f1d #c47f4a sheen, bronze #6b4a1c #a97d3a sheen,
  neon-pink #be185d #f472b6 flow, neon-green #15803d #4ade80 flow, shadow #111827 #374151 flow, ghost #475569 #8b9bb4 flow,
  honey #92500e #e0a020 sheen, lilac #6d4fa8 #b794e8 flow, minty #0f766e #5fc9ac flow, peachy #c2574a #f0a27c flow,
  skye #0369a1 #7cc4f0 flow, frosty #3b6f96 #a5c9e0 sheen, lava #7f1d1d #f97316 flow, wine #4c0519 #9f2a4f flow,
  candy-blue #1d4ed8 #ec6fb0 flow, candy-grape #6b21a8 #e879c7 flow, royal-silver #312e81 #94a3b8 sheen,
  royal-crimson #312e81 #b91c3c sheen, matrix-red #1c0505 #dc2626 flow, matrix-gold #1c1403 #ca8a04 flow,
  candy-mix #ec4899 #f59e0b #8b5cf6 flow, sunset-mix #7c3aed #db2777 #f97316 flow, ocean-mix #1e3a8a #0891b2 #10b981 flow,
  neon-mix #06b6d4 #a855f7 #ec4899 flow, gold-mix #78350f #d97706 #a16207 flow, silver-mix #334155 #94a3b8 #475569 flow,
  pink-mix #9d174d #ec4899 #c084fc flow, blue-mix #1e3a8a #3b82f6 #22a6c9 flow, green-mix #14532d #22a355 #84a816 flow,
  red-mix #7f1d1d #e04444 #ea7a2c flow, purple-mix #3b0764 #9333ea #6366f1 flow, rainbow-mix #e11d48 #ca8a04 #0891b2 flow,
  pastel-neon #7c9ce0 #d97fc0 #5fbfa5 flow, chrome-mix #1f2937 #9ca3af #4b5563 flow, copper-mix #7c2d12 #c2703d #92400e flow,
  honey-mix #78350f #e09f1f #ca6f1a flow, frost-mix #1e4e79 #7fb8d8 #5b6fc0 flow, lava-mix #450a0a #ef5a24 #b91c1c flow,
  wine-mix #4c0519 #a3315a #6b21a8 flow, shadow-mix #030712 #3f4a5c #1e1b4b flow, ghost-mix #64748b #9aa8c0 #7c8bc4 flow,
  prismix #2563eb #c026d3 #ea580c flow, cyber #155e75 #d946a8 sheen, blossom #9d4b73 #e8a0bd flow,
  thunder #1e1b4b #c9a227 sheen, mocha #4a2c1a #94694a flow, ultraviolet #4c1d95 #a855f7 flow, tidal #164e63 #2dbfae flow,
  fox-tag 🦊 #b4450f #ef9550, cat-tag 🐱 #a1527a #e39bb5, dolphin-tag 🐬 #0c5f8a #55b5dd, wolf-tag 🐺 #3b4658 #7f8da3,
  bunny-tag 🐰 #96607f #d3a1b9, bear-tag 🐻 #5f3a1e #a67648, shark-tag 🦈 #284a63 #6c93ad, owl-tag 🦉 #563d22 #a48154`)

/**
 * Uses the row's key unchanged, which is also what each plate below has in `css`.
 */
export const plateArt = artBy(PLATES)

/**
 * The emoji decides which of two sorts a plate is. With one, `fox-tag` keeps its name "Fox Tag"
 * and is described as "Your name beside a little fox". Without one, `neon` becomes "Neon Plate"
 * and "ANIMATED neon behind your name". A new row with an emoji is therefore described as a tag,
 * whatever its key.
 */
export const plates: readonly Perk[] = PLATES.map((row) => {
  const glyph = signIn(row)
  // Only the description of a tag needs the shorter name; names without "Tag" at the end come
  // through as they were.
  const name = row.name.replace(/ Tag$/, '')
  // The glyph is added only where there is one, so plain plates don't have the field at all. No
  // price is set, which leaves these at the 150 of their kind.
  return {
    id: `plate_${row.key}`,
    kind: 'plate',
    name: glyph ? row.name : `${name} Plate`,
    desc: glyph ? `Your name beside a little ${name.toLowerCase()}` : `ANIMATED ${name.toLowerCase()} behind your name`,
    css: row.key,
    ...(glyph && { glyph }),
  }
})
