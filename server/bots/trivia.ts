/** Questions that a channel is asked: the first right answer wins. */
import type { World } from '../core/world.ts'
import { earnDiamonds } from '../wallet/earning.ts'
import { pick, postAsBot, type Written } from './speaking.ts'
import { TRIVIA } from './words.ts'

declare module '../../common/records/store.ts' {
  interface Store {
    /** By channel: the question that waits for an answer, which is in lower case. */
    trivia?: Record<string, { q: string; a: string }>
  }
}

export const TRIVIA_BOT = 'u_triviabot'
const PRIZE = 5

/** Puts a question in the place of the channel's last one, or ends that. */
export function setQuestion(world: World, channelId: string, question?: { q: string; a: string }) {
  const { [channelId]: _last, ...others } = world.store.trivia ?? {}
  world.store.trivia = question ? { ...others, [channelId]: { ...question } } : others
  world.save()
}

export function askTrivia({ world, message }: Written) {
  const question = pick(TRIVIA)
  setQuestion(world, message.channelId, question)
  return `🏆 **Trivia!** ${question.q}\nFirst correct answer wins 💎${PRIZE}!`
}

/** Bots know all the answers. */
export function gradeTrivia({ world, message, author, text }: Written) {
  const answer = world.store.trivia?.[message.channelId]?.a
  if (!answer || author.bot || text.trim().toLowerCase() !== answer) return
  setQuestion(world, message.channelId)
  earnDiamonds(world, author.id, PRIZE, 'trivia')
  const words = `🏆 <@${author.id}> got it — **${answer}**! +💎${PRIZE}`
  postAsBot(world, TRIVIA_BOT, message.channelId, words, message.id)
}
