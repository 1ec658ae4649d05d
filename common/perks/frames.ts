/** Avatar frames: a ring of two colours, which may turn and carry a small companion. */
import { artBy, type Perk, rows } from './perk.ts'

/**
 * A row without an emoji has no companion, and one without a lowercase word, such as `gold`, asks
 * for no movement. The order of the values matters only for the two colours.
 */
const FRAMES = rows(`
  neon #8b9cff #eb459e, gold #e8b94a #fff0b3, pixel #f59ac8 #8b9cff, diamond #b9f2ff #6aa8ff turn 💎,
  crimson #ff4d5e #7d0a1c pulse, fish #38bdf8 #0e7490 turn 🐠, butterfly #f0abfc #818cf8 turn 🦋,
  wolf #94a3b8 #475569 turn 🐺, bee #facc15 #1c1917 turn 🐝, petals #fbcfe8 #f472b6 turn 🌸, ghost #e2e8f0 #94a3b8 turn 👻,
  dragon #f97316 #7f1d1d turn 🐲, cat #fdba74 #f472b6 turn 🐱, dog #d6a26b #7c4a21 turn 🐶, fox #fb923c #fff7ed turn 🦊,
  panda #f8fafc #1e293b turn 🐼, frog #86efac #15803d turn 🐸, lion #fbbf24 #b45309 turn 🦁,
  unicorn #f9a8d4 #a5f3fc turn 🦄, ascendant #fff7d6 #a78bfa turn ✨, titan #f59e0b #7c2d12 turn 🔱,
  storm #60a5fa #1e293b pulse ⚡, aurora #34d399 #a78bfa turn, obsidian #52525b #18181b pulse, glacier #e0f7ff #38bdf8 turn,
  tiger #fb923c #1c1917 turn 🐯, shark #94a3b8 #0369a1 turn 🦈, phoenix #fde047 #dc2626 turn 🔥,
  koala #cbd5e1 #64748b turn 🐨, owl #d6b88a #6b4423 turn 🦉, crab #f87171 #fb923c turn 🦀`)

export const frameArt = artBy(FRAMES)

/**
 * The companion isn't on the perk; it is reached through `css`, which is the key in `frameArt`.
 * Prices come from prices.ts, 80 for most and more for a few by id, such as 200 for `frame_wolf`.
 */
export const frames: readonly Perk[] = FRAMES.map(({ key, name }) => ({
  id: `frame_${key}`,
  kind: 'frame',
  name: `${name} Frame`,
  desc: `${name} ring around your avatar`,
  css: key,
}))
