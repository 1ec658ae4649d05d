/** What changes the whole app on one's own device: themes and app icons. */
import { type Perk, rows, signIn } from './perk.ts'

/**
 * A name in capitals replaces the one made from the key, so `blood` is sold as "Blood Moon Theme"
 * while its id stays `theme_blood`.
 */
const THEMES = rows(`
  cyberpunk 🌆, sakura 🌸, ocean 🌊, forest 🌲, volcano 🌋, galaxy 🌌, royal 👑, candy 🍬, matrix 🟩, abyss 🕳️, mono ⚫,
  cream 🍦, crimson 🟥, ultraviolet 🟣, mint 🌿, peach 🍑, gold 🥇, silver 🥈, blood 🌘 Blood-Moon, frost ❄️, lagoon 🏝️,
  ember 🔥, storm ⛈️, grape 🍇, glacier 🧊, bubblegum 🫧, onyx 🖤, pearl 🦪, moss 🍀`)

/**
 * No price is set here: prices.ts gives 200 to the kind `theme`.
 */
export const themes: readonly Perk[] = THEMES.map((row) => ({
  id: `theme_${row.key}`,
  kind: 'theme',
  name: `${row.name} Theme`,
  desc: `The whole app in ${row.name.toLowerCase()} colours`,
  glyph: signIn(row),
}))

const ICONS = rows(`
  wave 🌊, fire 🔥, moon 🌙, star ⭐, gem 💎, cat 🐱, dog 🐶, dragon 🐲, rocket 🚀, game 🎮, purple 🟣, black ⚫, robot 🤖,
  ghost 👻, pumpkin 🎃, tree 🌲, snow ❄️, blossom 🌸, pizza 🍕, rainbow 🌈`)

/**
 * The emoji goes into `css`, not `glyph`, since for this kind it is the picture itself.
 */
export const appIcons: readonly Perk[] = ICONS.map((row) => ({
  id: `appicon_${row.key}`,
  kind: 'appicon',
  name: `${row.name} Icon`,
  desc: `App icon ${signIn(row)}`,
  css: signIn(row),
}))
