/** Avatar decorations: rings, things to wear on one's head, companions. */
import { type Art, artBy, type Perk, type Row, rows, signIn } from './perk.ts'

/**
 * An entry here is a key, an emoji, a name in capitals where the key wouldn't read well, hex
 * colours where the look needs them, and a lowercase word for its style. Hyphens vanish from keys
 * but underscores stay, so `neon-spin` is stored as `neonspin` and called "Neon Spin", while
 * `hat_magic` keeps its key and is called "Magic Hat". A comma ends an entry, so a name joins its
 * words with hyphens. A key used twice would give two perks one id and leave only the later look
 * in the map.
 */
const DECOS = rows(`
  neon-spin 🌀 #22d3ee #f472b6 turn, starburst 💥 #fde047 #fb923c pulse, lava 🌋 #ff5722 #ffb13b pulse,
  frost ❄️ #e0f7ff #7dd3fc pulse, void 🕳️ #7c3aed #1e1b4b turn, prism 🔮 #ff5f8f #4cc9f0 turn,
  hat_magic 🎩 Magic-Hat hat, hat_grad 🎓 Graduate hat, hat_helmet ⛑️ Rescue-Helmet hat, hat_crown 👑 Royal-Crown hat,
  hat_bow 🎀 Big-Bow hat, hat_sun 👒 Sun-Hat hat, hat_party 🥳 Party-Hat hat, hat_phones 🎧 Headphones hat,
  hat_flower 🌺 Flower-Crown hat, hat_leaf 🍁 Leaf-Cap hat, hat_shell 🐚 Shell-Cap hat, hat_gem 💎 Gem-Tiara hat,
  mask_hero 🦸 Hero-Mask mask, mask_clown 🤡 Clown-Mask mask, mask_ninja 🥷 Ninja-Mask mask, mask_alien 👽 Alien-Mask mask,
  mask_bot 🤖 Robot-Mask mask, mask_pumpkin 🎃 Pumpkin-Mask mask, mask_cat 😺 Cat-Mask mask, mask_dog 🐶 Dog-Mask mask,
  acc_bowtie 🎀 Bow-Tie held, acc_medal 🏅 Medal held, acc_scarf 🧣 Scarf held, acc_guitar 🎸 Guitar held,
  acc_mic 🎤 Microphone held, acc_star ⭐ Star-Pin held, acc_heart ❤️ Heart-Pin held, acc_flower 🌷 Tulip held,
  acc_balloon 🎈 Balloon held, acc_coffee ☕ Coffee-To-Go held, emote_anger 💢 Anger said, emote_sweat 💦 Phew said,
  emote_joy 😂 Joy said, emote_love 💕 Love said, emote_sad 💧 Sad said, emote_shock ❗ Shock said,
  emote_sleep 💤 Asleep said, emote_cool 😎 Cool said, emote_party 🎉 Party said, emote_devil 😈 Mischief said,
  comet ☄️ #bde4ff #3b82f6 turn, bubble 🫧 #cffafe #67e8f9 pulse, flame 🔥 #fbbf24 #ef4444 pulse,
  wave 🌊 #38bdf8 #0e7490 turn, leaf 🍃 #a3e635 #15803d turn, crown 👑 #fde68a #d97706 pulse,
  pirate 🏴‍☠️ Pirate-Flag #fca5a5 #1f2937 held, anger 💢 #f87171 #7f1d1d said, star-halo 🌟 #fef9c3 #facc15 turn,
  horns 😈 #ef4444 #450a0a ears, cat-buddy 🐱 #fdba74 #f472b6 held, fox-buddy 🦊 #fb923c #fff7ed held,
  frog-buddy 🐸 #86efac #15803d held, panda 🐼 Panda-Pal #f8fafc #334155 held, sprout 🌱 #bef264 #65a30d hat,
  straw-hat 👒 #fde68a #b45309 hat, wizard 🧙 Tiny-Wizard #a78bfa #4c1d95 held, warrior ⚔️ #cbd5e1 #b91c1c held,
  emote_think 💭 Thinking said, emote_rage 😡 Rage said, emote_clap 👏 Applause said, emote_fire 🔥 Fired-Up said,
  emote_ghost 👻 Boo said, emote_100 💯 Hundred said, line_cat 🐱 Cat-Lines #f9a8d4 line, line_dog 🐶 Dog-Lines #fcd34d line,
  line_bunny 🐰 Bunny-Lines #fbcfe8 line, line_frog 🐸 Frog-Lines #86efac line, line_fox 🦊 Fox-Lines #fdba74 line,
  line_panda 🐼 Panda-Lines #e2e8f0 line, line_tiger 🐯 Tiger-Lines #fb923c line,
  line_unicorn 🦄 Unicorn-Lines #c4b5fd line, line_bolt ⚡ Bolt-Lines #fde047 line, line_wings 🪽 Wing-Lines #bae6fd line,
  line_devil 😈 Devil-Lines #c084fc line, line_alien 👽 Alien-Lines #5eead4 line, gf_rawr 🦖 Rawr-Tag #39ff14 #00c98d tag,
  gf_xd 😆 XD-Tag #ffd700 #ff7a00 tag, gf_stars ✨ Star-Tag #fff36d #ff2fb3 tag, gf_hearts 💖 Heart-Tag #ff2fb3 #7c3aed tag,
  gf_bolt ⚡ Bolt-Tag #00e5ff #4169e1 tag, gf_splat 🎨 Splat-Tag #c8ff00 #00e5ff tag, ears_fox 🦊 Fox-Ears #f97316 #fff7ed ears,
  ears_cat 🐱 Cat-Ears #57534e #f9a8d4 ears, dolphin_orbit 🐬 Dolphin-Orbit #7dd3fc #0284c7 turn,
  ears_wolf 🐺 Wolf-Ears #64748b #e2e8f0 ears, ears_bunny 🐰 Bunny-Ears #f8fafc #fbcfe8 long,
  ears_bear 🐻 Bear-Ears #92552a #e0b48a round, ears_shark 🦈 Shark-Fins #64748b #cbd5e1 ears,
  ears_owl 🦉 Owl-Tufts #8a6238 #e8d3b0 ears, gf_rawrwrite 🖍️ Rawr-Scrawl #ff4500 #ffb84d tag,
  gf_xdwrite 🖊️ XD-Scrawl #ff2fb3 #00e5ff tag`)

/**
 * Diamonds for decorations that cost something other than the usual 150 of their kind. The keys
 * are those that `rows` gives, without hyphens and without the `deco_` of the id. A key that
 * matches no row does nothing, and its decoration silently stays at 150.
 */
const PRICES: Readonly<Record<string, number>> = {
  gf_rawr: 500,
  gf_xd: 450,
  gf_stars: 600,
  gf_hearts: 500,
  gf_bolt: 450,
  gf_splat: 550,
  ears_fox: 550,
  ears_cat: 550,
  dolphin_orbit: 650,
  ears_wolf: 550,
  ears_bunny: 550,
  ears_bear: 550,
  ears_shark: 550,
  ears_owl: 550,
  gf_rawrwrite: 500,
  gf_xdwrite: 400,
}

/** One look has an older name. */
const styleOf = (key: string) => (key === 'panda' ? 'pandapal' : key)

/**
 * The looks are filed under the same changed key that the perks below put in `css`, so both sides
 * must go through `styleOf`. The row `panda` is thus found here as `pandapal`, though its id
 * remains `deco_panda`.
 */
export const decoArt: ReadonlyMap<string, Art> = new Map(
  [...artBy(DECOS)].map(([key, art]) => [styleOf(key), art] as const),
)

/**
 * Styles described as something to wear. `long` and `round` belong here because they are shapes of
 * ears, as for the bunny and the bear.
 */
const WORN = ['hat', 'mask', 'held', 'ears', 'long', 'round']

/**
 * Picks the sentence by the row's style, which is its first value made of lowercase letters alone;
 * colours, with their `#`, and emojis can't match. `ears_bunny` has the style `long` and becomes
 * "WEARABLE bunny ears for your avatar". Styles not named here, such as `turn` and `pulse`, fall
 * through to the last sentence, so a new style that doesn't circle the avatar needs a case of its
 * own.
 */
function said({ name, values }: Row) {
  const thing = name.toLowerCase()
  const style = values.find((value) => /^[a-z]+$/.test(value)) ?? ''
  if (style === 'said') return `EMOTE ANIMATED ${thing} above your avatar`
  if (style === 'line') return `GLOW LINE-ART ${thing} on your avatar`
  if (WORN.includes(style)) return `WEARABLE ${thing} for your avatar`
  return style === 'tag' ? `Sprayed ${thing} on your avatar` : `ANIMATED ${thing} around your avatar`
}

const drawn = DECOS.map((row): Perk => {
  // Looked up by the row's key, before `styleOf` can change it. Without a price the field is left
  // out of the perk, and prices.ts then charges by kind. A price of 0 would be left out as well,
  // and so wouldn't make a decoration free.
  const price = PRICES[row.key]
  return {
    id: `deco_${row.key}`,
    kind: 'deco',
    name: row.name,
    desc: said(row),
    css: styleOf(row.key),
    glyph: signIn(row),
    ...(price && { price }),
  }
})

/** Decorations with an animation, which plays over a ring: its style, then the animation's file. */
const PLAYED = rows(`
  drake_ember 🐉 Ember-Drake-Orbit flame anime/drake-ember, drake_jade 🐲 Jade-Drake-Orbit leaf anime/drake-jade,
  drake_blood 🐉 Blood-Drake-Orbit lava anime/drake-blood, drake_storm 🐲 Storm-Drake-Orbit comet anime/drake-storm,
  sakura 🌸 Sakura-Swirl starhalo anime/sakura-pink, speed 💨 Neon-Speedlines neonspin anime/speed-neon,
  chakra 🔥 Chakra-Flare flame anime/chakra-fire, bolt ⚡ Bolt-Cage comet anime/bolt-storm,
  ring 💫 Nova-Ring prism anime/ring-nova, slash 🗡️ Crimson-Slash lava anime/slash-crimson,
  stars 🌟 Gold-Starburst starhalo anime/starburst-gold, moon 🌙 Pearl-Moon crown anime/moon-pearl,
  rain 🌧️ Storm-Rain wave anime/rain-storm, snow 🌨️ Kawaii-Snow frost anime/snow-kawaii,
  bolt_ice ⚡ Ice-Bolt frost anime/bolt-ice, ember 🔥 Ember-Rise flame anime/chakra-ember,
  tide 🌊 Tide-Ring wave anime/ring-tide, frost_star ❄️ Frost-Star frost anime/starburst-ice,
  rain_neon 🌧️ Neon-Rain neonspin anime/rain-neon, snow_sky 🌨️ Sky-Snow bubble anime/snow-sky,
  magma 🌋 Magma-Heart lava anime/chakra-magma, paws 🐾 Paw-Parade bubble random/paws-pink,
  hearts 💗 Heart-Rise starhalo random/hearts-rose, coin 🪙 Coin-Spin crown game/coin-gold,
  boom 💥 Boom-Pop flame game/boom-fire, portal 🌀 Portal-Ring void game/portal-arcane,
  ghost 👻 Ghost-Float frost random/ghost-pearl, crown 👑 Crown-Shine crown random/crown-gold,
  balloon 🎈 Balloon-Rise bubble random/balloon-rose, power ⭐ Power-Star starhalo game/power-star,
  cur_heart 💖 Heart-Pop bubble curated/ua_heart, cur_star 🌟 Star-Pop starhalo curated/ua_star,
  cur_dog 🐕 Doge-Bounce bubble curated/dog, cur_shock 😱 Shock-Face bubble curated/emoji_shock,
  cur_tongue 😛 Tongue-Out bubble curated/emoji_tongue, cur_wink 😉 Wink-Face bubble curated/emoji_wink,
  cur_snow 🏂 Snowcation frost curated/snowcation`)

/**
 * The id starts with `deco_lot_` because both tables may use the same key: `crown` gives
 * `deco_crown` above and `deco_lot_crown` here. Since these perks have no looks of their own,
 * `css` has to be a key that `decoArt` knows.
 */
const played = PLAYED.map((row): Perk => {
  // Read by position, so the emoji must come first, then the ring's style, then the file. The name
  // may stand anywhere, as `rows` has already taken it out. The style is written as `neonspin`,
  // not `neon-spin`, because hyphens are removed from keys and not from values.
  const [, css, file] = row.values
  return {
    id: `deco_lot_${row.key}`,
    kind: 'deco',
    name: row.name,
    desc: `ANIMATED ${row.name.toLowerCase()} around your avatar`,
    css,
    glyph: signIn(row),
    price: 400,
    lot: `/lottie/${file}.json`,
  }
})

/**
 * Each animal's word goes into ids and file names as it is, so changing one changes ten ids and
 * needs ten animations under the new name.
 */
export const CHIBI_ANIMALS = [
  ['cat', '🐱'],
  ['bunny', '🐰'],
  ['bear', '🐻'],
  ['frog', '🐸'],
  ['fox', '🦊'],
  ['panda', '🐼'],
  ['ghost', '👻'],
  ['penguin', '🐧'],
  ['hamster', '🐹'],
  ['dog', '🐶'],
] as const
/**
 * Split at single spaces: a doubled space would add a colour without a name, and a broken perk for
 * each animal.
 */
export const CHIBI_COLORS = 'pink mint sky lilac peach lemon rose aqua cream violet'.split(' ')

/**
 * Crosses every animal with every colour, 10 by 10, for 100 perks. `cat` with `pink` gives the id
 * `deco_lot_chibi_cat_pink`, the name "Chibi Cat pink" and the file `/lottie/chibi/cat-pink.json`,
 * with an underscore in the id but a hyphen in the file.
 */
const chibis = CHIBI_ANIMALS.flatMap(([animal, glyph]) =>
  CHIBI_COLORS.map(
    (color): Perk => ({
      id: `deco_lot_chibi_${animal}_${color}`,
      kind: 'deco',
      name: `Chibi ${animal.charAt(0).toUpperCase()}${animal.slice(1)} ${color}`,
      desc: `ANIMATED Lottie chibi ${animal} pal around you`,
      css: 'bubble',
      glyph,
      price: 400,
      lot: `/lottie/chibi/${animal}-${color}.json`,
    }),
  ),
)

export const decos: readonly Perk[] = [...drawn, ...played, ...chibis]
