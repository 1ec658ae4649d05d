/** What members may link to and show, and how the server slows down by itself. */
import { html } from 'lit-html'
import type { GuildView } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'
import { attempt, toast } from '../page/notices.ts'
import { flag, isTicked, line, refill, select, serverId, textChannels, typed } from './section.ts'

const MODES = [
  ['open', 'Open'],
  ['allowlist', 'Allowlist'],
  ['blocklist', 'Blocklist'],
] as const

/**
 * Blank pieces are left out: `a.com, , b.com,` gives `a.com` and `b.com`, and an empty field gives
 * an empty list, which clears what was stored.
 */
const listIn = (id: string) =>
  typed(id)
    .split(',')
    .map((own) => own.trim())
    .filter(Boolean)

async function save({ currentTarget }: Event) {
  // All five settings are sent together, whichever of them was touched, so each field must be on
  // the page and hold its present value.
  const filters = {
    linkmode: typed('ss-linkmode'),
    links: listIn('ss-links'),
    imgblock: listIn('ss-imgblock'),
    jailChannel: typed('ss-jail'),
    slowEsc: isTicked('ss-slowesc'),
  }
  // `attempt` gets the button that was pressed along with the request; a falsy result ends here,
  // with the typed text still in the fields.
  if (!(await attempt(() => api('PATCH', path`/api/guilds/${serverId()}`, filters), currentTarget))) return
  await refill()
  toast('🛡️ Filters saved')
}

/** Where muted members may still read: the channel with the rules, unless another was chosen. */
const jailOf = ({ jailChannel, channels }: GuildView) =>
  jailChannel || (channels.find(({ name }) => /rules/i.test(name))?.id ?? '')

export const filtersPane = (guild: GuildView) => {
  // Guilds without these settings are drawn as open, with empty lists. `jailOf` likewise
  // preselects a channel whose name contains "rules" in any case, such as `Server-Rules`, when
  // none was chosen.
  const { linkmode = 'open', links = [], imgblock = [], slowEsc } = guild
  // The lists are joined with a comma and a space, which `listIn` takes apart again, so saving
  // untouched fields sends the same entries.
  return html`
    ${select('linkmode', 'Links', MODES, linkmode)}
    ${line('links', 'domains, comma', links.join(', '), { most: 500 })}
    ${line('imgblock', 'blocked image URL part or sha256:… (comma)', imgblock.join(', '), { most: 1_000 })}
    ${flag('slowesc', '⚡ Slowmode auto-escalation on spam spikes', slowEsc)}
    ${select('jail', 'Timeout room', [['', 'Off'], ...textChannels(guild)], jailOf(guild))}
    <div class="line"><button type="button" id="ss-filters-save" class="main" @click=${save}>Save filters</button></div>`
}
