/** Sounds that members have the guild's bot play in the call that they are in. */
import { guildChan } from '../core/look-ups.ts'
import { callOf, inside, stateIn } from '../voice/calls.ts'
import { botDenyLine, canUseBotCmd } from './clearance.ts'
import { has } from './installing.ts'
import { postAsBot, type Written } from './speaking.ts'

const SOUND_BOT = 'u_soundbot'

const SOUNDS = [
  ['/airhorn', 'airhorn'],
  ['/gg', 'gg'],
  ['/drumroll', 'drum'],
  ['/crickets', 'cricket'],
] as const

export function playSound({ world, guild, message, author, text }: Written) {
  const { id, channelId } = message
  const [command, sound] = SOUNDS.find(([start]) => text.startsWith(start)) ?? []
  if (!command || !has(guild, 'sound', channelId)) return false
  const answer = (words: string) => !!postAsBot(world, SOUND_BOT, channelId, words, id)
  if (!canUseBotCmd(world, author.id, command)) return answer(botDenyLine(command))
  const call = callOf(world, author.id)
  // Whoever still waits at the door is not heard inside.
  if (!call || guildChan(world, call)?.guild !== guild || stateIn(world, call, author.id)?.lobbyWait)
    return answer('📯 Join a voice channel first, then drop the airhorn!')
  world.emit(inside(call), 'soundboard', { channelId: call, sound, from: SOUND_BOT })
  return true
}
