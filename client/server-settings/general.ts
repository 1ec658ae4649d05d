/** What a server is called, how it presents itself, what it promises, and who pays for it. */
import { html, nothing } from 'lit-html'
import type { GuildView } from '../../common/records/guild.ts'
import { ambCheck, ambTierName } from '../media/video-length.ts'
import { api, path } from '../page/api.ts'
import type { Options } from '../page/fields.ts'
import { written } from '../page/fields.ts'
import { attempt, toast, wordsOf } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { label } from '../page/words.ts'
import { keepGuilds } from '../places/lists.ts'
import { isStaff, isVoice } from '../places/rights.ts'
import { askHosting, cohostNow, hostingFields } from './hosting.ts'
import { reports } from './reports.ts'
import { area, flag, guildNow, line, number, part, select, textChannels } from './section.ts'
import { keepNote, noteOn, pullPnotes } from './server-notes.ts'

/**
 * Both requests are started without waiting, so the section is drawn at once. A failure to get the
 * notes is swallowed and doesn't hold up the settings.
 */
export function open(guildId: string) {
  askHosting(guildId)
  pullPnotes().catch(() => {})
}

const FILTERS = [
  ['off', 'Off'],
  ['friends', 'Blur unless friends'],
  ['all', 'Blur everything'],
] as const

/**
 * The values are hours: 168 is 7 days of 24. They become strings in the form, and `settingsIn`
 * makes numbers of them again.
 */
const IDLE = [
  [0, 'Never'],
  [1, 'After 1 hour idle'],
  [24, 'After 24 hours idle'],
  [72, 'After 3 days idle'],
  [168, 'After 7 days idle'],
] as const

/** Money, privacy and look are the host's. */
const isHosts = ({ ownerId }: GuildView) => ownerId === S.user?.id || isStaff()

/** Nobody else can change these, and they are not sent then. */
const hosts = (guild: GuildView, content: unknown) => html`
  <fieldset ?disabled=${!isHosts(guild)} title=${isHosts(guild) ? nothing : 'Only the host changes this'}>${content}</fieldset>`

/**
 * The compliance answers are kept as the strings 'yes' and '', not as booleans; `promises`
 * compares with 'yes' when it draws them.
 */
const yes = (on: boolean) => (on ? 'yes' : '')

/** What the form says, as the world takes it. */
function settingsIn(data: FormData, guild: GuildView) {
  const cohost = written(data, 'cohost')
  // `undefined` means that the cohost has not been learnt yet, which is not the same as an empty
  // string, where there is known to be none.
  const known = cohostNow()
  // An unticked checkbox is missing from the form data, hence `has`. Fields in a disabled fieldset
  // are missing too, so without the `isHosts` check anyone else's save would send the host's
  // switches as off. An empty or zero number falls back: 10 minutes, 3 stars. With `ann` known as
  // cohost, an emptied field sends '', an unchanged one sends nothing.
  return {
    name: data.get('name'),
    description: data.get('desc'),
    icon: written(data, 'icon').slice(0, 16),
    discoverable: data.has('discover'),
    adultOnly: data.has('adultonly'),
    bannerVideo: written(data, 'bannervideo'),
    inviteBg: written(data, 'invitebg'),
    mediaFilter: data.get('mediafilter'),
    afk: { channelId: data.get('afk-chan'), minutes: Number(data.get('afk-min')) || 10 },
    threadArchiveH: Number(data.get('threadarchive')),
    starboard: { channelId: data.get('starboard'), threshold: Number(data.get('starthresh')) || 3 },
    compliance: {
      takeout: yes(data.has('c-takeout')),
      deleteme: yes(data.has('c-delete')),
      rules: yes(data.has('c-rules')),
      contact: written(data, 'c-contact'),
    },
    ...(isHosts(guild) && {
      private: data.has('private'),
      themePack: { ...guild.themePack, theme: written(data, 'housetheme') },
      hostingAuto: data.has('hostauto'),
      hostingSplit: data.get('hostsplit'),
      // An empty field says nothing before it is known who was in it.
      ...((cohost || known !== undefined) && cohost !== known && { cohost }),
    }),
  }
}

async function setLockdown({ id, raidLock }: GuildView, on: boolean) {
  // The lock has its own address and is posted only when the tick differs from the guild's state,
  // so an ordinary save doesn't touch it. A failure is shown as a message and not thrown, so the
  // rest of the save goes on.
  if (on === !!raidLock) return
  await api('POST', path`/api/guilds/${id}/raidlock`, { off: !on }).catch((error) =>
    toast(`⚠️ Raid lock: ${wordsOf(error)}`),
  )
}

/** Whether the person's tier is enough for a new banner. */
async function bannerFits(address: string, { bannerVideo = '' }: GuildView) {
  // Removing the banner or leaving it as it was needs no check, which spares a wait at every other
  // save.
  if (!address || address === bannerVideo) return true
  toast('🌌 Checking banner length…')
  // The answer carries the tier that is needed and the one the person has, and both are named in
  // the message when the length is too much.
  const { ok, needMin, haveMin } = await ambCheck(address)
  if (!ok)
    toast(
      html`⚠️ That banner needs <b>${ambTierName(needMin)}</b> — you have ${ambTierName(haveMin)} (💎 Shop → Upgrades)`,
    )
  return ok
}

/** The world passes over an address that it can't use. */
const PICTURES = [
  ['bannerVideo', 'The banner stays as it was: it takes the address of an mp4 or webm file'],
  ['inviteBg', 'The invite background stays as it was: it takes the address of a picture'],
] as const

async function save(form: HTMLFormElement) {
  // The guild is looked up at the moment of saving, so the comparisons below are with its latest
  // known state.
  const guild = guildNow()
  if (!guild) return
  // The form is read once, before the first wait, so every step below works with what stood there
  // when the button was pressed.
  const data = new FormData(form)
  await setLockdown(guild, data.has('raidlock'))
  // A banner that doesn't fit stops the save here: none of the other fields are sent, and the form
  // keeps them.
  if (!(await bannerFits(written(data, 'bannervideo'), guild))) return
  const wanted = settingsIn(data, guild)
  const { guild: stored } = await api<{ guild: GuildView }>('PATCH', path`/api/guilds/${guild.id}`, wanted)
  // The notes are not part of what is sent with the guild. They go their own way, and only once
  // the settings were accepted, since a failed request throws before this line.
  keepNote(guild.id, written(data, 'notes'))
  // The guild from the answer takes the place of the one with its id; the others stay the same
  // objects in the same order.
  await keepGuilds(S.guilds.map((own) => (own.id === stored.id ? stored : own)))
  askHosting(guild.id)
  toast('Server saved ✅')
  // What was asked for is compared with what came back. If a web page's address was sent as banner
  // and the old one returns, they differ and the warning appears; a missing value counts as ''.
  for (const [name, words] of PICTURES) if (wanted[name] !== (stored[name] ?? '')) toast(`⚠️ ${words}`)
}

/**
 * The button is taken from the event at once, and its `form` gives the fields to save. It
 * therefore has to stand inside a form, or the press does nothing.
 */
const press = ({ currentTarget: button }: Event) => {
  const form = button instanceof HTMLButtonElement && button.form
  if (form) attempt(() => save(form), button)
}

/**
 * The first argument of each field is the name `settingsIn` reads it by, and some differ from the
 * guild's own keys: 'desc' becomes `description`, 'discover' becomes `discoverable`. 'notes' is
 * read by `save` alone.
 */
const identity = (guild: GuildView) => html`
  <div class="pair">
    ${line('name', 'Server name', guild.name, { most: 40 })}
    ${line('icon', 'Icon emoji (e.g. ⚡)', guild.icon, { most: 16 })}
  </div>
  ${area('desc', 'Description', guild.description, { most: 300 })}
  ${flag('discover', 'Discovery', guild.discoverable)}
  ${hosts(
    guild,
    html`${flag('private', '🔒 Private', guild.private)}<small>Private = hidden from Discovery hub, invite-only</small>`,
  )}
  ${area('notes', 'My private notes on this server (only you see this)', noteOn(guild.id), { most: 1_000 })}`

/**
 * Only the house look is reserved for the host; banner and invite background are open to everyone
 * who can manage the server.
 */
const look = (guild: GuildView) => {
  const { themePack, bannerVideo, inviteBg } = guild
  const theme = themePack?.theme
  return html`
    ${hosts(guild, line('housetheme', '🏠 House look (theme id, blank = none)', theme, { most: 40 }))}
    <small id="ss-house-status">${theme ? `House look live: ${theme} (members on default theme see it)` : ''}</small>
    ${line('bannervideo', 'Banner video mp4/webm/YouTube (10 min free, 6h max with tiers)', bannerVideo, { most: 500 })}
    ${line('invitebg', 'Invite background image URL', inviteBg, { most: 500 })}`
}

/**
 * A guild that never chose a filter is drawn as 'Off'. The lock is drawn here with the other
 * switches, though `save` sends it separately.
 */
const safety = ({ mediaFilter = 'off', raidLock, adultOnly }: GuildView) => html`
  ${select('mediafilter', 'Media filter', FILTERS, mediaFilter)}
  <small>Blurs images + video until tapped</small>
  ${flag('raidlock', '🛡️ Raid lockdown (mods post only)', raidLock)}<small>auto-arms on join spikes</small>
  ${flag('adultonly', label('🔞 18+ only (teen accounts blocked)', 'ban'), adultOnly)}`

const places = (guild: GuildView) => {
  // The fallbacks shown are 72 hours, 10 minutes and 3 stars. The last two match those in
  // `settingsIn`, so drawing and saving agree on them.
  const { channels, afk, threadArchiveH = 72, starboard } = guild
  // Only voice channels can be the place for the silent, while the starboard takes text channels.
  const calls: Options = channels.filter(isVoice).map(({ id, name }) => [id, name])
  return html`
    <div class="pair">
      ${select('afk-chan', '😴 AFK channel', [['', 'Off'], ...calls], afk?.channelId ?? '')}
      ${number('afk-min', 'min silent', afk?.minutes ?? 10, [1, 120])}
      ${select('starboard', '⭐ Starboard channel', [['', 'Off'], ...textChannels(guild)], starboard?.channelId ?? '')}
      ${number('starthresh', 'Stars needed', starboard?.threshold ?? 3, [2, 25])}
    </div>
    ${select('threadarchive', 'Thread archive', IDLE, threadArchiveH)}`
}

const promises = ({ compliance = {} }: GuildView) => {
  const { takeout, deleteme, rules, contact } = compliance
  // Each 'yes' counts one and any contact counts one more: export and rules with an address make
  // `3/4`. The number is from the stored guild, so it doesn't move while boxes are ticked.
  const kept = [takeout, deleteme, rules].filter((own) => own === 'yes').length + (contact ? 1 : 0)
  return html`
    <small id="ss-compliance-pill">owner-attested ${kept}/4</small>
    ${flag('c-takeout', 'Members can export data', takeout === 'yes')}
    ${flag('c-delete', 'Members can self-delete', deleteme === 'yes')}
    ${flag('c-rules', 'Rules published', rules === 'yes')}
    ${line('c-contact', 'Privacy contact (email)', contact, { most: 120 })}`
}

/**
 * One button at the end saves the fields of all these parts in a single press. The hosting fields
 * are wrapped in `hosts`, so for others they are shown but disabled.
 */
export const pane = (guild: GuildView) => [
  part('Server', identity(guild)),
  part('Look', look(guild)),
  part('Safety', safety(guild)),
  part('Channels with a purpose', places(guild)),
  part('Hosting', hosts(guild, hostingFields(guild))),
  part(label('📋 Compliance', 'shield'), promises(guild)),
  part('Reports', reports(guild)),
  html`<div class="keep"><button type="button" class="main" id="ss-save" @click=${press}>Save</button></div>`,
]
