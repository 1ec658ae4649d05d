/** Companions: how they look, and how they grow with what their owner writes. */

export const PET_KINDS: Readonly<Record<string, string>> = { pet_cat: '🐱', pet_dog: '🐶', pet_dragon: '🐲' }

/** Experience from which each level begins. */
export const PET_LEVELS = [0, 50, 150, 350, 700, 1_200] as const
export const MOST_XP = 5_000

export const petLevel = ({ xp = 0 }: { xp?: number }) => PET_LEVELS.findLastIndex((from) => xp >= from)
