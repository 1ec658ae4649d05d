/** A guild for a test of its calls: two people in it, one outside, and their pages. */
import type { GuildChannel } from '../../common/records/guild.ts'
import type { VoiceState } from '../../common/records/voice.ts'
import { messagesIn } from '../core/look-ups.ts'
import { openTestGuild } from '../guilds/test-guild.ts'
import type { Member } from '../test-world.ts'
import { voiceStates } from './calls.ts'

/** Someone in a call of whom nothing is known. */
export const someone = (userId: string, more: Partial<VoiceState> = {}): VoiceState => ({
  ...{ userId, mute: false, deaf: false, video: false, screenshare: false },
  ...{ stageRole: 'audience', region: 'auto', e2ee: false, ...more },
})

export async function openTestCalls() {
  const guild = await openTestGuild()
  const { world, owner, path } = guild

  async function pageOf(person: Member) {
    const page = await world.listen(person)
    await page.hear('ready')
    const isIn = (states: readonly VoiceState[]) => states.some(({ userId }) => userId === person.id)
    return Object.assign(page, {
      /** Joins, and waits until the world says so. */
      async join(channelId: string, more: Partial<VoiceState> = {}) {
        const before = page.all('voice_state').length
        page.tell('voice_join', { channelId, ...more })
        await page.hear('voice_state', (told) => {
          const isNew = page.all('voice_state').indexOf(told) >= before
          return isNew && told.channelId === channelId && isIn(told.states)
        })
      },
      /** The next list that this page is told, once it has told the world something. */
      async answerTo(tell: () => void) {
        const before = page.all('voice_state').length
        tell()
        return page.hear('voice_state', (told) => page.all('voice_state').indexOf(told) >= before)
      },
    })
  }

  return Object.assign(guild, {
    pageOf,
    /** Opens a channel for calls and answers its id. */
    async channel(more: Partial<GuildChannel> = {}): Promise<string> {
      const { channel } = (await owner.post(`${path}/channels`, { name: 'calls', type: 'voice', ...more })).body
      await owner.patch(`${path}/channels/${channel.id}`, more)
      return channel.id
    },
    sitting: (channelId: string) => voiceStates(world, channelId).map(({ userId }) => userId),
    notes: (channelId: string) => messagesIn(world, channelId).map(({ content }) => content),
  })
}
