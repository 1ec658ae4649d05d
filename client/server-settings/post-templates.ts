/** Templates to begin a post with, written as text: one a line, its title and its body on either side of a bar. */
import type { GuildChannel } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'

type Template = NonNullable<GuildChannel['postTemplates']>[number]
const MOST = 10

export const templatesIn = (typed: string) =>
  typed
    .split('\n')
    .flatMap((line) => {
      const [title = '', ...rest] = line.split('|')
      const own = { title: title.trim().slice(0, 80), body: rest.join('|').trim().slice(0, 2_000) }
      return own.title && own.body ? [own] : []
    })
    .slice(0, MOST)

/** Makes a channel's templates those. What goes makes room first for what comes. */
export async function keepTemplates(channelId: string, typed: string) {
  const where = path`/api/channels/${channelId}/templates`
  const keyOf = ({ title, body }: Pick<Template, 'title' | 'body'>) => `${title}|${body}`
  const { templates } = await api<{ templates: Template[] }>('GET', where)
  const wanted = new Map(templatesIn(typed).map((own) => [keyOf(own), own]))
  for (const own of templates) if (!wanted.delete(keyOf(own))) await api('DELETE', where + path`/${own.id}`)
  for (const own of wanted.values()) await api('POST', where, own)
}
