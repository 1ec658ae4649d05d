/** How someone is drawn: their picture, or their first letter on their colour, with their presence beside it. */
import { html, nothing } from 'lit-html'
import { U } from '../page/address.ts'
import { S } from '../page/state.ts'
import { avatarOf, colorOf, nameOf } from './users.ts'

export const statusOf = (userId: string) => {
  const status = S.presence[userId]?.status
  return status && status !== 'invisible' ? status : 'offline'
}

export const STATUS_WORDS = {
  online: 'Online',
  idle: 'Idle',
  dnd: 'Busy',
  invisible: 'Invisible',
  offline: 'Offline',
} as const

export const level = (userId: string) =>
  html`<i class="level ${statusOf(userId)}" role="img" aria-label=${STATUS_WORDS[statusOf(userId)]}></i>`

/** A face without anyone's record behind it. */
export const face = (name: string, color: string, picture = '') => html`
  <span class="avatar" style="--own: ${color}">
    ${picture ? html`<img src=${U(picture)} alt="" loading="lazy">` : [...name][0]?.toUpperCase()}
  </span>`

export const avatar = (userId: string, guildId?: string, withLevel = false) => html`
  <span class="person">
    ${face(nameOf(userId, guildId), colorOf(userId), avatarOf(userId, guildId))}${withLevel ? level(userId) : nothing}
  </span>`
