/** The server's channels, where its announcements appear once more, and who plays music in them. */
import { html } from 'lit-html'
import { FlipHorizontal2 } from 'lucide'
import { EVERYONE } from '../../common/permissions.ts'
import type { ChannelType, GuildChannel, GuildView } from '../../common/records/guild.ts'
import { path } from '../page/api.ts'
import type { Options } from '../page/fields.ts'
import { icon, iconButton } from '../page/icons.ts'
import { openScreen } from '../page/screens.ts'
import { label } from '../page/words.ts'
import { channelGlyph } from '../places/glyphs.ts'
import {
  adding,
  ask,
  changed,
  drop,
  entry,
  field,
  line,
  part,
  refill,
  removing,
  select,
  textChannels,
  typed,
} from './section.ts'

/**
 * Each pair is the value sent to the server and the words shown for it; the options appear in this
 * order, and 'text' is chosen to begin with.
 */
const TYPES: readonly (readonly [ChannelType, string])[] = [
  ['text', 'Text'],
  ['voice', 'Voice'],
  ['forum', 'Forum'],
  ['stage', 'Stage'],
]

/**
 * An empty name ends here without a request. The section is drawn afresh only when `ask` gives a
 * truthy answer.
 */
async function add(event: Event) {
  const name = typed('ss-ch-name')
  if (name && (await ask(event, 'POST', 'channels', { name, type: typed('ss-ch-type') }))) await refill()
}

async function remove(event: Event, { id, name }: GuildChannel) {
  if (await drop(event, path`channels/${id}`, 'Delete channel?', `#${name}`)) await refill()
}

const row = (channel: GuildChannel) =>
  entry(
    html`${icon(channelGlyph(channel))}${channel.name}`,
    iconButton('edit', `Edit ${channel.name}`, () => openScreen('channel-edit', channel.id)),
    removing(channel.name, (event) => remove(event, channel)),
  )

/** What the world refuses is not chosen. */
function takeBack(id: string, kept = '') {
  // The field may be gone by the time the answer comes, so a missing one is passed over. With
  // nothing kept, '' puts the select back on its 'Off' or 'Everyone' option.
  const own = field(id)
  if (own) own.value = kept
}

async function mirror(event: Event, guild: GuildView) {
  // The 'Off' option has the value '', so turning the mirror off sends both ids empty. Choosing a
  // channel c1 in guild g1 sends guildId g1 and channelId c1.
  const channelId = typed('ss-mirror-chan')
  const done = await ask(event, 'POST', 'mirror', { guildId: channelId ? guild.id : '', channelId })
  if (done) await changed(channelId ? '🪞 Mirror on' : '🪞 Mirror off')
  else takeBack('ss-mirror-chan', guild.mirror?.channelId)
}

/**
 * A refusal puts back the role the guild had when this was drawn, so the select doesn't show a
 * choice that was not stored.
 */
async function setDj(event: Event, { djRole }: GuildView) {
  if (await ask(event, 'POST', 'djrole', { roleId: typed('ss-djrole') })) await changed('🎧 DJ gate saved')
  else takeBack('ss-djrole', djRole)
}

const further = (guild: GuildView) => {
  // Only this guild's own text channels are offered, and the suffix in the words says so.
  const here: Options = textChannels(guild).map(([id, name]) => [id, `${name} (this server)`])
  // The role for everyone is left out because the empty option already stands for it; with both,
  // the same choice would be listed twice.
  const djs: Options = guild.roles.filter(({ id }) => id !== EVERYONE).map(({ id, name }) => [id, name])
  // A change event bubbles, so the listener sits on the div around each select. There is no save
  // button here: choosing an option sends it at once, and the guild handed to the handler is the
  // one this was drawn with.
  return html`
    <div @change=${(event: Event) => mirror(event, guild)}>
      ${select('mirror-chan', label('🪞 Mirror publishes to', FlipHorizontal2), [['', 'Off'], ...here], guild.mirror?.channelId ?? '')}
    </div>
    <div @change=${(event: Event) => setDj(event, guild)}>${select('djrole', '🎧 DJ role', [['', 'Everyone'], ...djs], guild.djRole ?? '')}</div>`
}

/**
 * The request has no body; the guild is not named here, so `ask` has to know which one is being
 * spoken of.
 */
async function openDen(event: Event) {
  if (await ask(event, 'POST', 'legend-den')) await changed('👑 The Legends have their lounge')
}

const den = () => html`
  <div class="line"><button type="button" id="ss-legend-den" @click=${openDen}>Open the lounge</button></div>`

/**
 * The new channel's fields and `add` are bound by their ids: 'ch-name' here is read as
 * 'ss-ch-name' there, so both must change together.
 */
export const pane = (guild: GuildView) => [
  part(
    'Channels',
    html`
      <ul id="ss-channels">${guild.channels.map(row)}</ul>
      ${adding('ch-add', 'Add', add, line('ch-name', 'New channel', '', { most: 30, hint: 'channel-name' }), select('ch-type', 'Type', TYPES, 'text'))}`,
  ),
  part('Announcements & music', further(guild)),
  part(
    '👑 Legend lounge',
    den(),
    'A text and a voice channel that only Legends see. It comes with the Legend Class of the server’s owner.',
  ),
]
