/** What friends may give, and with whom one's diamonds are shared. */
import { html, nothing } from 'lit-html'
import { api } from '../page/api.ts'
import { fetched } from '../page/fetched.ts'
import { iconButton } from '../page/icons.ts'
import { S } from '../page/state.ts'
import { saveSelf } from '../people/own.ts'
import { stock } from '../shop/stock.ts'

const wished = (id: string) => {
  // Missing while the stock has no value or when it doesn't list the id. The row then shows the
  // bare id and can still be removed.
  const perk = stock.value?.perks.find((own) => own.id === id)
  // Worked out at the press, not when drawn, because the whole remaining list is saved: an older
  // one could bring back a wish removed meanwhile.
  const others = () => (S.user?.wishlist ?? []).filter((own) => own !== id)
  const drop = ({ currentTarget }: Event) => saveSelf({ wishlist: others() }, currentTarget)
  return html`
    <li>
      <div>${perk ? html`${perk.glyph ?? '💎'} ${perk.name} <small>💎${perk.price}</small>` : id}</div>
      ${iconButton('close', '✕', drop)}
    </li>`
}

export const renderWishlist = () => {
  const { wishlist = [] } = S.user ?? {}
  return html`
    <small>(friends can gift these to you)</small>
    <ul id="set-wishlist">${wishlist.length ? wishlist.map(wished) : html`<li class="hint">Empty — hit ♡ on any shop item.</li>`}</ul>`
}

interface HouseholdMember {
  username: string
  main: boolean
}

/** A card without an answer stays empty. */
const household = fetched(() =>
  api<{ household: HouseholdMember[] }>('GET', '/api/household').catch(() => ({ household: [] as HouseholdMember[] })),
)
/**
 * Drawing and asking are separate: whoever shows the card calls this to have the members fetched.
 */
export const askHousehold = household.load

export const renderHousehold = () =>
  household.show(({ household: members }) => {
    // No members is also what a failed request gives, so an error shows nothing instead of
    // claiming that there are no linked accounts.
    if (!members.length) return nothing
    if (members.length === 1) return 'Just you — no linked alts. Same email/device links accounts automatically.'
    // The comma goes before a name, except the first: two members give "a (main), b".
    const names = members.map(
      ({ username, main }, i) => html`${i ? ', ' : ''}<b>${username}</b>${main ? ' (main)' : ''}`,
    )
    return html`🔗 Shared wallet (${members.length}): ${names}`
  })
