/** Animations to wear around an avatar: families that come in several colours each. */
import type { Perk } from './perk.ts'

/**
 * The sign that an animation shows in place of a picture of its own. The keys are at the same time
 * the only categories that a family may name, and they go word for word into ids and descriptions.
 */
const GLYPHS = { anime: '⛩️', game: '🎮', random: '🎲' } as const
type Category = keyof typeof GLYPHS

/** A variant that costs something else than its family names its price. */
const FAMILIES: readonly (readonly [Category, family: string, name: string, price: number, variants: string])[] = [
  ['anime', 'sakura', 'Sakura Storm', 300, 'pink love candy blush berry rose pearl flame:150'],
  ['anime', 'speed', 'Speedlines', 450, 'neon volt crimson azure gold violet frost ember'],
  ['anime', 'chakra', 'Chakra Aura', 300, 'fire ember blaze inferno sun blood sunset magma'],
  ['anime', 'bolt', 'Lightning Strike', 150, 'storm judge sky volt ice gold violet ember'],
  ['anime', 'ring', 'Energy Ring', 150, 'nova halo echo tide solar lunar prism void'],
  ['anime', 'slash', 'Slash', 150, 'crimson azure gold violet ember frost lime rose'],
  ['anime', 'starburst', 'Star Burst', 300, 'gold pink ice:450 violet ember:450 mint:450 sky rose'],
  ['anime', 'moon', 'Moon Glow', 150, 'pearl gold blood frost violet aqua ember rose'],
  ['anime', 'flutter', 'Flutter', 150, 'pink sky gold mint violet ember frost grape'],
  ['anime', 'rain', 'Rain Lines', 450, 'storm neon ember frost acid rose gold mint'],
  ['anime', 'snow', 'Snowfall', 450, 'kawaii pearl sky lilac:300 mint rose'],
  ['anime', 'pulse', 'Heartbeat', 150, 'heart fire volt ocean gold grape'],
  ['anime', 'drake', 'Serpent Drake', 450, 'ember jade blood storm gold shadow frost rose'],
  ['game', 'coin', 'Coin Spin', 450, 'gold silver copper neon ice fire mint rose'],
  ['game', 'power', 'Power Up', 150, 'star flame frost volt shadow bloom'],
  ['game', 'boom', 'Boom', 450, 'fire ice volt shadow candy geo'],
  ['game', 'portal', 'Portal', 450, 'arcane frost ember void tide gold'],
  ['game', 'loot', 'Loot Sparkle', 450, 'gems:300 gold:300 frost candy shadow ember'],
  ['game', 'potion', 'Potion', 300, 'mint ember frost grape'],
  ['game', 'trophy', 'Trophy', 150, 'gold silver fire frost'],
  ['random', 'paws', 'Paws', 300, 'pink sky mint gold lilac candy'],
  ['random', 'hearts', 'Hearts', 450, 'rose candy ember frost gold sky'],
  ['random', 'bubbles', 'Bubbles', 300, 'aqua pearl rose mint gold frost:450'],
  ['random', 'notes', 'Music Notes', 450, 'neon gold rose frost grape sky'],
  ['random', 'candy', 'Candy Orbit', 300, 'swirl mint:450 berry frost gold grape'],
  ['random', 'ghost', 'Ghost', 150, 'pearl mint lilac ember frost gold'],
  ['random', 'crown', 'Crown', 150, 'gold rose frost violet ember mint'],
  ['random', 'balloon', 'Balloon', 150, 'rose sky mint gold grape'],
  ['random', 'steam', 'Steam', 150, 'coffee matcha berry cocoa mint'],
  ['random', 'bloom', 'Bloom', 300, 'rose sakura sun frost grape sky'],
  ['random', 'dice', 'Dice', 150, 'neon crimson'],
]

/**
 * Makes one perk of each variant, family by family and in the order of the words. The catalogue
 * takes this list whole as a pack, so a new variant needs no change to its runs, though the total
 * in catalogue.test.ts has to follow. Exactly one space parts two variants: a second would make a
 * perk with an empty variant.
 */
export const animations: readonly Perk[] = FAMILIES.flatMap(([category, family, name, usual, variants]) =>
  variants.split(' ').map((entry): Perk => {
    // In sakura, 'flame:150' gives the text 150, while 'pink' has no second part, so the default
    // steps in with the family's 300.
    const [variant, price = usual] = entry.split(':')
    // Words such as gold and ember recur in many families, so the id carries category and family
    // too, as in lot_anime_sakura_flame. Number makes the written price a number and leaves the
    // usual one unchanged.
    return {
      id: `lot_${category}_${family}_${variant}`,
      kind: 'lottie',
      name: `${name} ${variant}`,
      desc: `ANIMATED Lottie deco (${category})`,
      glyph: GLYPHS[category],
      price: Number(price),
    }
  }),
)
