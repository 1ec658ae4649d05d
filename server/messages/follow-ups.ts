/** What happens once a message was answered: care, votes on suggestions, and replies for those who are away. */
import type { Guild } from '../../common/records/guild.ts'
import type { DmChannel, Message } from '../../common/records/message.ts'
import { guildChan, messageById, userById } from '../core/look-ups.ts'
import { attempt, type World } from '../core/world.ts'
import { audit } from '../guilds/audit.ts'
import { HELPER, say } from './create.ts'
import { ensureDm } from './dms.ts'
import { tell } from './tell.ts'

/**
 * The word boundary in front keeps 'myselfharm' out. 'suicid' has none behind it, so that
 * 'suicide' and 'suicidal' both match, and 'self.?harm' takes 'selfharm', 'self-harm' and 'self
 * harm'.
 */
const CRISIS = /\bkill myself\b|\bkilling myself\b|\bsuicid|\bself.?harm\b|\bwant to die\b|\bend my life\b/i
/** An international directory of lines where someone listens. */
const HELP_LINES = 'https://findahelpline.com'
/**
 * In milliseconds.
 */
const AWAY_PAUSE = 10 * 60_000

const crisisCheck = (content: string) => CRISIS.test(content)

function care(world: World, { authorId, channelId, content }: Message, guild: Guild | undefined) {
  if (userById(world, authorId)?.bot || !crisisCheck(content)) return
  const note = [
    "💛 Hey — your message worried me. If you're struggling, please reach out now:",
    `• **US:** call/text 988 · **UK:** Samaritans 116 123 · **Intl:** ${HELP_LINES}`,
    '• Talk to someone you trust, or message the mods here — they can see this flag and want to help, not punish.',
  ]
  // The note goes to a private conversation with the writer, so the channel does not see it.
  say(world, ensureDm(world, authorId, HELPER).id, note.join('\n'))
  // The entry names the writer and the channel but does not quote the message. A direct
  // conversation has no guild, and so no entry.
  if (guild) audit(world, guild.id, 'auto', 'CRISIS_FLAG', authorId, channelId)
}

function offerVotes(world: World, message: Message) {
  // This runs after the answer, when the message may already be gone or replaced. Comparing the
  // objects keeps votes from being put on one that the store no longer holds.
  const isThere = messageById(world, message.id) === message
  if (!isThere || !guildChan(world, message.channelId)?.channel.suggest || message.authorId === HELPER) return
  // Only absent emojis are added, so a reaction that came first keeps its voters and is not
  // doubled.
  const missing = ['👍', '👎'].filter((emoji) => !message.reactions.some((own) => own.emoji === emoji))
  message.reactions = [...message.reactions, ...missing.map((emoji) => ({ emoji, userIds: [] }))]
  world.save()
  tell(world, 'message_update', message)
}

/** Answers for someone whose status says that they are away, at most every ten minutes to the same person. */
function answerForAway(world: World, message: Message, dm: DmChannel) {
  const away = userById(world, dm.memberIds.find((id) => id !== message.authorId) ?? '')
  // Switching the reply on is not enough: a status text or an emoji must be set too. Replies in
  // threads get no answer.
  if (message.threadParent || !away?.dmAuto || !(away.customStatus || away.statusEmoji)) return
  const { store } = world
  // The key has a direction: the person away comes first, then the one who is answered. Each pair
  // has its own pause.
  const key = `${away.id}>${message.authorId}`
  const recent = Object.entries(store.dmAutoLog ?? {}).filter(([, at]) => Date.now() - at < AWAY_PAUSE)
  if (recent.some(([own]) => own === key)) return
  // Written from the recent entries only, so those older than the pause drop out whenever a reply
  // is sent.
  store.dmAutoLog = Object.fromEntries([...recent, [key, Date.now()]])
  const status = `${away.statusEmoji ?? ''} ${away.customStatus || away.status}`
  // An empty greeting falls back to the standard sentence; a long one is cut at 200 characters.
  const hello = away.dmHello.slice(0, 200) || "I'll get back to you soon!"
  say(world, dm.id, `💤 **${away.username}** auto-reply (${status}): *${hello}*`)
}

export function followUps(world: World) {
  world.when('messagePosted', ({ message, guild, dm }) => {
    // The answer leaves first.
    setImmediate(() => {
      // Each step is a separate attempt with its own label. The reply for someone away is tried
      // only in direct conversations.
      attempt(world, 'care', () => care(world, message, guild))
      attempt(world, 'suggestions', () => offerVotes(world, message))
      if (dm) attempt(world, 'away', () => answerForAway(world, message, dm))
    })
  })
}
