/** Sticker packs: one's own shelf, given to others under a code. */
import type { SelfUser } from '../../common/records/user.ts'
import { api } from '../page/api.ts'
import { inputModal } from '../page/dialogs.ts'
import { attempt, copyText, toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { knowSelf } from '../people/own.ts'

/**
 * Asks for the name first: a blank one ends it quietly, and an empty shelf sends nothing. The code
 * is copied only when the request gave an answer.
 */
export async function sharePack() {
  const name = (await inputModal('Pack name', 'Name this sticker pack:'))?.trim().slice(0, 40)
  if (!name) return undefined
  const urls = S.user?.stickers.map(({ url }) => url) ?? []
  if (!urls.length) return toast('Your shelf is empty — add stickers in Settings → Profile first')
  const answer = await attempt(() => api<{ code: string }>('POST', '/api/stickerpacks', { name, urls }))
  return answer && copyText(answer.code, `Pack code copied: ${answer.code}`)
}

export async function redeemPack() {
  const code = (await inputModal('Redeem', 'Pack code:'))?.trim()
  if (!code) return
  await attempt(async () => {
    // This answer is read only for its count, so the person's record is fetched afterwards and its
    // stickers alone are taken over. A failure in either request lands in the same `attempt`.
    const { added } = await api<{ added: number }>('POST', '/api/stickerpacks/redeem', { code })
    toast(`📥 Added ${added} sticker${added === 1 ? '' : 's'} to your shelf`)
    const { user } = await api<{ user: SelfUser }>('GET', '/api/auth/me')
    knowSelf({ stickers: user.stickers })
  })
}
