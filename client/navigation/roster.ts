/** Who is here now: of the open guild, or else of everyone the page knows. */
import { html, nothing } from 'lit-html'
import { guard } from 'lit-html/directives/guard.js'
import { repeat } from 'lit-html/directives/repeat.js'
import { actDur } from '../page/format.ts'
import { S } from '../page/state.ts'
import { avatar, STATUS_WORDS, statusOf } from '../people/avatar.ts'
import { memberIsBot } from '../people/here.ts'
import { nameOf } from '../people/users.ts'
import { plate } from '../people/wearing.ts'
import { folds, isCollapsed } from './collapsed.ts'
import { foldable, given } from './foldable.ts'

const MOST = 120
const ORDER = ['online', 'idle', 'dnd']

const row = (id: string) => {
  const entry = S.presence[id]
  const activity = typeof entry?.activity === 'string' ? entry.activity : entry?.activity?.name
  const words = activity || entry?.customStatus || STATUS_WORDS[statusOf(id)]
  const emoji = entry?.statusEmoji || S.users[id]?.statusEmoji
  const name = S.users[id]?.username ?? nameOf(id)
  return html`
    <li>
      <button type="button" class="row member ${statusOf(id) === 'offline' ? 'away' : ''}" data-prof=${id} aria-label="Open profile: ${name}">
        ${avatar(id, undefined, true)}<span><b dir="auto">${plate(id, name)}</b><small>${emoji} ${words}${entry ? actDur(entry) : ''}</small></span>
      </button>
    </li>`
}

/** Those who are here first. There may be thousands, so they are laid in order rather than sorted. */
function byPresence(ids: readonly string[]) {
  const piles: string[][] = [[], [], [], []]
  for (const id of ids) piles.at(ORDER.indexOf(S.presence[id]?.status ?? ''))?.push(id)
  return piles.flat()
}

function sections() {
  const guild = S.activeGuild
  // Who takes part in the open conversation stands above already.
  const inTalk = S.activeDM?.memberIds
  const ids = guild?.members.map(({ userId }) => userId) ?? Object.keys(S.users).filter((id) => !inTalk?.includes(id))
  const people = byPresence(ids).slice(0, MOST)
  const bots = people.filter(memberIsBot)
  const online = people.filter((id) => !memberIsBot(id) && statusOf(id) !== 'offline')
  const offline = people.filter((id) => !memberIsBot(id) && statusOf(id) === 'offline')
  const key = (section: string) => `${guild?.id ?? 'dm'}:pres:${section}`
  const section = (name: string, title: string, own: readonly string[], foldedAtFirst: boolean) =>
    foldable({
      key: key(name),
      title: given(title),
      count: own.length,
      rows: () => html`<ul>${repeat(own, (id) => id, row)}</ul>`,
      foldedAtFirst,
    })
  // A guild's members stand above already, so theirs is one quiet line until it is unfolded.
  const isQuiet = !!guild && isCollapsed(key('online'), true)
  return html`
    ${section('online', guild ? 'ACTIVE NOW' : 'ONLINE', online, !!guild)}
    ${guild && bots.length && !isQuiet ? section('bots', '🤖 BOTS', bots, false) : nothing}
    ${offline.length && !isQuiet ? section('offline', '💤 OFFLINE', offline, true) : nothing}`
}

export const roster = () =>
  guard(
    [
      S.guildId,
      S.activeDM?.memberIds,
      S.activeGuild?.members,
      S.users,
      S.presence,
      folds(),
      Math.floor(Date.now() / 60_000),
    ],
    sections,
  )
