/** Bundles: sets of perks that are sold whole. */
import { CHIBI_ANIMALS, CHIBI_COLORS } from './decos.ts'

/**
 * Three sources fill this shape: lines of text, the chibi companions with their colours, and the
 * rigs. Whatever the source, a bundle only names its perks by id. Nothing here looks those ids up,
 * so a misspelt one comes to light in catalogue.test.ts and not when the list is built.
 */
export interface Bundle {
  /**
   * Starts with bundle_, bundle_chibi_ or bundle_forge_, depending on the source. The longer
   * beginnings are needed because keys recur: tide, midnight and royal each name both a themed
   * bundle and a rig.
   */
  id: string
  name: string
  /**
   * Written by hand for the themed ones. Chibi packs and rigs put it together from the same words
   * as their items, so the two change together.
   */
  desc: string
  /** Built-in perks only. */
  items: readonly string[]
  /**
   * Set for the bundle as a whole and not worked out from the items: one by one for the themed,
   * 650 for each chibi pack and 700 for each rig. A new price for a perk therefore changes nothing
   * here.
   */
  price: number
  /**
   * No two bundles may share one. The test expects 196 different signs, which are 72 themed, 100
   * chibi and 24 rigs, so a new bundle needs a sign that none of the three lists uses yet.
   */
  glyph: string
  /** The background of its card. */
  css: string
}

/** Each with its sign, name, line, price, colours and items. */
const THEMED = `
  starter | 🐣 | Newbie Starter Pack | A ring, a glow, a badge and a banner to begin with | 200 | #3b82f6,#f59e0b | frame_neon glow_gold badge_star banner_nebula2
  bonsai | 🎍 | Quiet Bonsai | A small tree and all the time in the world | 330 | #14532d,#a3e635 | banner_forest glow_moss plate_forest deco_sprout
  neon_nights | 🌃 | Neon Nights Out | For those who are awake when the signs are | 330 | #06b6d4,#ec4899 | banner_neoncity glow_neongreen plate_neonpink deco_neonspin
  kitty_cafe | 🍰 | Kitty Café | Purring included | 490 | #f9a8d4,#fdba74 | deco_ears_cat frame_cat plate_mocha badge_coffee
  drake_flight | 🪁 | Drake Flight | Two drakes and the sky they need | 760 | #7f1d1d,#f97316 | deco_lot_drake_ember deco_lot_drake_storm frame_dragon banner_dragonfire
  prism_pour | 🌈 | Prism Pour | Every colour, poured slowly | 500 | #ff5f8f,#4cc9f0 | glow_rainbow banner_prism plate_prismix deco_prism
  tidal_lab | 🧪 | Tidal Lab | What the moon does to water | 400 | #0e7490,#67e8f9 | banner_tide glow_tide plate_tidal deco_wave
  petal_storm | 🌸 | Petal Storm | Spring, at speed | 420 | #f9a8d4,#be185d | frame_petals glow_blush effect_petalstorm banner_bloom
  dragon_hoard | 🐲 | Dragon’s Hoard | Gold, fire, and someone who guards both | 520 | #b45309,#fde68a | frame_dragon glow_gold plate_gold banner_goldrush deco_hat_crown
  abyss | 🦑 | Into the Abyss | No light but your own | 550 | #0c1a3a,#155e75 | plate_abyss layout_abyss glow_abyssal deco_void banner_underworld
  royal | 🏰 | Royal Court | Bow first, chat later | 560 | #4338ca,#f2c14e | plate_royal layout_royal glow_royal banner_royalgold deco_crown
  aurelia | 💍 | Aurelia Rings Bundle | All six moving rings of the forge | 1400 | #f2c14e,#7c3aed | frame_seraph frame_thornveil frame_tidecaller frame_circuit frame_portalborn frame_emberhoop
  novaforge | 🎇 | Novaforge Bundle | All six moving profile effects of the forge | 2400 | #818cf8,#f0abfc | fx_novadrift fx_voidmist fx_emberfall fx_starshower fx_prismtide fx_ghostlight
  platecurrent | 🪧 | Platecurrent Bundle | All six moving nameplates of the forge | 1600 | #0e7490,#d946ef | plate_current plate_nightmarket plate_deepfield plate_bloombind plate_paperglow plate_stormcall
  matrix_fan | 🕶️ | Green Rain Fan | Follow the rabbit | 430 | #052e16,#25d366 | banner_matrix plate_matrix layout_matrix glow_neongreen
  creator | 📸 | Creator Suite Bundle | Room for files, emoji and words, and a title | 650 | #7c3aed,#22d3ee | upload_t1 emoji_t1 bio_plus title_flair
  stygian | ⚰️ | Stygian Ferry | One coin for the ferryman | 360 | #08040c,#7d1f4f | banner_underworld plate_shadow glow_ash deco_void
  cerberus | 🦮 | Good Boy, Three Heads | He only wants to play, three times over | 310 | #450a0a,#f97316 | frame_dog glow_inferno plate_lava deco_horns
  mothman | 🪰 | Mothman Sighting | He came for the lamp | 450 | #1f1f26,#fde68a | fx_fireflies glow_sunbeam banner_noir plate_shadow
  jersey | 😈 | Pine Barrens Devil | Something moved between the pines | 350 | #2f8f6b,#450a0a | deco_line_devil glow_pine banner_haunted plate_forest
  fall | 🍂 | Fall Favourites | Crunchy underfoot | 350 | #b4541a,#f0a93b | banner_autumn glow_pumpkin deco_hat_leaf plate_copper
  autumn_garden | 🍄 | Autumn Garden | The last warm afternoon | 350 | #5a3a12,#d97706 | deco_leaf glow_terracotta banner_honey plate_honey
  robin | 🐦 | Robin in the Snow | A red dot on a white branch | 360 | #b91c1c,#e0f2fe | banner_glacier glow_scarlet plate_frosty deco_frost
  leafy | 🌿 | Leafy Greens | Good for you | 350 | #365314,#bef264 | glow_apple plate_greenmix banner_meadow deco_leaf
  mermaid | 🧜 | Mermaid’s Mirror | Found at low tide | 360 | #22b5a7,#d08bf0 | banner_mermaid glow_seafoam plate_bubble deco_hat_shell
  folklore | 📜 | Folklore | Told by the fire, true by morning | 320 | #3a1605,#b8a48c | banner_hearth glow_driftwood frame_fox plate_bronze
  rawr | 🦖 | Rawr Means Hello | In dinosaur | 850 | #39ff14,#00c98d | deco_gf_rawr deco_gf_rawrwrite glow_graffiti_jade plate_toxic
  chaotic | 🎪 | Pure Chaos | No two things match, on purpose | 620 | #ff5f8f,#d4ff3a | deco_mask_clown plate_rainbowmix fx_confetti banner_toxic2 glow_rainbow
  random | 🎲 | Roll the Dice | Five things that never met before | 510 | #8b5cf6,#facc15 | deco_acc_guitar frame_koala banner_miami glow_salmon plate_pastelneon
  neoncat | 😼 | Neon Cat | Lands on its feet, glowing | 440 | #22d3ee,#f472b6 | frame_cat glow_hotpink deco_line_cat fx_neonwaves
  wolfmoon | 🌕 | Wolf Moon | Howl once to be let in | 400 | #1b2a44,#e3efff | frame_wolf banner_frostmoon glow_moonbeam plate_midnight
  rose | 🌹 | A Single Rose | Says enough | 310 | #9f1239,#ffc2d1 | glow_rose banner_rose plate_rosegold frame_crimson
  butterfly | 🦋 | Butterfly House | Move slowly in here | 360 | #f0abfc,#818cf8 | frame_butterfly glow_lilac plate_lilac banner_candyland
  jackalope | 🐇 | Jackalope | A hare with opinions | 570 | #b07a3a,#f2d59b | deco_ears_bunny glow_sand banner_mesa frame_dog
  merbubbles | 🫧 | Merbubbles | Glub | 430 | #67e8f9,#a5b4fc | fx_bubbles deco_bubble glow_aqua banner_lagoon
  dolphin | 🐬 | Dolphin Cove | Eleven of them, all laughing | 760 | #0284c7,#7dd3fc | deco_dolphin_orbit plate_ocean banner_reef glow_ocean
  spiritwolf | 🐾 | Spirit Wolf | Leaves no tracks | 470 | #94a3b8,#4f6fd8 | frame_wolf banner_ghostlights glow_wisp plate_ghost
  mirage | 🏜️ | Mirage | It was right there | 400 | #e8a35c,#a8e0d8 | banner_mirage glow_champagne plate_goldmix deco_starhalo
  eclipse | 🌒 | Total Eclipse | Two minutes of midnight at noon | 460 | #020203,#ff8c42 | banner_eclipse layout_eclipse glow_sunset plate_obsidian
  hellflame | ❤️‍🔥 | Hellflame | Marshmallows not provided | 400 | #1c0502,#d6340b | banner_magma glow_inferno deco_flame plate_fire
  sun | 🌞 | Here Comes the Sun | About time | 260 | #f26b0f,#ffe169 | glow_sunbeam banner_solar deco_hat_sun
  wisp | 🕯️ | Will-o’-the-Wisp | Do not follow it | 430 | #2f7f79,#c9fff0 | glow_wisp banner_ghostlights effect_moonbeam frame_ghost
  crescent | 🌙 | Crescent | The thinnest slice of the moon | 430 | #0d1440,#e9dcff | banner_celestial glow_silver effect_moonbeam plate_midnight
  midnight | 🕛 | Stroke of Midnight | The slippers are optional | 330 | #04061a,#3c53b8 | banner_midnight glow_midnight plate_midnight deco_starhalo
  dance | 💃 | Dance Floor | The DJ takes requests after two | 340 | #e0218a,#16e0e8 | banner_miami plate_neonmix glow_magenta deco_hat_phones
  starstruck | 🌠 | Starstruck | Make a wish, then another | 490 | #fef9c3,#93c5fd | effect_starshower deco_starhalo banner_comet glow_comet
  roses | 💐 | A Dozen Roses | Give eleven away | 360 | #be185d,#fecdd3 | frame_petals glow_rosewood plate_pinkmix banner_velvet
  haze | 🌫️ | Morning Haze | Still half a dream | 360 | #8a9ab8,#e7d7e8 | banner_dawn glow_mist plate_pastel effect_aurorawave
  tide | 🌊 | Spring Tide | Higher than last year’s | 450 | #05223f,#63dbd2 | layout_ocean glow_tidepool banner_riptide effect_tidepool
  clouddog | 🐩 | Cloud Dog | Fluffy, with a chance of barking | 330 | #d9f2ff,#94a3b8 | frame_dog glow_powder deco_line_dog plate_skye
  hallu | 🍭 | Sugar Vision | Too many sweets before bed | 500 | #ff9ecf,#a6e3ff | banner_taffy layout_candy plate_candymix effect_aurorawave
  hades_lord | 🔱 | Lord Below | Rules a large, quiet place | 420 | #3b1140,#dc2626 | deco_horns banner_volcano layout_tempest glow_blood
  tactical | 🎯 | Tactical | Quiet on the radio | 330 | #334155,#84a816 | deco_hat_helmet plate_chrome glow_steel banner_slate
  zen | 🧘 | Zen | Three things are enough | 260 | #44546a,#cbd5e1 | layout_mono glow_mist banner_slate
  pirate_crew | 🦜 | Pirate Crew | Every hand on deck | 310 | #1f2937,#b8860b | deco_pirate badge_pirate plate_goldmix banner_storm
  arcane | 🪄 | Arcane Studies | Read the margins | 350 | #4c1d95,#a78bfa | deco_wizard glow_violet banner_ultraviolet plate_ultraviolet
  warrior | 🗡️ | Warrior’s Rest | Tomorrow, again | 300 | #7f1d1d,#94a3b8 | deco_warrior frame_lion glow_steel plate_bronze
  sunny | 🌻 | Sunny Side | Up | 330 | #fbbf24,#fff3b8 | glow_lemon banner_honey deco_hat_flower plate_peachy
  devils | 👿 | Little Devils | They did it together | 360 | #450a0a,#c084fc | deco_horns deco_emote_devil glow_crimson plate_redmix
  kitty | 🐈 | Kitty Corner | If it fits, it sits | 260 | #fdba74,#f9a8d4 | frame_cat deco_catbuddy glow_peach badge_heart
  foxden | 🦊 | Fox Den | Mind the cubs | 380 | #3a1a0a,#d8641a | banner_foxden frame_fox glow_tangerine deco_foxbuddy
  pond | 🪷 | Lily Pond | One frog, one splash | 220 | #14532d,#86efac | frame_frog deco_frogbuddy glow_fern
  foxpack | 🍁 | Fox Pack | Ears, tag, den and ring | 670 | #b4450f,#ffd9a8 | deco_ears_fox plate_foxtag banner_foxden frame_fox
  catpack | 🧶 | Cat Pack | Ears, tag, den and ring | 670 | #a1527a,#ffd8e4 | deco_ears_cat plate_cattag banner_catden frame_cat
  dolphinpack | 🐳 | Dolphin Pack | A dolphin, its tag, its cove and a fish | 780 | #04304a,#b0f0ff | deco_dolphin_orbit plate_dolphintag banner_dolphinden frame_fish
  wolfpack | 🐺 | Wolf Pack | Ears, tag, den and ring | 750 | #0f1624,#b8c8d8 | deco_ears_wolf plate_wolftag banner_wolfden frame_wolf
  bunnypack | 🥕 | Bunny Pack | Ears, tag, den and something to eat | 700 | #96607f,#fff0f4 | deco_ears_bunny plate_bunnytag banner_bunnyden deco_acc_flower
  bearpack | 🐻 | Bear Pack | Ears, tag, den and honey | 670 | #24140a,#d8a870 | deco_ears_bear plate_beartag banner_bearden glow_honey
  sharkpack | 🦈 | Shark Pack | Fins, tag, den and ring | 670 | #04141f,#7aa8bc | deco_ears_shark plate_sharktag banner_sharkden frame_shark
  owlpack | 🦉 | Owl Pack | Tufts, tag, den and ring | 670 | #14101f,#d8bc8a | deco_ears_owl plate_owltag banner_owlden frame_owl
  heart_hug | 💗 | Heart Hug | From all of us | 480 | #ec4899,#fecdd3 | banner_hearthug glow_hotpink deco_acc_heart
  graffiti | ✒️ | Wall of Fame | All six cans | 1200 | #ff2fb3,#00e5ff | glow_graffiti_pink glow_graffiti_volt glow_graffiti_ember glow_graffiti_jade glow_graffiti_ocean glow_graffiti_gold`

/**
 * Takes the colours as one text, already parted by commas, and puts it into the CSS unchanged:
 * '#fbbf24,#fff3b8' becomes linear-gradient(135deg,#fbbf24,#fff3b8). It has to stand above the
 * three lists, since they call it while the module loads and a const cannot be used before its
 * line has run.
 */
const gradient = (colors: string) => `linear-gradient(135deg,${colors})`

/**
 * Each line becomes one bundle, so an entry must not be wrapped onto a second line. The outer trim
 * removes the line break after the opening backtick; without it the first line would be empty and
 * yield a bundle with the bare id bundle_.
 */
const themed = THEMED.trim()
  .split('\n')
  .map((line): Bundle => {
    // The seven parts are told apart by position alone, and the separator includes its spaces. The
    // inner trim takes off the indentation, which would otherwise end up in the key. If a part is
    // left out, those after it move up by one: without its description, zen would have 260 as its
    // description and its colours as its price, which Number turns into NaN. An eighth part would
    // be dropped silently.
    const [key, glyph = '', name = '', desc = '', price, colors = '', items = ''] = line.trim().split(' | ')
    // For zen this gives the id bundle_zen, the price 260 and three items. Items are parted by
    // single spaces. If they were missing, the split would give a list with one empty id and not
    // an empty list.
    return {
      id: `bundle_${key}`,
      name,
      desc,
      items: items.split(' '),
      price: Number(price),
      glyph,
      css: gradient(colors),
    }
  })

/** What goes with each colour of the chibi companions: theme, glow, plate, effect. */
const COLORWAYS: Readonly<
  Record<string, readonly [theme: string, glow: string, plate: string, fx: string, colors: string]>
> = {
  pink: ['blush', 'hotpink', 'neonpink', 'petals_pink', '#ff8ac6,#ffe0ef'],
  mint: ['mint', 'mint', 'minty', 'petals_mint', '#2fbf9a,#c7f9e5'],
  sky: ['glacier', 'sky', 'skye', 'bubbles_cyan', '#3b9eff,#cfe8ff'],
  lilac: ['ultraviolet', 'lilac', 'lilac', 'stars_violet', '#9b7bea,#e9dcff'],
  peach: ['peach', 'peach', 'peachy', 'cascade_amber', '#ff9a76,#fff0dc'],
  lemon: ['citruspunch', 'lemon', 'gold', 'stardust_gold', '#e0b31f,#fff8b8'],
  rose: ['roselab', 'rose', 'rosegold', 'cascade_rose', '#d8527c,#ffc2d1'],
  aqua: ['lagoon', 'aqua', 'tidal', 'bubbles_cyan', '#12a5a0,#a8fff4'],
  cream: ['cream', 'cream', 'honey', 'petals_white', '#d9b98a,#fff8e8'],
  violet: ['ultraviolet', 'violet', 'ultraviolet', 'stars_violet', '#6a1be0,#d3b8ff'],
}

/** One for each chibi pack, in their order. */
const CHIBI_GLYPHS = `
  🍓 🥝 🫐 🍇 🍑 🍋 🍒 🐠 🥛 🍆 🌷 🍀 🦕 🪻 🥭 🌼 🌺 🐟 🐑 ☂️ 🍉 🥒 🧢 🧞 🍊 🍌 🎀 🐋 🍞 🎆 🐙 🐸 🎐 🎻 🥧 🐥 🦩 🧊 🥐 🔮
  🍣 🥦 🧿 🦄 🦁 🐝 🍎 🦚 🥯 🎟️ 🌂 🐼 ☔ 🪩 🧡 ⭐ 🍷 🐚 🥥 👾 🧁 👻 🩵 🎳 🏮 💛 🪭 🧩 🍚 🪀 🐧 🥬 ❄️ 🎼 🍤 🧀 🥊 ⛵ 🥚 🧙
  🐹 🌱 ⛄ 🪅 🥜 🌽 🪆 🩴 🍪 🎵 🐶 🥑 🛼 🪕 🏀 🎾 🧨 🤿 🦴 🎷`
  .trim()
  .split(/\s+/)

/**
 * Used for the animal in the name of a chibi pack only; its id and description keep the word as
 * decos.ts has it. An empty word stays empty.
 */
const capital = (word: string) => word.charAt(0).toUpperCase() + word.slice(1)

/**
 * Pairs each animal with each colour first and numbers the pairs afterwards. A map inside the
 * flatMap would start its count anew with every animal, but i has to run through the whole list,
 * as the id, the name and the sign depend on it. With ten colours, the second animal begins at i =
 * 10 and so at number 11. An animal or colour added anywhere but at the end of the pairs therefore
 * gives later packs other ids and signs.
 */
const chibis = CHIBI_ANIMALS.flatMap(([animal]) => CHIBI_COLORS.map((color) => ({ animal, color }))).map(
  ({ animal, color }, i): Bundle => {
    // Two colours may share parts: lilac and violet both use the ultraviolet theme and the violet
    // stars. A colour without a row here gets five empty words, which leads to items such as
    // theme_ and glow_ instead of an error. A new colour in decos.ts thus needs its row in
    // COLORWAYS as well.
    const [theme, glow, plate, fx, colors] = COLORWAYS[color] ?? ['', '', '', '', '']
    // The first pack has i = 0, the id bundle_chibi_001 and #1 in its name; the zeros keep the ids
    // in order when they are sorted as text. A mint pack holds theme_mint, glow_mint, plate_minty,
    // fx_petals_mint and the companion itself. Underscores give way to spaces only in the
    // description, since the item must match the perk's id. Past the hundredth pack the signs run
    // out and the glyph is empty.
    return {
      id: `bundle_chibi_${String(i + 1).padStart(3, '0')}`,
      name: `Chibi ${capital(animal)} ${color} #${i + 1}`,
      desc: `CHIBI PACK: ${theme} Theme + ${glow} Glow glow-text + chibi ${animal} deco (Lottie-animated) + ${plate} Plate plate + ${fx.replaceAll('_', ' ')} FX`,
      items: [`theme_${theme}`, `glow_${glow}`, `deco_lot_chibi_${animal}_${color}`, `plate_${plate}`, `fx_${fx}`],
      price: 650,
      glyph: CHIBI_GLYPHS[i] ?? '',
      css: gradient(colors),
    }
  },
)

/** A theme, a glow, a frame, a plate and an effect that belong together. */
const RIGS: readonly (readonly [key: string, glyph: string, name: string, colors: string, parts: string])[] = [
  ['ember', '🔥', 'Emberfall Rig', '#7c2d12,#ffa24d', 'ember ember emberhoop ember emberfall'],
  ['tide', '🧜‍♂️', 'Tidecaller Rig', '#0e7490,#67e8f9', 'lagoon tide tidecaller tidal prismtide'],
  ['nova', '💫', 'Nova Rig', '#2c1766,#f0abfc', 'galaxy galaxy portalborn galaxy novadrift'],
  ['bloom', '🌵', 'Full Bloom Rig', '#be185d,#ffe2f0', 'sakura blush petals blossom petals_pink'],
  ['storm', '🌩️', 'Stormcall Rig', '#1e293b,#7c6ad9', 'storm electric storm stormcall shower_azure'],
  ['ghost', '🏚️', 'Ghostlight Rig', '#39304f,#e0f2fe', 'wispwillow wisp ghost ghost ghostlight'],
  ['void', '🕳️', 'Voidwalker Rig', '#030712,#7c3aed', 'holovoid abyssal thornveil shadow voidmist'],
  ['gilt', '🏆', 'Gilt Rig', '#78350f,#fff0b3', 'gold gold seraph gold stardust_gold'],
  ['midnight', '🔭', 'Midnight Observatory', '#04061a,#fff9c9', 'twilight northstar owl midnight stars_white'],
  ['abyssal', '🦐', 'Abyssal Rig', '#0c1a3a,#3d7ea6', 'abyss abyssal shark abyss bubbles_cyan'],
  ['seraph', '🪽', 'Seraph Rig', '#d9a514,#fffbe8', 'pearl moonbeam seraph paperglow float_white'],
  ['thorn', '🥀', 'Thornveil Rig', '#1e1033,#b03a5b', 'wildberry wine thornveil wine drift_magenta'],
  ['main', '🎬', 'Main Character Rig', '#ff2a6d,#f9f002', 'cyberpunk neon lion neon sparkle_gold'],
  ['riptide', '🏄', 'Riptide Rig', '#021c2e,#2fe0c8', 'ocean ocean tidecaller ocean rain_cyan'],
  ['lantern', '🪔', 'Lantern Rig', '#8a4b14,#ffd58a', 'dawnpatrol candlelight emberhoop paperglow lantern_amber'],
  ['moon', '🌚', 'Moonrise Rig', '#475569,#e4e8ff', 'silver moonbeam koala silver stars_violet'],
  ['glacier', '🏔️', 'Glacier Rig', '#155e75,#e5f8ff', 'frost glacier glacier glacier snow_white'],
  ['magma', '🌋', 'Magma Rig', '#120202,#ff7a18', 'magma magma dragon lava embers_ember'],
  ['candy', '🍬', 'Candy Rig', '#db2777,#8ce5ff', 'candy candy unicorn candy confetti_rainbow'],
  ['verdant', '🌳', 'Verdant Rig', '#14532d,#9ccc65', 'forest fern frog forest fireflies_mint'],
  ['royal', '👑', 'Sovereign Rig', '#160b3d,#f2c14e', 'royal royal lion royal sparkle_gold'],
  ['mono', '🎹', 'Monochrome Rig', '#111113,#c9d1db', 'mono silver circuit chrome drift_mono'],
  ['honey', '🍯', 'Honeycomb Rig', '#92500e,#ffe6a0', 'honeylab honey bee honey wisp_gold'],
  ['frostfire', '☄️', 'Frostfire Rig', '#a3122f,#8fd8ff', 'crimson frostbite phoenix frostmix hail_azure'],
]

/**
 * A rig names its five parts without their kinds, so the order in the text decides what each word
 * means. In the nova rig, galaxy stands three times, for the theme, the glow and the plate.
 */
const rigs = RIGS.map(([key, glyph, name, colors, parts]): Bundle => {
  // Nothing steps in for a part that is left out: with four words, fx would be undefined and the
  // item would read fx_undefined.
  const [theme, glow, frame, plate, fx] = parts.split(' ')
  // The ember rig becomes theme_ember, glow_ember, frame_emberhoop, plate_ember and fx_emberfall.
  // What the description calls a ring is the perk of the kind frame.
  return {
    id: `bundle_forge_${key}`,
    name,
    desc: `FORGE RIG: ${theme} Theme + ${glow} Glow + ${frame} Ring + ${plate} Plate + ${fx} FX`,
    items: [`theme_${theme}`, `glow_${glow}`, `frame_${frame}`, `plate_${plate}`, `fx_${fx}`],
    price: 700,
    glyph,
    css: gradient(colors),
  }
})

/**
 * Themed bundles come first, then the chibi packs, then the rigs, each in the order of its own
 * list. Nothing is sorted or cleared of duplicates on the way. The rules that each bundle has at
 * least three items, none of them twice, and an id of its own are kept by catalogue.test.ts.
 */
export const BUNDLES: readonly Bundle[] = [...themed, ...chibis, ...rigs]
