/** Where on a profile each kind of perk is worn. */
import type { Perk } from '../../common/perks/perk.ts'
import type { SelfUser } from '../../common/records/user.ts'
import { lotFile } from '../people/lottie.ts'

const WORN = ['banner', 'glow', 'deco', 'plate', 'effect', 'layout'] as const
type Worn = (typeof WORN)[number]
export const fieldOf = ({ kind }: Perk): Worn | undefined => WORN.find((own) => own === kind)

/** What wearing it would change; nothing for what is not worn. */
export function changeFor(perk: Perk, on: boolean): Partial<SelfUser> | undefined {
  const { kind, id, css, art } = perk
  if (kind === 'frame') return art ? { frameUrl: on ? art : '' } : { frame: on ? css : '' }
  if (kind === 'lottie') return { lottie: on ? lotFile(id) : '' }
  const field = fieldOf(perk)
  return field && { [field]: on ? id : '' }
}
