/** Making a channel, and changing one. */
import { html, nothing } from 'lit-html'
import { EVERYONE } from '../../common/permissions.ts'
import type { ChannelType, GuildChannel, Override, Overrides, Role } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'
import { closeButton, dialog } from '../page/dialogs.ts'
import { written } from '../page/fields.ts'
import { icon } from '../page/icons.ts'
import { attempt, toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { channelOf, guildOf } from '../places/find.ts'
import { TYPE_GLYPHS } from '../places/glyphs.ts'
import { refreshGuilds } from '../places/lists.ts'
import { openChannel } from '../places/open.ts'
import { isPrivate, isVoice } from '../places/rights.ts'
import { channelFields, checkAmbience, flag, line, settingsIn, templatesOf } from './channel-fields.ts'
import { keepTemplates } from './post-templates.ts'

/**
 * The order is the one in the dialog. The ids also serve to check the type that a caller wished
 * for.
 */
const TYPES: readonly [ChannelType, string, string][] = [
  ['text', 'Text', 'Send messages, images, GIFs, emoji, opinions, and puns'],
  ['forum', 'Forum', 'A space for organized discussions'],
  ['voice', 'Voice', 'Hang out together with voice, video, and screen share'],
  ['stage', 'Stage', 'Spotlight a few speakers for the audience'],
]

/**
 * Hiding a channel means denying VIEW to everyone; roles are then let in one by one.
 */
const HIDDEN: Overrides = { [EVERYONE]: { VIEW: 'deny' } }

/** Channel names are written small and in one piece. */
export const channelName = (typed: string) => typed.trim().toLowerCase().replace(/\s+/g, '-').slice(0, 30)

/** What belongs to a channel but has ways of its own: the tags of a forum, and templates for posts. */
async function keepLists({ id, guildId, forumTags = [], ...channel }: GuildChannel, data: FormData) {
  // Each is null when its field was not in the form: tags for anything but a forum, and both while
  // the advanced options are closed. Null must not be taken for an emptied field, hence the checks
  // for a string.
  const [tags, templates] = [data.get('forumtags'), data.get('posttpl')]
  // Tags are compared in the form in which the field was filled, so an untouched field costs no
  // request.
  if (typeof tags === 'string' && tags !== forumTags.join(', '))
    await api('POST', path`/api/guilds/${guildId}/forumtags`, { channelId: id, tags: tags.split(',') })
  if (typeof templates === 'string' && templates !== templatesOf(channel)) await keepTemplates(id, templates)
}

/**
 * Type and advanced live as long as this dialog; choosing or toggling changes them and repaints.
 * Without an open server nothing happens.
 */
export function openChannelCreate(category = 'CHAT', wanted: string = 'text') {
  const guild = S.activeGuild
  if (!guild) return
  // The wish may be any text. One that is not among the types, such as “poll”, ends as “text”.
  let type = TYPES.find(([id]) => id === wanted)?.[0] ?? 'text'
  let advanced = false
  const choose = (id: ChannelType) => () => {
    type = id
    repaint()
  }
  const toggle = () => {
    advanced = !advanced
    repaint()
  }
  const choice = ([id, name, words]: (typeof TYPES)[number]) => html`
    <label class="choice type"><input type="radio" name="type" value=${id} ?checked=${id === type} @change=${choose(id)}>${icon(TYPE_GLYPHS[id])}<span><b>${name}</b><small>${words}</small></span></label>`
  // The advanced fields are disabled as well as hidden while closed. A disabled fieldset is
  // neither checked by the browser nor put into the form's data, so a hidden field cannot hold up
  // the creation. Another type draws other fields.
  const content = () => html`
    <h2 id="channel-modal-title">Create Channel</h2>
    <p class="hint" id="ch-create-cat">in ${category}</p>
    <div id="ch-ctype" role="radiogroup" aria-label="Channel type">${TYPES.map(choice)}</div>
    <label class="field"><span>Name</span><span class="with-icon">${icon('channel')}<input id="ch-new-name" name="name" placeholder="new-channel" maxlength="30" autocomplete="off" autofocus></span></label>
    <label class="choice"><input type="checkbox" class="switch" id="ch-new-private" name="private">Private Channel</label>
    <small>Only staff and granted roles can view this channel.</small>
    <button type="button" id="ch-adv-toggle" class="link" aria-expanded=${advanced} @click=${toggle}>${advanced ? 'Hide advanced options' : 'Advanced options'}</button>
    <fieldset id="ch-advanced" ?hidden=${!advanced} ?disabled=${!advanced}>${channelFields(guild, { type, category })}</fieldset>
    <footer>${closeButton('channel-modal')}<button id="ch-create-go" class="main">Create Channel</button></footer>`
  return dialog('channel-modal', content, async (data) => {
    // What counts is the name after it was put in shape: “My  New Room” becomes “my-new-room”, and
    // a name of spaces alone becomes empty and is refused.
    const name = channelName(written(data, 'name'))
    if (!name) throw new Error('Name it first')
    // Has to come before the channel is made. A video that is too long then stops everything, and
    // no half-finished channel is left behind.
    await checkAmbience(data)
    const hidden = data.has('private')
    // The overrides are sent along with the creation, so a private channel is hidden from the
    // start and not only after a second request.
    const given = { name, type, category, ...(hidden && { overrides: HIDDEN }) }
    const { channel } = await api<{ channel: GuildChannel }>('POST', path`/api/guilds/${guild.id}/channels`, given)
    // The channel is there by now: what fails from here on can be set again by changing it.
    if (advanced)
      await attempt(async () => {
        // Settings are sent to the channel that was just made, under the id it was given. If this
        // fails, the lists after it are skipped too, yet the code goes on to the refresh and the
        // toast.
        await api('PATCH', path`/api/guilds/${guild.id}/channels/${channel.id}`, settingsIn(data, guild, channel))
        await keepLists(channel, data)
      })
    // A failed refresh is passed over, because the channel exists all the same.
    await refreshGuilds().catch(() => {})
    toast(html`✅ Channel <b>#${name}</b> created${hidden ? ' (private)' : ''}`)
    // Only channels for reading are opened; making a voice channel does not take one into it.
    if (!isVoice(channel)) openChannel(channel.id)
  })
}

/** Who may see the channel: everyone, or staff and these roles. What else was said of a role stays. */
function overridesFor(
  { overrides = {} }: GuildChannel,
  hidden: boolean,
  granted: readonly FormDataEntryValue[],
): Overrides {
  const own = (id: string): [string, Override] => {
    // VIEW is taken apart from the other permissions, which each of the cases below carries over
    // unchanged.
    const { VIEW: view, ...rest } = overrides[id] ?? {}
    // For everyone the switch alone decides. Opening the channel removes VIEW and does not set it
    // to allow, so that nothing special is said any more.
    if (id === EVERYONE) return [id, hidden ? { ...rest, VIEW: 'deny' } : rest]
    if (granted.includes(id)) return [id, { ...rest, VIEW: 'allow' }]
    // A role that is not ticked loses an earlier allow: { VIEW: 'allow' } becomes {}. A deny is
    // kept, since an empty box cannot show it and saving would otherwise wipe it out.
    return [id, view === 'deny' ? { ...rest, VIEW: 'deny' } : rest]
  }
  // Everyone is included even without an entry, as are roles ticked for the first time. The set
  // keeps an id that comes from several of these from being worked out twice.
  const ids = new Set([EVERYONE, ...Object.keys(overrides), ...granted.map(String)])
  return Object.fromEntries([...ids].map(own))
}

/**
 * Server and channel are looked up once, at opening. The form is filled from them, and on saving
 * the changes are measured against them.
 */
export function openChannelEdit(id: string) {
  const guild = guildOf(id)
  const channel = channelOf(id)
  if (!guild || !channel) return
  // Everyone is left out of the boxes, since the private switch speaks for it.
  const roles = guild.roles.filter((role) => role.id !== EVERYONE)
  // A box is ticked only where VIEW is allowed outright, so a role with a deny and one with no
  // entry look the same.
  const sees = ({ id: role, name, color }: Role) => html`
    <label class="choice"><input type="checkbox" name="sees" value=${role} ?checked=${channel.overrides?.[role]?.VIEW === 'allow'}><i class="gem" style="--own: ${color}"></i>${name}</label>`
  const content = () => html`
    <h2 id="channel-modal-title">Edit #${channel.name}</h2>
    ${line('name', 'Name', channel.name, { most: 30 })}
    ${flag('private', 'Private Channel', isPrivate(channel))}
    ${roles.length ? html`<fieldset class="perms sees"><small>Roles that see it when it is private</small>${roles.map(sees)}</fieldset>` : nothing}
    ${channelFields(guild, channel)}
    <footer>${closeButton('channel-modal')}<button id="channel-save" class="main">Save</button></footer>`
  return dialog('channel-modal', content, async (data) => {
    // Given the present address, so that a video which was already there is not checked again.
    await checkAmbience(data, channel.bgv)
    await api('PATCH', path`/api/guilds/${guild.id}/channels/${id}`, {
      name: written(data, 'name'),
      overrides: overridesFor(channel, data.has('private'), data.getAll('sees')),
      ...settingsIn(data, guild, channel),
    })
    // Goes after the settings, so if those are refused, tags and templates are left as they were.
    // An error in either ends the saving before the refresh.
    await keepLists(channel, data)
    await refreshGuilds().catch(() => {})
  })
}
