/** The forge: members design rings, effects and plates, and staff put the best on sale. */
import { html, nothing } from 'lit-html'
import { repeat } from 'lit-html/directives/repeat.js'
import { FORGE_EFFECTS, FORGE_PLATES, type ProposalKind, RING_ART, type ShopProposal } from '../../common/forge.ts'
import { api, path } from '../page/api.ts'
import { fieldsOf, fill, typedAt } from '../page/fields.ts'
import { iconButton } from '../page/icons.ts'
import { attempt, toast } from '../page/notices.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { face } from '../people/avatar.ts'
import { lottieSlot } from '../people/lottie.ts'
import { onPlate } from '../people/wearing.ts'
import { frameArt } from '../people/worn.ts'
import { isStaff } from '../places/rights.ts'
import { uploadButton } from '../profiles/upload-button.ts'
import { profileEffect } from '../profiles/worn-profile.ts'
import { stock } from './stock.ts'

/**
 * Holds both ends of community designs: a panel where a member composes and submits a piece, and a
 * list where staff approve or reject pending ones. Kind, template and ring art live in a
 * module-level draft that feeds the sample, while the name and the rights tick are read from the
 * page on submitting. Plain variables announce nothing, so whoever changes the draft or the
 * proposals must call repaint. Submitting and deciding both reload the proposals, and approving
 * reloads the stock as well.
 */
const KINDS = [
  ['frame', 'Ring frame (your GIF/PNG art)'],
  ['effect', 'Profile effect (motion template)'],
  ['plate', 'Nameplate (motion template)'],
] as const
/**
 * Frames have no entry, so code must rule out that kind before looking up templates here.
 */
const TEMPLATES = { effect: FORGE_EFFECTS, plate: FORGE_PLATES } as const

const { flag } = fieldsOf('forge')

/**
 * Takes just the fields a sample needs, so that an unfinished draft can be drawn as well as a
 * stored proposal.
 */
interface Piece extends Pick<ShopProposal, 'name' | 'path' | 'art' | 'template'> {
  kind: ProposalKind
}

/** What it would look like. */
function sample({ kind, name, path: file = '', art, template = '' }: Piece) {
  if (kind === 'frame')
    return html`<span class="person">${face('😎', 'var(--accent)')}${frameArt({ frameUrl: art })}</span>`
  if (kind === 'effect') return html`<span class="sample wide">✨${profileEffect(`fx_${template}`)}</span>`
  if (kind === 'plate') return onPlate(`plate_${template}`, html`<b>${name}</b>`)
  // Any other kind is drawn from its lottie file. The forge itself makes none of these, but the
  // review list can hold them.
  return html`<span class="sample ${kind === 'banner' ? 'wide' : ''}">${lottieSlot(file, kind === 'banner' ? 'behind' : '')}</span>`
}

/** What is being made. Text fields keep their own. */
const draft = { kind: 'frame' as (typeof KINDS)[number][0], template: FORGE_EFFECTS[0] as string, art: '' }

function change(next: Partial<typeof draft>) {
  Object.assign(draft, next)
  // A template of one kind means nothing to the other, so switching to effect or plate picks the
  // first of its list. Switching to frame leaves the old template in the draft, where it goes
  // unused.
  if (next.kind && next.kind !== 'frame') draft.template = TEMPLATES[next.kind][0]
  repaint()
}

const typedIn = (id: string) => typedAt(`forge-${id}`)

/**
 * Each check that fails shows a notice and returns the notice's result in place of a body; forge
 * counts on that being falsy.
 */
function readDraft() {
  const { kind, template } = draft
  const name = typedIn('name')
  if (name.length < 3) return toast('⚠️ Name it first (3-40 chars)')
  if (!document.querySelector<HTMLInputElement>('#forge-rights')?.checked)
    return toast('⚠️ Tick “mine/free” — only your art or freely licensed art')
  if (kind !== 'frame') return { kind, name, rights: true, template }
  // The link is taken from the field, not from the draft, so what is posted is what stands there
  // at that moment.
  const art = typedIn('art')
  return RING_ART.test(art)
    ? { kind, name, rights: true, art }
    : toast('⚠️ Paste your /uploads/ ring art URL (GIF/APNG/WebM/PNG)')
}

async function forge({ currentTarget }: Event) {
  const body = readDraft()
  // The order matters: a draft that failed its checks never reaches the server, and a failed
  // request stops before the success notice.
  if (!body || !(await attempt(() => api('POST', '/api/shop/proposals', body), currentTarget))) return
  toast('🔥 Forged — staff review it in the shop. You keep wearing your art meanwhile.')
  loadProposals()
}

/**
 * Both places need the link: readDraft submits the field, and the sample draws the draft.
 */
function takeArt(url: string) {
  fill('forge-art', url)
  change({ art: url })
}

/**
 * An event from anything but a select gives an empty string, which matches no kind.
 */
const chosen = (event: Event) => (event.target instanceof HTMLSelectElement ? event.target.value : '')

/** Enter in a field would close the shop. */
const stay = (event: KeyboardEvent) => event.key === 'Enter' && event.preventDefault()

export function forgePanel() {
  const { kind, template, art } = draft
  // The template select stays in the page for frames, hidden and without options.
  const templates = kind === 'frame' ? [] : TEMPLATES[kind]
  return html`
    <section class="forge" @keydown=${stay}>
      <h3>${label('🔥 Brim Forge')}</h3>
      <p>Design your own ring/effect/plate. Approved pieces sell in the shop with your @name on them (+250💎 bounty).</p>
      <div class="fields">
        <select id="forge-kind" aria-label="What to make" @change=${(event: Event) => change({ kind: KINDS.find(([own]) => own === chosen(event))?.[0] })}>
          ${KINDS.map(([own, words]) => html`<option value=${own} ?selected=${own === kind}>${words}</option>`)}
        </select>
        <input id="forge-name" aria-label="Name" maxlength="40" autocomplete="off" placeholder="Name it (3-40)">
        <select id="forge-tpl" aria-label="Motion template" ?hidden=${kind === 'frame'} @change=${(event: Event) => change({ template: chosen(event) })}>
          ${templates.map((own) => html`<option ?selected=${own === template}>${own}</option>`)}
        </select>
        <input id="forge-art" aria-label="Ring art" maxlength="500" autocomplete="off" placeholder="/uploads/ ring art URL (frames)" ?hidden=${kind !== 'frame'}
          @change=${() => change({ art: typedIn('art') })}>
        ${kind === 'frame' ? uploadButton('forge-file', 'Upload', takeArt) : nothing}
      </div>
      <div class="line">
        ${sample({ kind, name: 'Your plate', template, art })}
        <span title="Confirm this is YOUR art or freely licensed">${flag('rights', 'mine/free')}</span>
        <button type="button" id="forge-go" class="main" @click=${forge}>Forge it</button>
      </div>
      <p class="hint">Frames: upload your ring GIF/PNG first (Share/Uploads), paste its /uploads/ URL. Effects + plates: pick a motion template — the motion ships in the app, your name ships on the card.</p>
    </section>`
}

/** Nothing for all who are not to decide. */
let proposals: readonly ShopProposal[] | undefined

/**
 * Those who are not staff cause no request. A failed request also leaves the list undefined, which
 * hides the review altogether, unlike an empty list.
 */
export async function loadProposals() {
  const answer = isStaff()
    ? await api<{ proposals: ShopProposal[] }>('GET', '/api/shop/proposals').catch(() => undefined)
    : undefined
  // Decided proposals are dropped here, so reloading is what removes a row after a decision.
  proposals = answer?.proposals.filter(({ status }) => status === 'pending')
  repaint()
}

const decide =
  ({ id, name }: ShopProposal, approve: boolean) =>
  async ({ currentTarget }: Event) => {
    // Blank, zero and non-numbers become 400, while 750 stays 750. The field is found by the
    // proposal's id, which row puts into the input's id.
    const price = Number(typedIn(`price-${id}`)) || 400
    const body = approve ? { approve, price } : { approve }
    if (!(await attempt(() => api('POST', path`/api/shop/proposals/${id}/decide`, body), currentTarget))) return
    if (approve) toast(html`🧩 <b>${name}</b> is live in the shop`)
    loadProposals()
    // An approved piece is now for sale, so the perk lists have to be fetched anew; a rejection
    // changes nothing there.
    if (approve) stock.load()
  }

/**
 * Setting defaultValue offers 400 as a start without overwriting a price that staff have already
 * typed when the row is repainted.
 */
const row = (proposal: ShopProposal) => html`
  <li>
    ${sample(proposal)}
    <div><b>${proposal.name}</b> [${proposal.kind}]<small>by ${proposal.by} · ${proposal.path ?? proposal.art ?? proposal.template}</small></div>
    <div class="line">
      <input type="number" id="forge-price-${proposal.id}" aria-label="Sale price (diamonds)" title="Sale price (diamonds)" min="50" max="5000" .defaultValue=${'400'}>
      <button type="button" class="small main" @click=${decide(proposal, true)}>${label('✅ List')}</button>
      ${iconButton('close', 'Reject', decide(proposal, false))}
    </div>
  </li>`

/**
 * Undefined draws nothing, while an empty list still draws the section with its note. Keying rows
 * by id keeps a typed price with its proposal when another row goes away.
 */
export const shopReview = () =>
  proposals
    ? html`
      <section class="ideas review">
        <h3>${label('🧩 Community review')}</h3>
        <p>${proposals.length} pending · user-picked outside art, safety-checked on import</p>
        ${
          proposals.length
            ? html`<ul>${repeat(proposals, ({ id }) => id, row)}</ul>`
            : html`<p class="nothing">Queue empty — propose from Profile → Lottie vector deco / Animated profile background.</p>`
        }
      </section>`
    : nothing
