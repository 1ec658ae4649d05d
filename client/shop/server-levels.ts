/** Levels and boosts that members buy for the open guild. */
import '../page/folding.css'
import './server-levels.css'
import { html, nothing } from 'lit-html'
import type { BoostDef, LevelAspect } from '../../common/boosts.ts'
import { isTierId } from '../../common/levels.ts'
import type { GuildView } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'
import { emptyPlace, fetched } from '../page/fetched.ts'
import { icon } from '../page/icons.ts'
import { attempt, toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { gems } from './gems.ts'
import { knowBalance } from './wallet.ts'

const catalogue = fetched(() => api<{ boosts: BoostDef[]; maxTier?: number }>('GET', '/api/boosts'))
/**
 * A failure becomes undefined, so that `perks` can say so in its own fold while the rest of the
 * pane stays usable.
 */
const aspects = fetched((guildId: string) =>
  api<{ aspects: LevelAspect[] }>('GET', path`/api/guilds/${guildId}/level`).catch(() => undefined),
)

/**
 * Without an open guild nothing is asked; `serverLevels` then shows its empty place. The catalogue
 * is the same request for each guild, the aspects go by guild.
 */
export function loadServerLevels() {
  if (!S.guildId) return
  catalogue.load()
  aspects.load(S.guildId)
}

const ownedBy = ({ boosts = [] }: GuildView) => boosts
/**
 * The level is how many tier boosts are owned, not the highest tier among them: three tier ids and
 * one other boost make level 3.
 */
const levelOf = (boosts: readonly string[]) => boosts.filter(isTierId).length

interface Bought {
  boosts: string[]
  /** Not told for what the guild had already. */
  balance?: number
  level: number
}

/**
 * Buys one boost and brings the page up to date from the answer. `top` is passed along just for
 * the message, which names a level for tier boosts and none for the others.
 */
async function buy(guild: GuildView, { id, name }: BoostDef, top: number, button: EventTarget | null) {
  const bought = await attempt(() => api<Bought>('POST', path`/api/guilds/${guild.id}/boosts`, { id }), button)
  if (!bought) return
  const { boosts, balance, level } = bought
  // Puts a new object in place of the guild that was boosted and keeps the others as they are. The
  // boosts are the list from the answer, not the old one with an id added.
  S.guilds = S.guilds.map((own) => (own.id === guild.id ? { ...own, boosts } : own))
  // Compared with undefined, because a balance of 0 is a real answer and must be passed on too.
  if (balance !== undefined) knowBalance(balance)
  // The unlocks were fetched for the old level, so they have to be asked for again.
  aspects.load(guild.id)
  toast(html`🚀 <b>${name}</b> live on ${guild.name}!${isTierId(id) ? ` (Level ${level}/${top})` : ''}`)
}

/**
 * The level that unlocks it is named for locked aspects alone, and left out when `at` is missing
 * or 0.
 */
const aspect = ({ name, value, unlocked, at }: LevelAspect) => html`
  <li class=${unlocked ? '' : 'locked'}>
    ${icon(unlocked ? 'check' : 'lock')}<span class="spoken">${unlocked ? '✅' : '🔒'}</span>
    <span><b>${name}</b> — ${value}${!unlocked && at ? html` <small>(level ${at})</small>` : nothing}</span>
  </li>`

const perks = (level: number) => html`
  <details class="folding" id="level-perks">
    <summary>${icon('poll')}Level ${level} perks — all 25 unlocks</summary>
    ${aspects.show((known) => (known ? html`<ul>${known.aspects.map(aspect)}</ul>` : html`<p class="hint">⚠️ could not load</p>`))}
  </details>`

/**
 * Works out everything from the catalogue and the guild's boosts on each drawing and keeps nothing
 * between them, so a purchase shows as soon as `buy` has replaced the guild and the page is drawn
 * again.
 */
export const serverLevels = () => {
  const guild = S.activeGuild
  if (!guild)
    return emptyPlace(icon('upload'), 'No server open', 'Open a server first — boosts apply to the current server.')
  // 50 stands in when the answer names no highest tier.
  return catalogue.show(({ boosts, maxTier: top = 50 }) => {
    const owned = ownedBy(guild)
    const level = levelOf(owned)
    const extras = boosts.filter(({ id }) => !isTierId(id))
    // `filter` gives a new array, so sorting it leaves the catalogue's own order alone. The order
    // matters for `next`, which takes the first match.
    const levels = boosts.filter(({ id }) => isTierId(id)).sort((a, b) => (a.tier ?? 0) - (b.tier ?? 0))
    // The lowest tier not owned yet. With tiers 1 and 2 owned it is tier 3; with 1 and 3 owned it
    // is 2, so a gap is filled before going on. Undefined once all are owned.
    const next = levels.find(({ id }) => !owned.includes(id))
    // The shared buy button. It holds on to the guild of this drawing, so a press buys for the
    // guild that was on show.
    const press = (boost: BoostDef, words: unknown, look = '') => html`
      <button type="button" class="small ${look}" @click=${({ currentTarget }: Event) => buy(guild, boost, top, currentTarget)}>${words}</button>`
    const extra = (boost: BoostDef) => html`
      <li class="boost" data-boost=${boost.id}>
        <i>${boost.glyph}</i><b>${boost.name}</b><small>${boost.desc}</small>
        ${
          owned.includes(boost.id)
            ? html`<span class="owned">${icon('check')}Active on this server</span>`
            : press(boost, html`Boost ${gems(boost.price)}`)
        }
      </li>`
    // One of three endings: owned, for sale or locked. Comparing with `next` by identity works
    // because both come from `levels`, and it leaves at most one rung for sale.
    const rung = (boost: BoostDef) => html`
      <li class=${owned.includes(boost.id) ? 'has' : ''}>
        <b>${boost.glyph} L${boost.tier}</b>
        ${
          owned.includes(boost.id)
            ? html`<span class="owned">${icon('check')}Active</span>`
            : boost === next
              ? press(boost, gems(boost.price))
              : html`<small>🔒 Reach previous level first</small>`
        }
        <small>${boost.desc}${owned.includes(boost.id) ? nothing : html` · ${gems(boost.price)}`}</small>
      </li>`
    // Two separate tests speak of the maximum: the crown compares the level with `top`, while the
    // line further down appears when no tier in the catalogue is left to buy. The legacy line
    // lists owned boosts that are no tiers.
    return html`
      <div class="pane" id="server-levels">
        <p>
          🚀 <b>${guild.name}</b> — Server Level <b>${level}/${top}</b>${level >= top ? ' 👑 MAX' : ''}
          <small>legacy: ${
            extras
              .filter(({ id }) => owned.includes(id))
              .map(({ id }) => id)
              .join(', ') || 'none'
          }</small>
        </p>
        ${
          next
            ? html`
              <div class="boost next">
                <i>${next.glyph}</i><b>${next.name} — NEXT LEVEL</b><small>${next.desc}</small>
                ${press(next, html`Boost to Level ${next.tier} ${gems(next.price)}`, 'main')}
              </div>`
            : html`<p id="level-max">👑 MAX LEVEL — this server has everything.</p>`
        }
        ${perks(level)}
        <ul class="boosts">${extras.map(extra)}</ul>
        <details class="folding" id="level-ladder">
          <summary>${icon('next')}Full Level ladder 1–${top} (each level stacks: +10 emoji, +2MB upload, +1 voice seat, +1 channel, +1 role)</summary>
          <ul>${levels.map(rung)}</ul>
        </details>
      </div>`
  })
}
