/** How an idea becomes an item of the shop: staff has it made, or the month does for the best three. */
import { monthKey } from '../../common/calendar.ts'
import type { Perk, PerkKind } from '../../common/perks/perk.ts'
import { type IdeaKind, ideaGlyph, ideaHash, ideaScore, type ShopIdea } from '../../common/shop-ideas.ts'
import { chance } from '../core/ids.ts'
import type { World } from '../core/world.ts'
import { customPerks } from '../people/catalogue.ts'

declare module '../../common/records/store.ts' {
  interface Store {
    ideas?: ShopIdea[]
    /** The month whose best ideas were made already. */
    ideaMonth?: string
  }
}

const HOUR = 60 * 60 * 1_000
const PRICE = 500
/** Perks that people of a world may make in all. */
export const MOST_PERKS = 200
const MADE_MONTHLY = 3

const BECOMES: Partial<Record<IdeaKind, PerkKind>> = {
  banner: 'banner',
  background: 'banner',
  theme: 'banner',
  glow: 'glow',
}

const GRADIENTS = [
  ...['#ff6a00, #ee0979', '#7F00FF, #E100FF', '#00c6ff, #0072ff', '#43e97b, #38f9d7', '#fa709a, #fee140'],
  '#30cfd0, #330867',
]

function looks(kind: PerkKind, hash: number) {
  if (kind === 'banner') return `linear-gradient(135deg, ${GRADIENTS[hash % GRADIENTS.length]})`
  return kind === 'glow' ? `hsl(${hash % 360}, 90%, 65%)` : ''
}

/** Makes the item, unless there is one or the shelf is full. */
export function makeIdeaPerk(world: World, idea: ShopIdea, by: string): Perk | undefined {
  const shelf = customPerks(world)
  if (idea.perkId || shelf.length >= MOST_PERKS) return undefined
  const words = idea.text.slice(0, 60)
  const kind = BECOMES[idea.kind] ?? 'deco'
  const perk: Perk = {
    id: `cpk_${chance(8)}`,
    kind,
    name: idea.text.slice(0, 40),
    desc: `Community pick ${monthKey()} by @${idea.username || '?'} — suggested as “${words}”`,
    glyph: ideaGlyph(words),
    css: looks(kind, ideaHash(idea.kind + words)),
    price: PRICE,
    autoMade: true,
    fromIdea: idea.id,
  }
  shelf.push(perk)
  Object.assign(idea, { status: 'made', perkId: perk.id, madeMonth: monthKey(), madeBy: by })
  world.save()
  return perk
}

/** Once in a month the three best ideas are made, those that staff picked before all others. */
function ideaSweep(world: World) {
  const { store } = world
  if (store.ideaMonth === monthKey()) return
  const isPicked = ({ status }: ShopIdea) => Number(status === 'picked')
  const best = (store.ideas ?? [])
    .filter(({ status, perkId, votes }) => status !== 'made' && !perkId && votes.length)
    .toSorted((a, b) => isPicked(b) - isPicked(a) || ideaScore(b) - ideaScore(a))
  const made = best.slice(0, MADE_MONTHLY).flatMap((idea) => makeIdeaPerk(world, world.handOut(idea), 'auto') ?? [])
  if (made.length) console.log(`[ideas] monthly picks manufactured: ${made.map(({ name }) => name).join(', ')}`)
  store.ideaMonth = monthKey()
  world.save()
}

export function ideaPerks(world: World) {
  world.every('shop ideas', HOUR, () => ideaSweep(world))
  world.after('shop ideas', 90_000, () => ideaSweep(world))
}
