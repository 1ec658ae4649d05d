/** Proposals: members offer art of their own for the shop, and staff put it on sale or don't. */
import { basename } from 'node:path'
import {
  FORGE_EFFECTS,
  FORGE_PLATES,
  PROPOSAL_KINDS,
  type ProposalKind,
  RING_ART,
  type ShopProposal,
} from '../../common/forge.ts'
import type { Perk } from '../../common/perks/perk.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { chance, now } from '../core/ids.ts'
import { userById } from '../core/look-ups.ts'
import { fields, raw, text, whole } from '../core/read.ts'
import { attempt, type World } from '../core/world.ts'
import { bare, fileOf, sizeOf } from '../messages/media/files.ts'
import { customPerks } from '../people/catalogue.ts'
import { isStaff } from '../people/staff.ts'
import { givePerks } from '../wallet/classes.ts'
import { rewardDiamonds } from '../wallet/earning.ts'
import { MOST_PERKS } from './idea-perks.ts'
import { animationFile, dropAnimation, LOTTIES } from './lottie-files.ts'

const MOST_PENDING = 3
const MOST_SHOWN = 100
const BOUNTY = 250
const USUAL_PRICE = 400

type Given = Readonly<Record<string, unknown>>
/**
 * Which of the three is set depends on the kind: path for deco and banner, art for frame, template
 * for effect and plate.
 */
type Art = Pick<ShopProposal, 'path' | 'art' | 'template'>

async function ring(world: World, given: Given): Promise<Art> {
  const address = raw(given.art, 500)
  if (!RING_ART.test(address))
    refuse(400, 'Upload your ring art first (Share/Uploads — GIF, APNG, WebM or PNG), then paste its /uploads/ URL')
  const art = bare(address)
  // Uploads lie side by side: an address with further folders names none of them.
  if (art !== `/uploads/${basename(art)}` || !(await sizeOf(fileOf(world, art))))
    refuse(410, 'Art file not found on this world — upload it here first')
  return { art }
}

function style(given: Given, kind: 'effect' | 'plate'): Art {
  const known: readonly string[] = kind === 'effect' ? FORGE_EFFECTS : FORGE_PLATES
  // Compared strictly with the known names, so a missing or non-string template matches none and
  // is refused.
  const template = known.find((own) => own === given.template)
  return { template: template ?? refuse(400, `${kind} template must be one of: ${known.join(', ')}`) }
}

async function animation(world: World, me: User, given: Given): Promise<Art> {
  const address = raw(given.path, 500)
  // No slash is allowed in the file name, so it can't point into a further folder; a query or
  // fragment may follow.
  if (!/^\/uploads\/lottie\/[\w.-]+\.json([?#].*)?$/i.test(address))
    refuse(400, 'Propose one of YOUR imported/studio Lotties')
  const path = bare(address)
  // What follows the LOTTIES prefix is the name under which lottieFiles lists the file as f.
  const name = path.slice(LOTTIES.length)
  if (!me.lottieFiles?.some(({ f }) => f === name)) refuse(403, 'That file is not yours')
  // The list can outlive the file, so the file itself is looked for as well.
  if (!(await sizeOf(animationFile(world, name)))) refuse(410, 'File is gone (pruned?) — import again')
  return { path }
}

function artOf(world: World, me: User, kind: ProposalKind, given: Given): Art | Promise<Art> {
  if (kind === 'frame') return ring(world, given)
  return kind === 'effect' || kind === 'plate' ? style(given, kind) : animation(world, me, given)
}

const GLYPHS = { deco: '💫', banner: '🖼️', frame: '⭕', effect: '✨', plate: '🪧' } as const

/**
 * Turns the art into what the perk needs to be drawn: a banner puts its path into css, a deco
 * carries it as lot, and an effect or plate uses its template name as css.
 */
function looks({ kind, path, art, template }: ShopProposal): Partial<Perk> {
  if (kind === 'banner') return { css: `url("${path}") center/cover`, anim: true }
  if (kind === 'frame') return { css: 'forgecustom', art }
  return kind === 'deco' ? { css: 'bubble', lot: path } : { css: template }
}

const perkFrom = (proposal: ShopProposal, price: number): Perk => {
  const { kind, name, by } = proposal
  return {
    id: `cuh_${Date.now().toString(36)}${chance(4)}`,
    kind,
    name,
    desc: `Community ${kind} by @${by} — outside pick, safety-checked on import`,
    glyph: GLYPHS[kind],
    price,
    community: true,
    by,
    ...looks(proposal),
  }
}

/** Who made it gets it, with something for the work. */
function thank(world: World, maker: User, perkId: string) {
  // Given straight to the maker, so no price is charged; the bounty comes on top.
  givePerks(maker, [perkId])
  rewardDiamonds(world, maker, BOUNTY, `forge:bounty:${perkId}`)
}

export function proposals(world: World) {
  const { http } = world
  const all = () => world.store.shopProps ?? []

  http.post('/api/shop/proposals', async ({ me, body }) => {
    const given = fields(body)
    const kind =
      PROPOSAL_KINDS.find((own) => own === given.kind) ??
      refuse(400, 'kind must be deco, banner, frame, effect, or plate')
    const name = text(given.name, 40)
    if (name.length < 3) refuse(400, 'Name it (3-40 chars, your @name is credited)')
    const art = await artOf(world, me, kind, given)
    // Only animations have a path, and those were already matched to the caller's own files; the
    // other kinds need rights to be exactly true.
    if (!art.path && given.rights !== true) refuse(400, 'Confirm it is YOUR art or freely licensed (rights:true)')
    // Counted after the art check, the only wait in this route. From here to the store nothing is
    // awaited, so requests at the same moment can't slip past the limit or the duplicate check.
    const pending = all().filter(({ status }) => status === 'pending')
    if (pending.filter(({ userId }) => userId === me.id).length >= MOST_PENDING)
      refuse(429, `${MOST_PENDING} pending proposals max`)
    // Templates are compared within their kind. Otherwise path and art must both agree, whatever
    // the kind, so one animation can't be pending as deco and banner at once.
    const isSame = (own: ShopProposal) =>
      art.template ? own.kind === kind && own.template === art.template : own.path === art.path && own.art === art.art
    if (pending.some(isSame)) refuse(409, 'Already proposed')
    const id = `prop_${Date.now().toString(36)}${chance(4)}`
    const made = { id, userId: me.id, by: me.username, name, kind, ...art }
    const proposal: ShopProposal = { ...made, status: 'pending', at: now(), rights: true }
    world.store.shopProps = [...all(), proposal]
    world.save()
    return { ok: true, proposal }
  })

  http.get('/api/shop/proposals', ({ me }) => {
    if (!isStaff(world, me.id)) refuse(403, 'staff only')
    // The newest hundred, newest first; slice makes a copy, so reversing leaves the stored order
    // alone.
    return { proposals: all().slice(-MOST_SHOWN).reverse() }
  })

  async function reject(proposal: ShopProposal) {
    proposal.status = 'rejected'
    world.save()
    const file = proposal.path?.slice(LOTTIES.length)
    // The file is dropped only if its maker no longer lists it. Rings, effects and plates have no
    // path and so no file to drop here.
    const isKept = userById(world, proposal.userId)?.lottieFiles?.some(({ f }) => f === file)
    if (file && !isKept) await dropAnimation(world, file)
    return { ok: true }
  }

  http.post('/api/shop/proposals/:id/decide', ({ me, params, body }) => {
    if (!isStaff(world, me.id)) refuse(403, 'staff only')
    // Only pending ones are found, so a decision is final: a second one gets a 404.
    const found = all().find(({ id, status }) => id === params.id && status === 'pending')
    const proposal = world.handOut(found ?? refuse(404, 'proposal not found'))
    const { approve, price } = fields(body)
    // Any falsy approve, a missing one included, rejects.
    if (!approve) return reject(proposal)
    const shelf = customPerks(world)
    if (shelf.length >= MOST_PERKS) refuse(409, `Community shelf full (${MOST_PERKS})`)
    // A missing or 0 price becomes 400 before it is read as a whole number.
    const perk = perkFrom(proposal, whole(price || USUAL_PRICE, 50, 5_000, USUAL_PRICE))
    shelf.push(perk)
    Object.assign(proposal, { status: 'listed', perkId: perk.id, price: perk.price })
    const maker = userById(world, proposal.userId)
    // The maker may have been erased by now; the perk is listed all the same, and nobody is
    // thanked.
    if (maker && !maker.bot) attempt(world, 'thank a maker', () => thank(world, maker, perk.id))
    world.save()
    return { ok: true, perk }
  })
}
