/** Profile banners that are gradients. */
import { type Perk, rows } from './perk.ts'

/**
 * The order counts, because catalogue.ts deals these out by position: its first run of banners
 * takes nebula to matrix, its second crimson to mint. An entry put in the middle pushes those
 * after it along. The runs of banners there add up to 72, as many as stand here, so one more at
 * the end appears in the catalogue only once a run is made longer.
 */
const BANNERS = rows(`
  nebula #1b1147 #7a3fd0 #f062a8, sunset #3a1c71 #d76d77 #ffaf7b, ocean #05223f #1487b8 #63dbd2,
  matrix #020d05 #0b5a26 #25d366, crimson #2b0610 #a3122f #ff5a5f, ultraviolet #1a0638 #6a1be0 #c86bff,
  gold-rush #3d2503 #c98a12 #ffe08a, mint #0d3b33 #2fbf9a #c7f9e5, aurora #071a33 #14b8a6 #a78bfa moving,
  lava #1c0502 #d6340b #ffb13b moving, rose #4a1230 #d8527c #ffc2d1, lagoon #04303a #12a5a0 #9af0cf,
  velvet #23051f #70194f #b84a84, ember-glow #240d05 #b5471b #ffa24d, midnight #04061a #16215a #3c53b8,
  candyland #ff8ac6 #b794ff #8ce5ff, forest #0a1f12 #2c6e3b #9ccc65, storm #10151f #3c4c66 #91a7c4,
  peach #ff9a76 #ffc7a8 #fff0dc, grape #1e0b3a #5d2a9e #b57bee, glacier #0f3550 #5fb3d9 #e5f8ff,
  volcano #140606 #7f1d1d #fb923c, nebula2 #090a2e #4c2fb5 #23c4e8 moving, prism #ff5f8f #ffd166 #4cc9f0 moving,
  ghost-lights #06141a #2f7f79 #c9fff0 moving, tide #032b43 #1b6ca8 #7fd8e8 moving, neon-city #0a0326 #e0218a #16e0e8,
  cyberpunk #0d0221 #ff2a6d #f9f002, dragonfire #1a0303 #c81d11 #ffc247, mermaid #06364a #22b5a7 #d08bf0,
  bubblegum2 #ff6fb5 #ff9fd0 #ffe0ef, toxic2 #0b1a02 #5fae0b #d4ff3a, royal-gold #160b3d #4a2fa8 #f2c14e,
  crimson-wave #300710 #c21f3f #ff9a8b, galaxy #05030f #2c1766 #8b5cf6, miami #ff5fa2 #ff9966 #35d0ba,
  lightning #0a0f2c #3550c9 #f6f3a6 moving, fireworks #0b0a24 #d1317a #ffd25e moving,
  northern #03131f #0f8f7d #76f2a8 moving, solar #2e0d00 #f26b0f #ffe169 moving, underworld #08040c #3b1140 #7d1f4f,
  celestial #0d1440 #5366c9 #e9dcff, autumn #3a1605 #b4541a #f0a93b, mermaid-song #0a2a4d #3a86c8 #f3a6d8,
  eclipse #020203 #2a1a2e #ff8c42 moving, galaxy2 #0a0420 #5b21b6 #f0abfc moving, haunted #0a0d12 #39304f #7fae7a,
  frost-moon #0b1730 #44689e #e3efff, taffy #ff9ecf #ffd0a6 #a6e3ff, slate #111722 #334155 #7b8aa0,
  honey #4a2a04 #d99a1c #ffe6a0, dusk #1d1637 #6b4b8a #f0a07c, dawn #33406e #e28b8b #ffe0b0,
  riptide #021c2e #0e6f8f #2fe0c8, arctic #1c3d5a #8cc7e0 #ffffff, magma #120202 #a81c07 #ff7a18 moving,
  reef #053b50 #ff7f6e #ffd6a0, meadow #17401f #6dae3c #f2e86d, noir #050507 #1f1f26 #5a5a68,
  comet #050a20 #2d5fb8 #d7f0ff moving, mirage #7a3b1a #e8a35c #a8e0d8 moving, twilight #120f33 #5a3d91 #e87fa0 moving,
  bloom #5a1646 #e66aa8 #ffe2f0, falls #08303f #3f9fc2 #dff7ff moving, polar #0c2340 #4f8fc0 #f0fbff,
  hearth #2a0d04 #b3541e #ffd08a moving, bloom2 #3f6b3a #f29cc3 #fff3c9, shower #22364f #6b95c4 #d6e8f7 moving,
  veil #0c1330 #6f86c9 #eef2ff, frostfall #0a1e36 #69a9dc #ffffff moving, evernight #010108 #131a4f #5a3f9e,
  gilded #1d1404 #b8860b #fff0b3 moving`)

/**
 * Sorts the values of each row by what they look like and not by where they stand, so the word
 * moving may come before or after the colours.
 */
export const banners: readonly Perk[] = BANNERS.map(({ key, name, values }) => {
  const moves = values.includes('moving')
  // Only what starts with # may reach the gradient, as the word moving would make the CSS invalid.
  // Aurora keeps three colours and becomes linear-gradient(135deg,#071a33,#14b8a6,#a78bfa).
  const colors = values.filter((value) => value.startsWith('#'))
  // Spreading false adds nothing, so a banner that stands still has no anim key at all, rather
  // than one that says false.
  return {
    id: `banner_${key}`,
    kind: 'banner',
    name: `${name} Banner`,
    desc: moves ? `ANIMATED ${name.toLowerCase()} over your profile` : `${name} colours over your profile`,
    css: `linear-gradient(135deg,${colors.join(',')})`,
    ...(moves && { anim: true }),
  }
})
