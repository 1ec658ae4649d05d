/** Making a channel, and changing one. */
import { html, nothing } from 'lit-html'
import { EVERYONE } from '../../common/permissions.ts'
import type { ChannelType, GuildChannel, Override, Overrides, Role } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'
import { closeButton, dialog } from '../page/dialogs.ts'
import { icon } from '../page/icons.ts'
import { toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { nameOf } from '../people/users.ts'
import { channelOf, guildOf } from '../places/find.ts'
import { TYPE_GLYPHS } from '../places/glyphs.ts'
import { refreshGuilds } from '../places/lists.ts'
import { openChannel } from '../places/open.ts'
import { guildCan, isPrivate, isVoice } from '../places/rights.ts'

const TYPES: readonly [ChannelType, string, string][] = [
  ['text', 'Text', 'Send messages, images, GIFs, emoji, opinions, and puns'],
  ['forum', 'Forum', 'A space for organized discussions'],
  ['voice', 'Voice', 'Hang out together with voice, video, and screen share'],
  ['stage', 'Stage', 'Spotlight a few speakers for the audience'],
]

const HIDDEN: Overrides = { [EVERYONE]: { VIEW: 'deny' } }

const written = (data: FormData, name: string) => String(data.get(name) ?? '').trim()

/** Channel names are written small and in one piece. */
export const channelName = (typed: string) => typed.trim().toLowerCase().replace(/\s+/g, '-').slice(0, 30)

export function openChannelCreate(category = 'CHAT', type: string = 'text') {
  const guild = S.activeGuild
  if (!guild) return
  const choice = ([id, name, words]: (typeof TYPES)[number]) => html`
    <label class="choice type"><input type="radio" name="type" value=${id} ?checked=${id === type}>${icon(TYPE_GLYPHS[id])}<span><b>${name}</b><small>${words}</small></span></label>`
  const content = () => html`
    <h2 id="channel-modal-title">Create Channel</h2>
    <p class="hint" id="ch-create-cat">in ${category}</p>
    <div id="ch-ctype" role="radiogroup" aria-label="Channel type">${TYPES.map(choice)}</div>
    <label class="field"><span>Name</span><span class="with-icon">${icon('channel')}<input id="ch-new-name" name="name" placeholder="new-channel" maxlength="30" autocomplete="off" autofocus></span></label>
    <label class="choice"><input type="checkbox" class="switch" id="ch-new-private" name="private">Private Channel</label>
    <small>Only staff and granted roles can view this channel.</small>
    <footer>${closeButton('channel-modal')}<button id="ch-create-go" class="main">Create Channel</button></footer>`
  return dialog('channel-modal', content, async (data) => {
    const name = channelName(written(data, 'name'))
    if (!name) throw new Error('Name it first')
    const hidden = data.has('private')
    const wanted = { name, type: data.get('type'), category, ...(hidden && { overrides: HIDDEN }) }
    const { channel } = await api<{ channel: GuildChannel }>('POST', path`/api/guilds/${guild.id}/channels`, wanted)
    await refreshGuilds().catch(() => {})
    toast(html`✅ Channel <b>#${name}</b> created${hidden ? ' (private)' : ''}`)
    if (!isVoice(channel)) openChannel(channel.id)
  })
}

const SLOW = [
  [0, 'Off'],
  [5, '5 seconds'],
  [10, '10 seconds'],
  [60, '1 minute'],
  [300, '5 minutes'],
  [900, '15 minutes'],
  [3_600, '1 hour'],
] as const
const VISIBLE = [
  ['default', 'Default (always visible)'],
  ['spoiler', 'Spoiler (media blurred until tapped)'],
  ['age', 'Age-restricted (confirm to view)'],
] as const

const select = (
  name: string,
  words: string,
  options: readonly (readonly [string | number, string])[],
  chosen: unknown,
) => html`
  <label class="field"><span>${words}</span><select id="ch-${name}" name=${name}>
    ${options.map(([value, label]) => html`<option value=${value} ?selected=${value === chosen}>${label}</option>`)}
  </select></label>`

const field = (name: string, words: string, value: string | undefined, most = 300) => html`
  <label class="field"><span>${words}</span><input id="ch-${name}" name=${name} maxlength=${most} autocomplete="off" .defaultValue=${value ?? ''}></label>`

const flag = (name: string, words: string, value: boolean | undefined) => html`
  <label class="choice"><input type="checkbox" class="switch" id="ch-${name}" name=${name} ?checked=${value}>${words}</label>`

/** The members whom these names mean, as they are called here. */
function membersNamed(typed: string) {
  const names = typed.split(',').map((name) => name.split('#')[0]?.trim().toLowerCase())
  const members = S.activeGuild?.members ?? []
  return names.flatMap((name) => {
    const found = name && members.find(({ userId }) => nameOf(userId, S.guildId).toLowerCase() === name)
    return found ? [found.userId] : []
  })
}

/** Who may see the channel: everyone, or staff and these roles. What else was said of a role stays. */
function overridesFor(
  { overrides = {} }: GuildChannel,
  hidden: boolean,
  granted: readonly FormDataEntryValue[],
): Overrides {
  const own = (id: string): [string, Override] => {
    const { VIEW: view, ...rest } = overrides[id] ?? {}
    if (id === EVERYONE) return [id, hidden ? { ...rest, VIEW: 'deny' } : rest]
    if (granted.includes(id)) return [id, { ...rest, VIEW: 'allow' }]
    return [id, view === 'deny' ? { ...rest, VIEW: 'deny' } : rest]
  }
  const ids = new Set([EVERYONE, ...Object.keys(overrides), ...granted.map(String)])
  return Object.fromEntries([...ids].map(own))
}

export function openChannelEdit(id: string) {
  const guild = guildOf(id)
  const channel = channelOf(id)
  if (!guild || !channel) return
  const moderates = guildCan(guild, 'MANAGE_MESSAGES')
  const exempt = (channel.slowExempt ?? []).map((userId) => nameOf(userId, guild.id)).join(', ')
  const tags = channel.forumTags?.join(', ') ?? ''
  const roles = guild.roles.filter((role) => role.id !== EVERYONE)
  const sees = ({ id: role, name, color }: Role) => html`
    <label class="choice"><input type="checkbox" name="sees" value=${role} ?checked=${channel.overrides?.[role]?.VIEW === 'allow'}><i class="gem" style="--own: ${color}"></i>${name}</label>`
  const content = () => html`
    <h2 id="channel-modal-title">Edit #${channel.name}</h2>
    ${field('name', 'Name', channel.name, 30)}
    ${field('category', 'Category', channel.category || 'CHAT', 20)}
    ${field('topic', 'Topic', channel.topic)}
    ${flag('private', 'Private Channel', isPrivate(channel))}
    ${roles.length ? html`<fieldset class="perms sees"><small>Roles that see it when it is private</small>${roles.map(sees)}</fieldset>` : nothing}
    ${
      isVoice(channel)
        ? nothing
        : html`
          ${channel.type === 'forum' ? field('forumtags', 'Forum tags (comma, forums only)', tags) : nothing}
          ${select('slowmode', 'Slowmode (per-channel)', SLOW, channel.slowmode ?? 0)}
          ${moderates ? field('slowexempt', 'Slowmode-exempt members (usernames, comma-separated — mods only)', exempt, 1_000) : nothing}
          ${select('contentvis', 'Content visibility', VISIBLE, channel.contentVis ?? 'default')}
          <label class="field"><span>Auto-thread after N replies (0 = off, 2–25 — busy posts open their own thread)</span>
            <input type="number" id="ch-autothread" name="autothread" min="0" max="25" .defaultValue=${String(channel.autothreadAfter ?? 0)}></label>
          ${flag('announce', 'Announcement channel (mods post, everyone reads, other servers can follow)', channel.announce)}
          ${flag('suggest', 'Suggestion channel (auto 👍👎 + status via tags)', channel.suggest)}
          ${flag('rssout', 'Public RSS feed for this channel (readable without login at /rss/…)', channel.rssOut)}`
    }
    <footer>${closeButton('channel-modal')}<button id="channel-save" class="main">Save</button></footer>`
  return dialog('channel-modal', content, async (data) => {
    const hidden = data.has('private')
    const typed = written(data, 'slowexempt')
    const change = {
      name: written(data, 'name'),
      category: written(data, 'category'),
      topic: written(data, 'topic'),
      overrides: overridesFor(channel, hidden, data.getAll('sees')),
      ...(!isVoice(channel) && {
        slowmode: Number(data.get('slowmode')),
        contentVis: data.get('contentvis'),
        autothreadAfter: Number(data.get('autothread')),
        announce: data.has('announce'),
        suggest: data.has('suggest'),
        rssOut: data.has('rssout'),
      }),
      ...(typed !== exempt && { slowExempt: membersNamed(typed) }),
    }
    await api('PATCH', path`/api/guilds/${guild.id}/channels/${id}`, change)
    const newTags = written(data, 'forumtags')
    if (newTags !== tags)
      await api('POST', path`/api/guilds/${guild.id}/forumtags`, { channelId: id, tags: newTags.split(',') })
    await refreshGuilds().catch(() => {})
  })
}
