/** Shapes, sizes and motions that an avatar, a nameplate and a profile can have. */

export const AVATAR_SHAPES = [
  'circle',
  'square',
  'rounded',
  'oval',
  'pill',
  'arch',
  'squircle',
  'blob',
  'hexagon',
  'diamond',
  'pentagon',
  'triangle',
  'star',
  'octagon',
  'shield',
  'gem',
  'cross',
  'trapezoid',
  'parallelogram',
  'leaf',
  'teardrop',
  'burst',
  'flower',
  'moon',
] as const

/** Each size with the avatar's edge on a profile, in pixels. */
export const AVATAR_SIZE_PX = { XS: 56, S: 72, M: 92, L: 120, XL: 150, XXL: 190, JUMBO: 220 } as const
export const AVATAR_SIZES = Object.keys(AVATAR_SIZE_PX) as (keyof typeof AVATAR_SIZE_PX)[]

export const AVATAR_FX = ['spin', 'pulse', 'wobble', 'bounce', 'shake', 'glow'] as const
/** Premium motions, with the Avatar FX tier that each needs. */
export const AVAFX_TIER = { halo: 1, trail: 1, rainbow: 2, zoom: 2, flip: 3, glitch: 3 } as const

export const PLATE_SIZES = ['S', 'M', 'L'] as const
export const PLATE_POSITIONS = ['name', 'top', 'bottom'] as const

/** The profile card's width in pixels, and its greatest height in percent of the window's. */
export const PROFILE_SIZE_PX = { S: 440, M: 560, L: 680, XL: 800 } as const
export const PROFILE_SIZE_VH = { S: 70, M: 88, L: 92, XL: 94 } as const
export const PROFILE_SIZES = Object.keys(PROFILE_SIZE_PX) as (keyof typeof PROFILE_SIZE_PX)[]
