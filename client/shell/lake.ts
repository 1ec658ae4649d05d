/** The picture behind the log-in: a bolt standing on still water at night. */
import { html, svg } from 'lit-html'

/** Looks like chance, and is the same every time. */
const spread = (seed: number) => Math.abs((Math.sin(seed * 12.9898) * 43_758.5453) % 1)

/**
 * The seeds run over 1–80, 200–279 and 400–479, so no star reuses a number for its place and its
 * size. The power of 1.4 draws stars towards the top: a spread of 0.5 gives about 163 instead of
 * 215. Sizes lie between 0.4 and 1.3.
 */
const stars = Array.from({ length: 80 }, (_, i) => ({
  x: spread(i + 1) * 1440,
  y: spread(i + 200) ** 1.4 * 430,
  size: 0.4 + spread(i + 400) * 0.9,
}))

/** A range of hills from edge to edge: a few long waves with small rough ones on top. */
function ridge(seed: number, top: number, height: number) {
  // 121 points make 120 steps of 12 units, which ends exactly at 1440, the right edge of the
  // picture.
  const points = Array.from({ length: 121 }, (_, i) => {
    const long = Math.sin(i / 13 + seed) * 0.5 + Math.sin(i / 6.1 + seed * 3) * 0.26
    // The long waves reach at most 0.76 either way and the rough ones 0.06, so a ridge stays
    // within 0.82 of `height` around `top`. The near hills, with 548 and 14, lie between about
    // 536.5 and 559.5, just above the water at 560.
    const y = top + height * (long + (spread(seed * 7 + i) - 0.5) * 0.12)
    return `${i * 12} ${y.toFixed(1)}`
  })
  // The foot lies at 562, two units below the waterline, and the water is painted later over it,
  // so no gap shows between them.
  return `M0 562L${points.join('L')}L1440 562Z`
}

/**
 * Drawn upright and, through `lake-mirrored`, upside down. The two transforms belong to this
 * outline: its lowest point, 113 355, lands at about 107 344 upright and 108 5 mirrored, so both
 * tips meet at the waterline. Another outline needs other numbers there.
 */
const BOLT = 'M203 28 158 185H255L113 355 138 219H37Z'

/**
 * The slices reach from -100 to 460, wider than the mirrored bolt, so moving it up to 8 units
 * aside cuts nothing off.
 */
const LEFT = -100
const WIDTH = 560

/** The bolt's light on the water: level slices, each a little aside, further apart and fainter the deeper they lie. */
const reflection = Array.from({ length: 18 }, (_, i) => {
  const y = 2 + i * 14.2 + i * i * 0.11
  // Shrinks from 10.5 to 2 over the 18 slices while the gap below each grows from about 3.8 to
  // over 15. At 21 slices the height would reach zero, and the opacity even earlier, at the
  // twentieth.
  const height = 10.5 - i * 0.5
  // Position and size equal the viewBox, so each inner svg is a window at unchanged scale that
  // clips the mirrored bolt to one slice.
  return svg`
    <svg x=${LEFT} y=${y} width=${WIDTH} height=${height} viewBox="${LEFT} ${y} ${WIDTH} ${height}" opacity=${0.95 - i * 0.05}>
      <use class="bolt" href="#lake-mirrored" x=${(spread(i + 60) - 0.5) * 16}></use>
    </svg>`
})

/**
 * Later shapes cover earlier ones, so the order from sky to reflection matters. The ids are fixed,
 * which allows one lake in a document.
 */
export const lake = () => html`
  <svg class="lake" viewBox="0 0 1440 900" preserveAspectRatio="xMidYMid slice" aria-hidden="true">
    <defs>
      <linearGradient id="lake-bolt" x2="0" y2="1">
        <stop class="bolt-top"></stop>
        <stop class="bolt-middle" offset=".48"></stop>
        <stop class="bolt-foot" offset="1"></stop>
      </linearGradient>
      <linearGradient id="lake-sky" x2="0" y2="1">
        <stop class="sky-top"></stop><stop class="sky-middle" offset=".3"></stop><stop class="sky-low" offset=".6"></stop>
      </linearGradient>
      <linearGradient id="lake-water" x2="0" y2="1"><stop class="water-far"></stop><stop class="water-near" offset=".9"></stop></linearGradient>
      <radialGradient id="lake-glow"><stop class="glow"></stop><stop class="glow-end" offset="1"></stop></radialGradient>
      <radialGradient id="lake-shine"><stop class="shine"></stop><stop class="shine-end" offset="1"></stop></radialGradient>
      <linearGradient id="lake-line">
        <stop class="shine-end" offset=".18"></stop><stop offset=".38" stop-color="#fff" stop-opacity=".9"></stop>
        <stop offset=".56" stop-color="#fff" stop-opacity=".9"></stop><stop class="shine-end" offset=".8"></stop>
      </linearGradient>
      <clipPath id="lake-above"><rect width="1440" height="560"></rect></clipPath>
      <filter id="lake-soft" x="-10%" width="120%"><feGaussianBlur stdDeviation="3 0"></feGaussianBlur></filter>
      <path id="lake-mirrored" d=${BOLT} transform="matrix(.95 0 .12 -.78 -42 282)"></path>
    </defs>
    <rect fill="url(#lake-sky)" width="1440" height="900"></rect>
    <ellipse cx="690" cy="330" rx="560" ry="400" fill="url(#lake-glow)"></ellipse>
    <g class="stars">${stars.map(({ x, y, size }) => svg`<circle cx=${x} cy=${y} r=${size}></circle>`)}</g>
    <path class="hill far" d=${ridge(5.2, 446, 34)}></path>
    <path class="hill" d=${ridge(2.1, 548, 14)}></path>
    <rect fill="url(#lake-water)" y="560" width="1440" height="340"></rect>
    <ellipse cx="650" cy="560" rx="420" ry="52" fill="url(#lake-shine)"></ellipse>
    <rect y="559" width="1440" height="1.6" fill="url(#lake-line)"></rect>
    <g clip-path="url(#lake-above)"><path class="bolt" d=${BOLT} transform="translate(552 216) scale(.95 .97)"></path></g>
    <g transform="translate(552 562)" filter="url(#lake-soft)">${reflection}</g>
  </svg>`
