/** What the sections of the server settings share: the server they speak of, what is typed, and how they ask the world. */
import { html, type TemplateResult } from 'lit-html'
import type { GuildView } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'
import { confirmModal } from '../page/dialogs.ts'
import { fieldAt, fieldsOf, fill, type Options, typedAt } from '../page/fields.ts'
import { iconButton } from '../page/icons.ts'
import { attempt, toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { label } from '../page/words.ts'
import { refreshGuilds } from '../places/lists.ts'

export interface Section {
  pane: (guild: GuildView) => unknown
  /** Asks for what it shows. */
  open?: (guildId: string) => unknown
}

type Words = string | TemplateResult

let guildId = ''

/** The open server may be another one by the time something is pressed. */
export const speakOf = (guild: GuildView) => {
  guildId = guild.id
}
export const serverId = () => guildId
export const guildNow = () => S.guilds.find(({ id }) => id === guildId)

export const { line, area, number, select, flag } = fieldsOf('ss')

export { fieldAt as field, typedAt as typed }
/** Nothing and zero stand for the usual number. */
export const numberIn = (id: string, usual: number) => Number(typedAt(id)) || usual
export const isTicked = (id: string) => {
  const own = fieldAt(id)
  return own instanceof HTMLInputElement && own.checked
}
export function empty(...ids: string[]) {
  for (const id of ids) fill(id)
}

type Pressed = Pick<Event, 'currentTarget'>

/** Asks the world something about the server, while the pressed button waits. */
export const ask = <Answer = unknown>({ currentTarget }: Pressed, method: string, where: string, body?: object) =>
  attempt(() => api<Answer>(method, path`/api/guilds/${guildId}/` + where, body), currentTarget)

/** Has something taken away, once the person agreed. Answers whether it is gone. */
export async function drop({ currentTarget }: Pressed, where: string, title: string, words: Words, yes = 'Delete') {
  if (!(await confirmModal(title, words, yes))) return false
  return !!(await ask({ currentTarget }, 'DELETE', where))
}

/** The server as it is now, after a change that the world doesn't tell by itself. */
export const refill = () => refreshGuilds().catch(() => {})

export async function changed(words: Words) {
  await refill()
  toast(words)
}

/** The channels where people write, to choose from. */
export const textChannels = ({ channels }: GuildView): Options =>
  channels.filter(({ type }) => type === 'text').map(({ id, name }) => [id, `#${name}`])

export const channelName = ({ channels }: GuildView, channelId: string) =>
  channels.find(({ id }) => id === channelId)?.name ?? '?'

export const part = (title: Words, content: unknown, hint: Words = '') => html`
  <section>
    <h3>${typeof title === 'string' ? label(title) : title}</h3>
    ${hint ? html`<small>${hint}</small>` : ''}
    ${content}
  </section>`

/** One of a list, and what can be done with it. */
export const entry = (words: unknown, ...actions: unknown[]) =>
  html`<li class="entry"><span>${words}</span>${actions}</li>`

export const removing = (name: string, run: (event: Event) => unknown) => iconButton('remove', `Delete ${name}`, run)

/** Fields with the button that takes them, as the Enter key does. */
export const adding = (id: string, words: Words, run: (event: Event) => unknown, ...fields: unknown[]) => html`
  <div class="line adding">
    ${fields}<button type="button" id="ss-${id}" @click=${run}>${typeof words === 'string' ? label(words) : words}</button>
  </div>`
