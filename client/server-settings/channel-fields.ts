/** The settings of a channel as a form: what each kind of channel can be told, and how that is read again. */
import { html, nothing } from 'lit-html'
import type { ChannelType, GuildChannel, GuildView } from '../../common/records/guild.ts'
import { uploadFetch } from '../media/upload.ts'
import { ambCheck, ambTierName } from '../media/video-length.ts'
import { fieldsOf, fill, type Options, written } from '../page/fields.ts'
import { icon, iconButton } from '../page/icons.ts'
import { attempt, toast } from '../page/notices.ts'
import { nameOf } from '../people/users.ts'
import { guildCan, isVoice } from '../places/rights.ts'

/** A channel, or what is known of one that is about to be made. */
type Known = Partial<GuildChannel> & { type: ChannelType }

/**
 * Pairs of a value and its words, here in seconds. The value is what the form hands back, as text,
 * and settingsIn turns it into a number.
 */
const SLOW: Options = [
  [0, 'Off'],
  [5, '5 seconds'],
  [10, '10 seconds'],
  [60, '1 minute'],
  [300, '5 minutes'],
  [900, '15 minutes'],
  [3_600, '1 hour'],
]
const VISIBLE: Options = [
  ['default', 'Default (always visible)'],
  ['spoiler', 'Spoiler (media blurred until tapped)'],
  ['age', 'Age-restricted (confirm to view)'],
]
const FITS: Options = [
  ['cover', 'Fill (crop edges)'],
  ['contain', 'Fit (whole image)'],
]
const LAYERS: Options = [
  ['behind', 'Video behind image (image covers video)'],
  ['video', 'Video only (hide the image)'],
  ['image', 'Image only (hide the video)'],
]
const PICTURES: Options = [
  ['auto', 'Auto (best for everyone)'],
  ['720p', '720p'],
]
/**
 * Builds the pairs from bare numbers: 64 gives “64 kbps”, and the last one, 512, is marked as the
 * highest.
 */
const BITRATES: Options = [8, 16, 32, 64, 96, 128, 256, 384, 512].map((kbps) => [
  kbps,
  `${kbps} kbps${kbps === 512 ? ' (MAX)' : ''}`,
])
const REGIONS: Options = [
  ['auto', 'Automatic'],
  ['us', 'US'],
  ['eu', 'EU'],
  ['asia', 'Asia'],
]

/**
 * One set of field makers for both channel forms. The field for an address is written out by hand
 * below and has to keep to the same “ch-” ids, since upload and removeBackground find it by them.
 */
export const { line, flag, select, number, area } = fieldsOf('ch')

const WEB = '(https?://|/uploads/|/lottie/).+'

/** Something from the web or from an upload; anything else would not be taken over. */
const address = (name: string, words: string, value = '') => html`
  <label class="field grow"><span>${words}</span>
    <input id="ch-${name}" name=${name} maxlength="500" pattern=${WEB} title="An address that begins with https:// or /uploads/" autocomplete="off" .defaultValue=${value}></label>`

async function upload({ target }: Event) {
  // Nothing chosen and a failed upload end alike: sent is empty, and the address in the field
  // stays as it was.
  const file = target instanceof HTMLInputElement ? target.files?.[0] : undefined
  const sent = file && (await attempt(() => uploadFetch(file), document.querySelector('#ch-bg-upload')))
  if (!sent) return
  // Only the field is filled. The channel takes the background over when the form is sent.
  fill('ch-bg-url', sent.url)
  toast('🖼️ Background uploaded')
}

/**
 * Empties the field and nothing more; until the form is saved, the channel keeps its background.
 */
function removeBackground() {
  fill('ch-bg-url')
  toast('🗑 Background cleared — Save to apply')
}

/**
 * The defaults here stand for a channel that has not been told otherwise, and also for one still
 * to be made. The file input is hidden and is opened by the Upload button.
 */
const look = ({ bg, bgFit = 'cover', bgv, bgLayer = 'behind', banner, intro }: Known) => html`
  <div class="line">
    ${address('bg-url', 'Background (image/GIF URL)', bg)}
    <button type="button" id="ch-bg-upload" @click=${() => document.querySelector<HTMLElement>('#ch-bg-file')?.click()}>${icon('image')}Upload</button>
    <span id="ch-bg-remove">${iconButton('remove', 'Remove background', removeBackground)}</span>
    <input type="file" id="ch-bg-file" accept="image/*" hidden @change=${upload}>
  </div>
  ${select('bg-fit', 'Background fit', FITS, bgFit)}
  ${address('bgv', 'Ambient motion (mp4/webm, YouTube link, or Lottie .json — 10 min free, up to 6h with Ambient tiers; Lottie loops free)', bgv)}
  ${select('bg-layer', 'Image + video together', LAYERS, bgLayer)}
  ${address('banner', 'Header banner (image URL behind the channel title)', banner)}
  ${address('intro', 'Intro bumper (mp4/webm ≤10s, plays on entering)', intro)}`

/** Refuses a new ambient video that is longer than the person's tier allows. */
export async function checkAmbience(data: FormData, before = '') {
  // An empty or unchanged address passes without a check. Someone whose tier no longer covers the
  // video can thus still save other changes to the channel. A new channel has no earlier address,
  // so any address given is checked.
  const address = written(data, 'bgv')
  if (!address || address === before) return
  const { ok, needMin, haveMin } = await ambCheck(address)
  if (!ok)
    throw new Error(`That video needs ${ambTierName(needMin)} — you have ${ambTierName(haveMin)} (💎 Shop → Upgrades)`)
}

/**
 * Both fills the field and serves in settingsIn to tell whether it was changed. The two must give
 * the same text for the same ids, or an untouched field would look edited.
 */
const exempt = (guild: GuildView, ids: readonly string[] = []) => ids.map((id) => nameOf(id, guild.id)).join(', ')

/**
 * One template to a line, as “title | body”. keepLists compares the form with this same text, so a
 * change in how it is written must hold for both.
 */
export const templatesOf = ({ postTemplates = [] }: Pick<GuildChannel, 'postTemplates'>) =>
  postTemplates.map(({ title, body }) => `${title} | ${body}`).join('\n')

/**
 * Some fields are drawn only at times: tags for a forum, exempt members for those who manage
 * messages. A field that was not drawn is missing from the form's data, and the readers must tell
 * that apart from an empty one.
 */
const forReading = (guild: GuildView, channel: Known) => html`
  ${look(channel)}
  ${channel.type === 'forum' ? line('forumtags', 'Forum tags (comma, forums only)', channel.forumTags?.join(', ')) : nothing}
  ${area('posttpl', 'Post templates', templatesOf(channel), { hint: 'title | body, one per line' })}
  ${select('slowmode', 'Slowmode (per-channel)', SLOW, channel.slowmode ?? 0)}
  ${
    guildCan(guild, 'MANAGE_MESSAGES')
      ? line(
          'slowexempt',
          'Slowmode-exempt members (usernames, comma-separated — mods only)',
          exempt(guild, channel.slowExempt),
          { most: 1_000 },
        )
      : nothing
  }
  ${select('contentvis', 'Content visibility', VISIBLE, channel.contentVis ?? 'default')}
  ${number('autothread', 'Auto-thread after N replies (0 = off, 2–25 — busy posts open their own thread)', channel.autothreadAfter ?? 0, [0, 25])}
  ${flag('jukebox', 'Jukebox room (queued listening for everyone here)', channel.jukebox)}
  ${flag('announce', 'Announcement channel (mods post, everyone reads, other servers can follow)', channel.announce)}
  ${flag('suggest', 'Suggestion channel (auto 👍👎 + status via tags)', channel.suggest)}
  ${flag('dungeon', 'AI dungeon room (the story continues itself)', channel.dungeon)}
  ${flag('rssout', 'Public RSS feed for this channel (readable without login at /rss/…)', channel.rssOut)}`

/**
 * The defaults come through ??, so a saved limit of 0 stays 0 and does not turn into 25. Speaker
 * slots are offered for a stage alone.
 */
const forTalking = ({ type, userLimit, stageSlots, bitrate, videoQ, region, tempLobby }: Known) => html`
  ${number('limit', 'User limit (voice, 0 = as many as usual)', userLimit ?? 25, [0, 99])}
  ${type === 'stage' ? number('stageslots', 'Stage speaker slots (stages)', stageSlots ?? 8, [1, 50]) : nothing}
  ${select('bitrate', 'Audio bitrate (voice)', BITRATES, bitrate ?? 64)}
  ${select('videoq', 'Video quality (voice)', PICTURES, videoQ ?? 'auto')}
  ${select('region', 'Region override (voice)', REGIONS, region ?? 'auto')}
  ${flag('templobby', 'Temporary voice (clones a personal room on join, deletes when empty)', tempLobby)}`

/**
 * Whether a channel is for voice decides which half is drawn. settingsIn must decide in the same
 * way: a number field that is missing would be read as null, and Number makes 0 of that.
 */
export const channelFields = (guild: GuildView, channel: Known) => html`
  ${line('category', 'Category', channel.category || 'CHAT', { most: 20 })}
  ${line('topic', 'Topic', channel.topic)}
  ${isVoice(channel) ? forTalking(channel) : forReading(guild, channel)}`

/** The members whom these names mean, as they are called here. */
function membersNamed(guild: GuildView, typed: string) {
  // “Ann#12, bob” gives “ann” and “bob”: whatever follows the sign is cut off, and capitals do not
  // matter.
  const names = typed.split(',').map((name) => name.split('#')[0]?.trim().toLowerCase())
  return names.flatMap((name) => {
    // Names are compared as nameOf gives them for this server, the same way exempt writes them. An
    // empty or unknown name is left out, and of two members with one name the first is taken.
    const found = name && guild.members.find(({ userId }) => nameOf(userId, guild.id).toLowerCase() === name)
    return found ? [found.userId] : []
  })
}

/** What the form says, as the world takes it. Only who may say it sends who is exempt, and only when it changed. */
export function settingsIn(data: FormData, guild: GuildView, channel: Known) {
  const common = { category: written(data, 'category'), topic: written(data, 'topic') }
  // Voice channels stop here, so none of the fields for reading are sent for them. A checkbox that
  // is not ticked is missing from the data, which is why the switches are read with has and not by
  // value.
  if (isVoice(channel))
    return {
      ...common,
      userLimit: Number(data.get('limit')),
      ...(channel.type === 'stage' && { stageSlots: Number(data.get('stageslots')) }),
      bitrate: Number(data.get('bitrate')),
      videoQ: data.get('videoq'),
      region: data.get('region'),
      tempLobby: data.has('templobby'),
    }
  // Null when the field was not drawn, and then nothing is said of exempt members. The check for a
  // string below rests on this.
  const typed = data.get('slowexempt')
  // Exempt members are added only if their text differs from what the field began with. Turning
  // names back into ids drops those that match no member, so an untouched list is better not sent
  // at all. Spreading false adds no key.
  return {
    ...common,
    bg: written(data, 'bg-url'),
    bgFit: data.get('bg-fit'),
    bgv: written(data, 'bgv'),
    bgLayer: data.get('bg-layer'),
    banner: written(data, 'banner'),
    intro: written(data, 'intro'),
    slowmode: Number(data.get('slowmode')),
    contentVis: data.get('contentvis'),
    autothreadAfter: Number(data.get('autothread')),
    jukebox: data.has('jukebox'),
    announce: data.has('announce'),
    suggest: data.has('suggest'),
    dungeon: data.has('dungeon'),
    rssOut: data.has('rssout'),
    ...(typeof typed === 'string' &&
      typed !== exempt(guild, channel.slowExempt) && { slowExempt: membersNamed(guild, typed) }),
  }
}
