/** Quests: what taking part is worth, for everyone and rung by rung. Server and page hold the same tables. */

export interface Quest {
  /**
   * Starts with `q_` for the quests written out below and with `l_` for the rungs of a ladder, so
   * the two sets can't collide.
   */
  id: string
  name: string
  desc: string
  /** The activity that it counts. */
  event: string
  /**
   * How many times the event must happen.
   */
  target: number
  /** Diamonds, before the earn multiplier. */
  reward: number
  glyph: string
}

/**
 * `target` comes before `reward`. Both are plain numbers, so the compiler accepts them swapped.
 */
const quest = (
  id: string,
  name: string,
  desc: string,
  event: string,
  target: number,
  reward: number,
  glyph: string,
): Quest => ({
  id,
  name,
  desc,
  event,
  target,
  reward,
  glyph,
})

/**
 * Several quests may count the same event: one `chat` message counts towards 1, 50 and 500 alike,
 * and towards the ladder's rungs too. Rewards are set by hand and follow no rate: 500 messages pay
 * 500 here, but 250 on the ladder.
 */
export const QUESTS: readonly Quest[] = [
  quest('q_first', 'First Words', 'Send your first message · earns a rank role', 'chat', 1, 10, '👋'),
  quest('q_chatter', 'Chatterbox', 'Send 50 messages · upgrades your rank role', 'chat', 50, 50, '💬'),
  quest('q_marathon', 'Marathon', 'Send 500 messages · top chat rank role', 'chat', 500, 500, '🏃'),
  quest('q_social', 'Socialite', 'Add 3 friends · earns a rank role', 'friend', 3, 75, '🤝'),
  quest('q_explorer', 'Explorer', 'Join 2 servers', 'guild_join', 2, 100, '🧭'),
  quest('q_founder', 'Founder', 'Create your own server', 'guild_create', 1, 150, '🏠'),
  quest('q_pollster', 'Pollster', 'Vote in 3 polls', 'poll', 3, 60, '📊'),
  quest('q_reactor', 'Reactor', 'Add 10 reactions', 'react', 10, 40, '❤️'),
  quest('q_eventgoer', 'Event-Goer', 'RSVP to an event', 'rsvp', 1, 30, '📅'),
  quest('q_shopper', 'Shopper', 'Buy any shop item', 'shop', 1, 100, '🛍️'),
  quest('q_glowup', 'Glow Up', 'Equip 3 decorations', 'equip', 3, 150, '✨'),
  quest('q_shutterbug', 'Shutterbug', 'Share 5 files or clips', 'attach', 5, 80, '📎'),
  quest('q_caller', 'Caller', 'Join voice 5 times · earns a rank role', 'voice', 5, 120, '📞'),
  quest('q_inviter', 'Inviter', 'Generate an invite link', 'invite', 1, 50, '📨'),
  quest('q_streamer', 'Streamer', 'Share your screen once', 'screen', 1, 200, '🖥️'),
  quest('q_veteran', 'Veteran', 'Claim 3 daily bonuses', 'daily', 3, 150, '🎖️'),
  quest('q_home', 'New Home', 'Join your first server', 'guild_join', 1, 30, '🏠'),
  quest('q_deco', 'First Look', 'Equip any decoration', 'equip', 1, 20, '✨'),
  quest('q_buddy', 'First Friend', 'Add your first friend', 'friend', 1, 25, '💛'),
  quest('q_daily1', 'Daily Habit', 'Claim your first daily', 'daily', 1, 15, '🎁'),
  quest('q_gifshare', 'Secret: GIF Star', 'Send a GIF (shh)', 'gif', 1, 20, '🤫'),
  quest('q_voicenote', 'Secret: Voice Memo', 'Send a voice note (shh)', 'voice_msg', 1, 30, '🤫'),
  quest('q_hangout', 'Hangout', 'Be in voice with 2+ others', 'hangout', 1, 120, '🎉'),
]

/**
 * One row of this shape stands for a whole ladder; `buildLadders` unfolds it into quests.
 */
export interface LadderFamily {
  /**
   * Part of every rung's id together with the target, so two families must not share an event.
   */
  event: string
  name: string
  glyph: string
  /**
   * Verb, target and noun are joined into the description, as in `Send 50 messages`.
   */
  verb: string
  noun: string
  /** Diamonds for each unit of a rung's target. */
  rate: number
  /** A rung at every target up to here, then one every `sparseStep` up to `sparseMax`. */
  dense: number
  /**
   * An upper bound, not necessarily a rung: from 150 in steps of 20 towards 800, the last rung is
   * 790.
   */
  sparseMax: number
  /**
   * 0 for a ladder that ends with its dense part.
   */
  sparseStep: number
}

/**
 * Leaving out the last two arguments gives a dense ladder only: `friend` has the 80 rungs from 1
 * to 80 and no more.
 */
const family = (
  event: string,
  name: string,
  glyph: string,
  verb: string,
  noun: string,
  rate: number,
  dense: number,
  sparseMax = 0,
  sparseStep = 0,
): LadderFamily => ({ event, name, glyph, verb, noun, rate, dense, sparseMax, sparseStep })

/**
 * Changing `dense`, `sparseMax` or `sparseStep` can change the total number of rungs, which is
 * meant to stay at ten thousand. `chat` alone supplies 5,990 of them: 5,800 dense ones, and 190
 * more in steps of 50 up to 15,300.
 */
export const LADDER_FAMS: readonly LadderFamily[] = [
  family('chat', 'Messages', '💬', 'Send', 'messages', 0.5, 5_800, 15_300, 50),
  family('react', 'Reactions', '❤️', 'Add', 'reactions', 0.5, 800, 3_000, 50),
  family('attach', 'Files Shared', '📎', 'Share', 'files', 2, 300, 1_500, 20),
  family('voice', 'Voice Joins', '📞', 'Join', 'voice chats', 2, 300, 1_500, 20),
  family('poll', 'Poll Votes', '📊', 'Cast', 'poll votes', 2, 150, 800, 20),
  family('gif', 'GIFs Sent', '🎞️', 'Send', 'GIFs', 1, 300, 1_500, 20),
  family('sticker', 'Stickers Sent', '✨', 'Send', 'stickers', 1, 300, 1_500, 20),
  family('voice_msg', 'Voice Messages', '🎤', 'Send', 'voice messages', 2, 150, 800, 20),
  family('clip', 'Clips Shared', '⏺️', 'Share', 'clips', 3, 150, 800, 20),
  family('bookmark', 'Bookmarks', '🔖', 'Save', 'bookmarks', 1, 150, 800, 20),
  family('friend', 'Friends', '🤝', 'Add', 'friends', 4, 80),
  family('guild_join', 'Servers Joined', '🧭', 'Join', 'servers', 8, 30),
  family('guild_create', 'Servers Created', '🏠', 'Create', 'servers', 30, 12),
  family('rsvp', 'Event RSVPs', '📅', 'RSVP to', 'events', 3, 80, 300, 10),
  family('shop', 'Shop Hauls', '🛍️', 'Buy', 'shop items', 5, 60),
  family('equip', 'Glow-Ups', '💅', 'Equip', 'decorations', 4, 60),
  family('invite', 'Invite Links', '📨', 'Generate', 'invites', 5, 44),
  family('screen', 'Screen Shares', '🖥️', 'Share', 'screens', 6, 80, 300, 10),
  family('daily', 'Daily Claims', '🎖️', 'Claim', 'dailies', 5, 100),
  family('hangout', 'Hangouts', '🎉', 'Hang out', 'times', 4, 80, 300, 10),
  family('ai', 'AI Artworks', '🎨', 'Generate', 'artworks', 8, 80, 300, 10),
  family('pin', 'Pins', '📌', 'Pin', 'messages', 2, 80, 300, 10),
  family('thread', 'Thread Replies', '🧵', 'Post', 'thread replies', 3, 80, 300, 10),
]

/**
 * Rounded first, then held between 2 and 5,000. At a rate of 0.5, a target of 1 rounds to 1 and is
 * raised to 2, 500 gives 250, and everything from 10,000 upwards pays the same 5,000.
 */
export const ladderReward = ({ rate }: Pick<LadderFamily, 'rate'>, target: number) =>
  Math.max(2, Math.min(5_000, Math.round(target * rate)))

/**
 * Targets rise without repeats, because the sparse part starts one step beyond the last dense
 * target.
 */
function targetsOf({ dense, sparseMax, sparseStep }: LadderFamily) {
  const targets = Array.from({ length: dense }, (_, i) => i + 1)
  // The check matters for more than speed: a step of 0 would never move `target` on, so a family
  // with a high `sparseMax` but no step would loop forever.
  if (sparseStep) for (let target = dense + sparseStep; target <= sparseMax; target += sparseStep) targets.push(target)
  return targets
}

/** All rungs, family by family, targets rising: exactly ten thousand. */
export const buildLadders = (): Quest[] =>
  LADDER_FAMS.flatMap((own) =>
    targetsOf(own).map((target) =>
      quest(
        `l_${own.event}_${target}`,
        `${own.name} · ${target}`,
        `${own.verb} ${target} ${own.noun}`,
        own.event,
        target,
        ladderReward(own, target),
        own.glyph,
      ),
    ),
  )

/** Ranks that members wear in every guild, by what they have done. Only the highest of a track is worn. */
export const QUEST_ROLE_TRACKS = [
  {
    event: 'chat',
    tiers: [
      { target: 1, name: '👋 Newcomer', color: '#99AAB5' },
      { target: 50, name: '💬 Chatterbox', color: '#57F287' },
      { target: 500, name: '🏃 Marathon', color: '#FEE75C' },
    ],
  },
  { event: 'voice', tiers: [{ target: 5, name: '📞 Caller', color: '#00AFF4' }] },
  { event: 'friend', tiers: [{ target: 3, name: '🤝 Socialite', color: '#EB459E' }] },
] as const
