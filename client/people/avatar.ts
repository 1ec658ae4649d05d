/** How someone is drawn: their picture, or their first letter on their colour, with their presence beside it. */
import { html, nothing, type TemplateResult } from 'lit-html'
import { U } from '../page/address.ts'
import { S } from '../page/state.ts'
import { avatarOf, colorOf, nameOf } from './users.ts'
import { ashapeClass, avaFxList, worn } from './worn.ts'

export const statusOf = (userId: string) => {
  const status = S.presence[userId]?.status
  return status === 'online' || status === 'idle' || status === 'dnd' ? status : 'offline'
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
export const face = (name: string, color: string, picture = '', look = '') => html`
  <span class="avatar ${look}" style="--own: ${color}">
    ${picture ? html`<img src=${U(picture)} alt="" loading="lazy">` : ([...name][0]?.toUpperCase() ?? '?')}
  </span>`

/** Each motion turns a layer of its own, so that they add up. */
const moved = (shown: TemplateResult, motions: readonly string[], tier = 0): TemplateResult => {
  const [first, ...rest] = motions
  if (!first) return shown
  return html`<span class="moved avafx-${first} ${tier >= 5 ? 'ava-over' : ''}">${moved(shown, rest, tier)}</span>`
}

export const avatar = (userId: string, guildId?: string, withLevel = false, picture = avatarOf(userId, guildId)) => {
  const user = S.users[userId] ?? { id: userId }
  const look = `${ashapeClass(user)} ${user.frame ? `frame-${user.frame}` : ''}`
  const shown = face(nameOf(userId, guildId), colorOf(userId), picture, look)
  return html`
    <span class="person">
      ${moved(shown, avaFxList(user), user.avaTier)}${worn(user)}${withLevel ? level(userId) : nothing}
    </span>`
}
