/** Who may reach one, and what others learn. */
import { html } from 'lit-html'
import type { SelfUser } from '../../common/records/user.ts'
import { fieldsOf, type Options } from '../page/fields.ts'

const { line, select, flag } = fieldsOf('set')

const DMS: Options = [
  ['public', '🌍 Anyone'],
  ['servers', '🏠 Same servers only'],
  ['friends', '👥 Friends only'],
  ['verified', '✔️ Verified email only'],
  ['nobody', '🔇 Nobody'],
]
/**
 * Leaves public, servers and nobody, in the order of DMS.
 */
const REQUESTS = DMS.filter(([level]) => level !== 'friends' && level !== 'verified')
/**
 * slice(1) drops the first entry so that public can have its own wording here. This relies on
 * public staying first in DMS; the result is public, servers, nobody.
 */
const INVITES: Options = [['public', '🌍 Anyone can join'], ...REQUESTS.slice(1)]
/**
 * Values are hours: 7 days × 24 = 168.
 */
const AGES: Options = [
  [0, 'Any age'],
  [24, '24h+ old'],
  [168, '7d+ old'],
]

/**
 * A privacy level that was never set shows as public. The diamonds flag counts as on unless it is
 * exactly false, so a missing value is shown switched on; only founders get that flag at all.
 */
export const reachForm = ({ privacy, frMinAgeH, dmHello, birthYear, ...user }: SelfUser) => html`
  <div class="two">
    ${select('priv-dms', 'Direct messages', DMS, privacy.dms ?? 'public')}
    ${select('priv-friends', 'Friend requests', REQUESTS, privacy.friends ?? 'public')}
    ${select('priv-invites', 'Their invite links', INVITES, privacy.invites ?? 'public')}
    ${select('frage', 'Friend requests: min account age', AGES, frMinAgeH)}
    ${line('dmhello', 'First-DM greeting', dmHello, { most: 140 })}
    ${line('birthyear', 'Birth year', String(birthYear), { most: 4 })}
  </div>
  ${flag('private', 'Private profile (friends only)', user.privateProfile)}
  ${flag('hidetyping', 'Hide my typing', user.hideTyping)}
  ${user.founder ? flag('show-diamonds', 'Show my diamonds', user.showDiamonds !== false) : ''}`
