/** Scenery and collections: more banners, badges, app icons and themes. */
import { type Perk, rows, signIn } from './perk.ts'

/**
 * `colors` goes unchanged into a CSS gradient, so it must stay a comma-separated list of colour
 * stops; two or three both work. `desc` is more than text: a start of `ANIMATED`, in capitals, is
 * what sets the perk's `anim` flag.
 */
const BANNERS: readonly (readonly [key: string, desc: string, colors: string, glyph?: string])[] = [
  ['blizzard', 'Whiteout profile banner', '#8fa9c4,#f4f8fc'],
  ['canyon', 'Red rock profile banner', '#7a2e14,#e08a4f'],
  ['harbor', 'Foggy docks profile banner', '#2c3e4e,#9fb3bf'],
  ['dunes', 'Desert wave profile banner', '#b07a3a,#f2d59b'],
  ['tundra', 'Frozen plain profile banner', '#4b6a7a,#d3e4e8'],
  ['savanna', 'Golden grass profile banner', '#8a5a16,#f0c452'],
  ['oasis', 'Desert spring profile banner', '#1d7a6a,#f0d9a0'],
  ['fjord', 'Deep water cliff banner', '#0b2a3c,#4f8a96'],
  ['mesa', 'Flat-top dusk banner', '#5a2340,#e89a6a'],
  ['grotto', 'Hidden cave banner', '#0c1a24,#2f8a8a'],
  ['summit', 'Top of the world banner', '#33507a,#eef4fa'],
  ['atoll', 'Ring island banner', '#0a7a9a,#a8f0dc'],
  ['cascade', 'ANIMATED falling water banner', '#0a3a5a,#4fb0d0,#e8faff'],
  ['cinder', 'Gray ash banner', '#232326,#7a7672'],
  ['rime', 'Morning frost banner', '#5f7f9a,#eaf6fb'],
  ['sirocco', 'Hot wind banner', '#a8401a,#f5b86a'],
  ['monsoon', 'ANIMATED heavy rain banner', '#14222e,#3f6478,#9ab8c4'],
  ['zenith', 'Highest point banner', '#1a3fa0,#8fd0ff'],
  ['solstice', 'ANIMATED longest day banner', '#e0601a,#ffc23a,#fff3b8'],
  ['equinox', 'Perfect balance banner', '#1a1f3a,#f0d9a8'],
  ['foxden', 'ANIMATED fox hideout banner', '#3a1a0a,#d8641a,#ffd9a8', '🦊'],
  ['catden', 'ANIMATED cat hideout banner', '#3a1f3a,#b0688a,#ffd8e4', '🐱'],
  ['dolphinden', 'ANIMATED dolphin hideout banner', '#04304a,#1a90b8,#b0f0ff', '🐬'],
  ['wolfden', 'ANIMATED wolf hideout banner', '#0f1624,#44566e,#b8c8d8', '🐺'],
  ['bunnyden', 'ANIMATED bunny hideout banner', '#5a3a4a,#d89ab0,#fff0f4', '🐰'],
  ['bearden', 'ANIMATED bear hideout banner', '#24140a,#7a4a24,#d8a870', '🐻'],
  ['sharkden', 'ANIMATED shark hideout banner', '#04141f,#1f4f6a,#7aa8bc', '🦈'],
  ['owlden', 'ANIMATED owl hideout banner', '#14101f,#5a4630,#d8bc8a', '🦉'],
]

/**
 * Raises just the first letter and leaves the rest as it is; an empty word stays empty.
 */
const capital = (word: string) => word.charAt(0).toUpperCase() + word.slice(1)

/**
 * The name is made from the key: `foxden` becomes `Foxden`, then `Fox Den`, then `Fox Den Banner`.
 * Any longer key that ends in `den` is split this way, while its id keeps the key whole, as in
 * `banner_foxden`. Spreading a false or undefined condition adds nothing, so `anim` and `glyph`
 * are absent, not false or empty, where they don't apply.
 */
const banners = BANNERS.map(
  ([key, desc, colors, glyph]): Perk => ({
    id: `banner_${key}`,
    kind: 'banner',
    name: `${capital(key).replace(/(?<=.)den$/, ' Den')} Banner`,
    desc,
    css: `linear-gradient(135deg,${colors})`,
    ...(desc.startsWith('ANIMATED') && { anim: true }),
    ...(glyph && { glyph }),
  }),
)

/**
 * Written out by hand because its `css` is a picture and it has a price of its own; a row of
 * `BANNERS` can express neither.
 */
const heartHug: Perk = {
  id: 'banner_hearthug',
  kind: 'banner',
  name: 'Heart Hug Banner',
  desc: 'ANIMATED hugging-hearts profile banner',
  css: 'url("/love/heart-hug.webp") center/cover',
  glyph: '💗',
  price: 500,
  anim: true,
}

/**
 * The glyph comes second here, but last in `BANNERS`. All four parts are strings, so the type
 * checker won't notice two that are swapped.
 */
const BADGES: readonly (readonly [key: string, glyph: string, name: string, desc: string])[] = [
  ['compass', '🧭', 'Pathfinder', 'Never lost 🧭'],
  ['trophy', '🏆', 'Champion', 'Took the whole thing 🏆'],
  ['medal', '🏅', 'Medalist', 'Podium finish 🏅'],
  ['anchor', '⚓', 'Steady', 'Holds in any storm ⚓'],
  ['balloon', '🎈', 'Up Up', 'Certified floater 🎈'],
  ['cake', '🎂', 'Sweet Tooth', 'Cake first 🎂'],
  ['cookie', '🍪', 'Snack Break', 'Powered by cookies 🍪'],
  ['donut', '🍩', 'Glazed', 'Zero regrets 🍩'],
  ['taco', '🌮', 'Taco Tuesday', 'Every day though 🌮'],
  ['sushi', '🍣', 'Raw Talent', 'Fresh daily 🍣'],
  ['satellite', '🛰', 'Overwatch', 'Always in orbit 🛰️'],
  ['telescope', '🔭', 'Stargazer', 'Sees far 🔭'],
  ['microscope', '🔬', 'Detail Oriented', 'Reads everything 🔬'],
  ['hourglass', '⏳', 'Patient Zero', 'Waits it out ⏳'],
  ['joystick', '🕹', 'Button Masher', 'No combo left behind 🕹️'],
]
const badges = BADGES.map(
  ([key, glyph, name, desc]): Perk => ({ id: `badge_${key}`, kind: 'badge', name, desc, glyph }),
)

/**
 * An app icon carries its glyph in `css`, not in `glyph`, and shows it in the description too.
 */
const icons = rows(`
  whale 🐳, fox 🦊, panda 🐼, frog 🐸, lion 🦁, unicorn 🦄, wolf 🐺, owl 🦉, shark 🦈, octopus 🐙, butterfly 🦋, bee 🐝,
  crab 🦀, turtle 🐢, penguin 🐧`).map((row): Perk => {
  const glyph = signIn(row)
  return { id: `appicon_${row.key}`, kind: 'appicon', name: `${row.name} Icon`, desc: `App icon ${glyph}`, css: glyph }
})

/**
 * A theme has a `glyph` but no `css`, so its colours are not part of the perk. Several themes
 * share a glyph; the key alone tells them apart, since the id is built from it.
 */
const themes = rows(`
  solarized 🌾, dracula 🧛, nord ❄, gruvbox 🎸, mocha ☕, latte 🥛, twilight 🌆, magma 🌋, kitty-bow 🎀, kitty-milk 🥛,
  kitty-star ⭐, cutecore 💗, dollhouse 🏠, strawberry 🍓, macaron 🧁, ribbon 🎗️, blush 🌷, cupcake 🧁, paw-prints 🐾,
  lovecore ❤️, ember-drake 🐉, jade-drake 🐲, blood-drake 🩸, storm-drake ⛈️, gold-drake 🐉, shadow-drake 🌑, prism-pop 🌈,
  candy-storm 🍭, oil-spill 🛢️, sunburst ☀️, tidepool 🪸, nebula-swirl 🌌, peacock 🦚, gumball 🔮, wildberry 🫐,
  citrus-punch 🍊, cotton-candy 🍥, ink-bloom 🪷, volt-lab ⚡, rose-lab 🌹, frost-lab ❄️, honey-lab 🍯, kelp-lab 🌊,
  peri-lab 🔷, copper-shop 🟠, wisp-willow 👻, tidal-core 🌊, dawn-patrol 🌅, holo-foil ✨, holo-pink 💖, holo-frost ❄️,
  holo-void 🌀`).map(
  (row): Perk => ({
    id: `theme_${row.key}`,
    kind: 'theme',
    name: `${row.name} Theme`,
    desc: `The whole app in ${row.name.toLowerCase()} colours`,
    glyph: signIn(row),
  }),
)

/**
 * The prefix of each id names its kind, so a banner and a badge may share a key. Within one kind
 * keys must differ, and that reaches beyond this list: `scenes.ts` makes `banner_` ids as well.
 */
export const scenery: readonly Perk[] = [...banners, heartHug, ...badges, ...icons, ...themes]
