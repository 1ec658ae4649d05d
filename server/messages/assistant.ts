/** The assistant's knowledge of the world: free services that answer questions, without a key. */
import { fetchPublic } from '../core/fetch-public.ts'
import { fields, text } from '../core/read.ts'
import type { World } from '../core/world.ts'

const OFFLINE =
  'My brain is offline right now (free AI unreachable) — but I can still help with Brimlake: setup, diamonds, perks, privacy, and your report count. Try world questions again in a bit! ⚡'

/** A text as a part of an address. Half of a sign that was cut in two has no place there, and brackets end a link. */
export const inPath = (words: string) =>
  encodeURIComponent(words.replace(/\p{Surrogate}/gu, ''))
    .replaceAll('(', '%28')
    .replaceAll(')', '%29')

async function ask(world: World, address: string, ms: number) {
  const answer = await fetchPublic(world, address, { ms }).catch(() => undefined)
  return answer?.ok ? answer.text() : ''
}

async function write(world: World, question: string, longest: number) {
  const address = `${world.settings.textService}/${inPath(question.slice(0, 500))}?model=openai`
  return text(await ask(world, address, 20_000), longest)
}

async function lookUp(world: World, question: string) {
  const query = new URLSearchParams({ q: question.slice(0, 200), format: 'json', no_html: '1', skip_disambig: '1' })
  const found = await ask(world, `${world.settings.answerService}/?${query}`, 12_000)
  try {
    const { AbstractText, Answer, AbstractURL } = fields(JSON.parse(found))
    const answer = text(AbstractText, 1_200) || text(Answer, 1_200)
    const source = text(AbstractURL, 500)
    return answer && source ? `${answer}\n\nSource: ${source}` : answer
  } catch {
    return ''
  }
}

/** Answers any question, or says that it can't now. */
export const brimAiWorld = async (world: World, question: string, longest = 2_000) =>
  (await write(world, question, longest)) || (await lookUp(world, question)) || OFFLINE
