/** What members may propose for the shop, and the styles that their effects and plates can take. */

export const PROPOSAL_KINDS = ['deco', 'banner', 'frame', 'effect', 'plate'] as const
export type ProposalKind = (typeof PROPOSAL_KINDS)[number]

export const FORGE_EFFECTS = ['novadrift', 'voidmist', 'emberfall', 'starshower', 'prismtide', 'ghostlight'] as const
export const FORGE_PLATES = ['current', 'nightmarket', 'deepfield', 'bloombind', 'paperglow', 'stormcall'] as const

/** Art for a ring: an upload that moves or stands still. */
export const RING_ART = /^\/uploads\/[^?#]+\.(gif|png|webp|apng|webm|jpe?g)([?#].*)?$/i

export interface ShopProposal {
  id: string
  userId: string
  /** The proposer's name then. */
  by: string
  name: string
  kind: ProposalKind
  /** The animation of a decoration or banner, the picture of a frame, or the style of an effect or plate. */
  path?: string
  art?: string
  template?: string
  status: 'pending' | 'rejected' | 'listed'
  at: string
  /** The proposer says that the art is theirs, or free to use. */
  rights: true
  /** Once it is on sale. */
  perkId?: string
  price?: number
}
