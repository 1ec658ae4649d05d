/** Decorations that someone owns, made into others: three burned for a new one, or one in another hue. */
import { html } from 'lit-html'
import { api } from '../page/api.ts'
import { inputModal } from '../page/dialogs.ts'
import { attempt, toast } from '../page/notices.ts'
import { refreshSelf } from '../people/own.ts'
import { isOwned } from './buying.ts'
import { type PricedPerk, stock } from './stock.ts'
import { refreshWallet } from './wallet.ts'

/**
 * Lets someone burn decorations for a new one or change the hue of one they own. Both flows list
 * the owned decorations from the loaded stock, ask in a dialog, match the typed words against that
 * list and post the result to the server. Crafting then reloads wallet and stock, while dyeing
 * refreshes the user's own record.
 */
const ownDecos = () => stock.value?.perks.filter((perk) => perk.kind === 'deco' && isOwned(perk)) ?? []
const idsOf = (decos: readonly PricedPerk[]) => decos.map(({ id }) => id).join(', ')

/** The one that they mean by its id or its name. */
const meant = (decos: readonly PricedPerk[], typed: string) =>
  decos.find(({ id, name }) => [id, name].some((own) => own.toLowerCase() === typed.toLowerCase()))

export async function craft() {
  const decos = ownDecos()
  // Stock that has not loaded yields an empty list and ends here too.
  if (decos.length < 3) return toast('⚒️ Own 3+ decos to craft (burn 3 → random unowned)')
  const typed = await inputModal('Craft', `Burn which 3? (ids/names, comma):\n${idsOf(decos)}`)
  if (!typed) return
  const parts = typed.split(',').map((part) => part.trim())
  // "Wolf, ,moon" becomes two parts, as blanks are dropped. A part that matches nothing is sent as
  // typed, leaving the server to answer for it.
  const burn = parts.filter(Boolean).map((part) => meant(decos, part)?.id ?? part)
  const made = await attempt(() => api<{ name: string }>('POST', '/api/craft', { burn }))
  if (!made) return
  // The craft is already done, so a failed wallet refresh is swallowed and not waited for.
  refreshWallet().catch(() => {})
  stock.load()
  toast(html`⚒️ Crafted <b>${made.name}</b>!`)
}

const tint = (decoId: string, hue: number | '') => api('POST', '/api/auth/dyetints', { decoId, hue })

async function clearDyes(decos: readonly PricedPerk[]) {
  // Goes one by one, and a failure does not keep the rest from being cleared.
  for (const { id } of decos) await tint(id, '').catch(() => {})
  const done = await attempt(async () => {
    await refreshSelf()
    return true
  })
  if (done) toast('🎨 Dyes cleared')
}

export async function dye() {
  const decos = ownDecos()
  if (!decos.length) return toast('Own a deco first')
  const typed = await inputModal('Dye which?', `Deco id/name (blank clears all):\n${idsOf(decos)}`)
  // Cancelling gives null and must be told apart from a blank answer, which clears all dyes.
  if (typed === null) return
  if (!typed.trim()) return clearDyes(decos)
  const deco = meant(decos, typed.trim())
  if (!deco) return toast('⚠️ Not yours')
  const hue = await inputModal('Hue', 'Degrees 0–360 (blank clears this one):', '120')
  if (hue === null) return
  // What is no number clears it as well.
  const degrees = hue.trim() ? Number(hue) : Number.NaN
  const dyed = await attempt(async () => {
    // Number('') would be 0, a real hue, which is why blank was turned into NaN first. So 120 is
    // sent as 120, while blank or "red" is sent as an empty string.
    await tint(deco.id, Number.isFinite(degrees) ? degrees : '')
    await refreshSelf()
    return true
  })
  if (dyed) toast('🎨 Dyed')
}
