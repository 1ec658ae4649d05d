/** What someone does about another person: befriend them, keep them away, report them. */
import { html } from 'lit-html'
import type { SelfUser } from '../../common/records/user.ts'
import { api, path } from '../page/api.ts'
import { inputModal } from '../page/dialogs.ts'
import { attempt, toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { knowSelf } from '../people/own.ts'

export const isBlocked = (id: string) => S.blocks.includes(id)

/** The reason is for whoever blocks alone. Without one, the person stays blocked all the same. */
async function noteBlock(id: string, reason: string) {
  const { [id]: before, ...others } = S.user?.blockNotes ?? {}
  if (!reason && before === undefined) return
  const blockNotes = reason ? { ...others, [id]: reason } : others
  const answer = await api<{ user: SelfUser }>('PATCH', '/api/auth/me', { blockNotes }).catch(() => undefined)
  if (answer) knowSelf({ blockNotes })
}

/** Answers whether the world took it. A note on the reason goes with the block. */
export async function setBlocked(id: string, on: boolean, button?: EventTarget | null) {
  if (!(await attempt(() => api(on ? 'POST' : 'DELETE', path`/api/blocks/${id}`), button))) return false
  const others = S.blocks.filter((own) => own !== id)
  S.blocks = on ? [...others, id] : others
  repaint()
  if (!on) noteBlock(id, '')
  return true
}

export async function askWhy(id: string) {
  const reason = await inputModal('Why block them?', 'Private note so future-you remembers (optional):')
  await noteBlock(id, (reason ?? '').trim().slice(0, 200))
}

export async function reportUser(id: string) {
  const reason = await inputModal('Report user', 'What did they do? (20+ reports = 1-day ban, up to a life ban at 50)')
  if (!reason?.trim()) return
  const answer = await attempt(() =>
    api<{ reports: number; action?: string }>('POST', path`/api/users/${id}/report`, { reason }),
  )
  if (!answer) return
  const { reports, action } = answer
  toast(action ? html`🚩 Reported — <b>${action}</b> (${reports} reports)` : `🚩 Reported (${reports} reports)`)
}
