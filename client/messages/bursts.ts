/** A little confetti for happy messages. */
import { isStill } from '../page/settings.ts'
import { S } from '../page/state.ts'
import { lsGet } from '../page/storage.ts'
import { themeDef } from '../page/theme.ts'

/**
 * Decides from a text whether confetti falls, and builds it as one hidden-from-readers element
 * that removes itself. Paw words are looked for first and bring paw glyphs whatever the theme;
 * other happy words take the glyphs of the theme's genre, or the common ones when it has none.
 */
const PARTY = /🎉|🥳|🎊|🎆|🎂|🍾/u
/**
 * The lookarounds keep words whole: "wow" counts, "wowed" does not.
 */
const HYPE =
  /(?<!\w)(yays?|woohoo|wo{3,}|congrats|congratulations|ggs?|wow|omg|let'?s go|lfg|hype|pog+|yatta|booyah)(?!\w)/iu
const PAWS = /🐾|(?<!\w)(paws?|kitty|kitten|meow|nya+|cats?)(?!\w)/iu

const PARTY_GLYPHS = ['🎉', '🎊', '✨', '🥳', '⭐']
const PAW_GLYPHS = ['🐾', '💗', '🌸', '✨', '🎀']
/** Some kinds of themes have their own. */
const GLYPHS: Readonly<Record<string, readonly string[]>> = {
  Girly: PAW_GLYPHS,
  Dragon: ['🔥', '🐉', '✨', '💥', '⭐'],
  Prism: ['🌈', '✨', '⭐', '💎', '🎉'],
  Holo: ['✨', '💎', '⭐', '🌟', '💠'],
}
const COUNT = 24
const LASTS = 1_800

export function burstOnSend(content: string) {
  const paws = PAWS.test(content)
  if (lsGet('bm_bursts') === '0' || !(paws || PARTY.test(content) || HYPE.test(content))) return
  if (isStill()) return
  const glyphs = paws ? PAW_GLYPHS : (GLYPHS[themeDef(S.settings.theme ?? 'dark').genre] ?? PARTY_GLYPHS)
  const burst = Object.assign(document.createElement('div'), { className: 'burst', ariaHidden: 'true' })
  for (let i = 0; i < COUNT; i++) {
    // Glyphs take turns: with five, the 24 pieces hold the first four five times and the last four
    // times.
    const glyph = Object.assign(document.createElement('i'), { textContent: glyphs[i % glyphs.length] ?? '' })
    glyph.style.left = `${4 + Math.random() * 92}%`
    glyph.style.animationDelay = `${Math.random() * 0.35}s`
    burst.append(glyph)
  }
  document.body.append(burst)
  setTimeout(() => burst.remove(), LASTS)
}
