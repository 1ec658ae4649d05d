/** What an account may do more of with the tiers it owns. The highest owned tier counts, whatever lies below it. */
import type { User } from './records/user.ts'

type Owner = Pick<User, 'entitlements'> | null | undefined

/** Tiers from the highest to the lowest, each with its value. */
const ladder =
  <Value>(base: Value, tiers: readonly (readonly [string, Value])[]) =>
  (owner: Owner): Value =>
    tiers.find(([tier]) => owner?.entitlements?.includes(tier))?.[1] ?? base

/** Characters of a message. */
export const msgLenOf = ladder(4_000, [
  ['msglen_t5', 128_000],
  ['msglen_t4', 64_000],
  ['msglen_t3', 32_000],
  ['msglen_t2', 16_000],
  ['msglen_t1', 8_000],
])
/** Options of a poll. */
export const pollOptsOf = ladder(4, [
  ['poll_t3', 16],
  ['poll_t2', 12],
  ['poll_plus', 8],
])
/** Attachments of a message. */
export const attachMaxOf = ladder(10, [
  ['attach_t3', 30],
  ['attach_t2', 20],
  ['attach_t1', 15],
])
/** Roles in a guild beyond the guild's own limit. */
export const roleBonusOf = ladder(0, [
  ['role_t3', 25],
  ['role_t2', 10],
  ['role_t1', 5],
])
/** Emojis that a guild may hold when that person adds one, before what the guild itself brings. */
export const emojiSlotsOf = ladder(50, [
  ['emoji_t5', 5_000],
  ['emoji_t4', 2_500],
  ['emoji_t3', 1_000],
  ['emoji_t2', 500],
  ['emoji_t1', 200],
  ['emoji_plus', 200],
])
/** Scheduled events in a guild beyond the guild's own limit. */
export const eventBonusOf = ladder(0, [
  ['event_t3', 40],
  ['event_t2', 15],
  ['event_t1', 5],
])
/** People in a group conversation, its maker included. */
export const groupDmMaxOf = ladder(10, [
  ['groupdm_t5', 50],
  ['groupdm_t4', 30],
  ['groupdm_t3', 20],
  ['groupdm_t2', 15],
  ['groupdm_t1', 12],
])
/** Voice notes: bits per second (0: as the recorder likes) and seconds. */
export const voiceSpecOf = ladder({ br: 0, max: 300 }, [
  ['voice_t3', { br: 256_000, max: 1_800 }],
  ['voice_t2', { br: 128_000, max: 1_200 }],
  ['voice_t1', { br: 64_000, max: 600 }],
])
/** Results of a search for GIFs or stickers. */
export const giphyLimitOf = ladder(16, [
  ['giphy_t2', 64],
  ['giphy_t1', 32],
])
/** The assistant: milliseconds between questions, and characters of an answer. */
export const aiSpecOf = ladder({ cd: 5_000, len: 2_000 }, [
  ['ai_t2', { cd: 1_000, len: 4_000 }],
  ['ai_t1', { cd: 2_000, len: 3_000 }],
])
/** Pictures on request: edge in pixels, and whether the wish is worked out first. */
export const aiImgSpecOf = ladder({ size: 768, enhance: false }, [
  ['img_t2', { size: 1024, enhance: true }],
  ['img_t1', { size: 1024, enhance: false }],
])
/** Characters of the custom status. Long biographies bring longer ones along. */
export const statusMaxOf = ladder(128, [
  ['status_t2', 2_048],
  ['status_t1', 1_024],
  ['bio_pro', 512],
  ['bio_plus', 256],
])
/** Characters of what someone says of themselves. */
export const bioMaxOf = ladder(500, [
  ['bio_pro', 5_000],
  ['bio_plus', 2_000],
])
/** People mentioned in one message. */
export const mentionMaxOf = ladder(5, [['mention_plus', 10]])

const tierOf = (family: string) =>
  ladder(
    0,
    [5, 4, 3, 2, 1].map((tier) => [`${family}_t${tier}`, tier] as const),
  )
/** Which avatar motions and how many at once. */
export const avaTierOf = tierOf('avafx')
/** What the profile's playlist can do. */
export const songTierOf = tierOf('song')
/** How well and how long one's screen is recorded; 0 is not at all. */
export const capTierOf = tierOf('cap')
/** How good the GIFs are that one makes. */
export const gifTierOf = tierOf('gif')
/** Tracks in the profile's playlist. */
export const songCapOf = (owner: Owner) => [1, 2, 3, 5, 8, 12][songTierOf(owner)] ?? 1

const stackTierOf = tierOf('stack')
/** Decorations worn at once. */
export const stackSlotsOf = (owner: Owner) => 1 + stackTierOf(owner)
export const stackFxOf = (owner: Owner) => (({ 5: 'show', 4: 'aura' }) as const)[stackTierOf(owner)] ?? ''
