/** Changing one's own record. */
import type { SelfUser } from '../../common/records/user.ts'
import { api } from '../page/api.ts'
import { attempt } from '../page/notices.ts'
import { chooseOver } from '../page/settings.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { remember } from './users.ts'

/** Takes over what is known of oneself by now. */
export function knowSelf(change: Partial<SelfUser>) {
  if (!S.user) return
  S.user = { ...S.user, ...change }
  remember([{ ...S.user, ...S.tried.look }])
  repaint()
}

/** Learns it anew: some changes bring more along than was asked for. */
export async function refreshSelf() {
  knowSelf((await api<{ user: SelfUser }>('GET', '/api/auth/me')).user)
}

/** Changes the profile and answers how it is now; nothing when that was refused. */
export async function saveSelf(change: object, button?: EventTarget | null) {
  const answer = await attempt(() => api<{ user: SelfUser }>('PATCH', '/api/auth/me', change), button)
  if (!answer) return undefined
  chooseOver('look', change)
  knowSelf(answer.user)
  return answer.user
}
