/** The assistant: free services that write and look things up without a key, and its conversation with each person. */
import { aiSpecOf } from '../../common/capacities.ts'
import type { User } from '../../common/records/user.ts'
import { fetchPublic } from '../core/fetch-public.ts'
import { refuse } from '../core/http.ts'
import { userById } from '../core/look-ups.ts'
import { fields, text } from '../core/read.ts'
import { memory, type World } from '../core/world.ts'
import { reportsOn } from '../guilds/reports.ts'

const OFFLINE =
  'My brain is offline right now (free AI unreachable) — but I can still help with Brimlake: setup, diamonds, perks, privacy, and your report count. Try world questions again in a bit! ⚡'

/** A text as a part of an address. Half of a sign that was cut in two has no place there, and brackets end a link. */
export const inPath = (words: string) =>
  encodeURIComponent(words.replace(/\p{Surrogate}/gu, ''))
    .replaceAll('(', '%28')
    .replaceAll(')', '%29')

/**
 * Spares the services: each person may ask once in so many milliseconds, whatever becomes of it.
 * Answers the test, which refuses who asks sooner.
 */
export function throttle(ms: number, words: string) {
  const asked = memory(() => new Map<string, number>())
  return (world: World, userId: string) => {
    const last = asked(world)
    const now = Date.now()
    if (now - (last.get(userId) ?? 0) < ms) refuse(429, words)
    last.delete(userId)
    last.set(userId, now)
    for (const [id, at] of last) {
      if (now - at < ms) break
      last.delete(id)
    }
  }
}

async function ask(world: World, address: string, ms: number) {
  const headers = { 'user-agent': 'Brimlake/1.1' }
  const answer = await fetchPublic(world, address, { ms, headers }).catch(() => undefined)
  return answer?.ok ? answer.text() : ''
}

/** What the text service writes on request; nothing when it can't. */
export const write = (world: World, prompt: string) =>
  ask(world, `${world.settings.textService}/${inPath(prompt)}?model=openai`, 20_000)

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

/** Characters that the text service is asked with. */
const LONGEST_ASKED = 500

/** The end of what was said before, as far as there is room for it beside the question. */
function withBefore(question: string, before: string) {
  const room = LONGEST_ASKED - question.length - 2
  return before && room > 0 ? `${before.slice(-room)}\n\n${question}` : question.slice(0, LONGEST_ASKED)
}

/** Answers any question, or says that it can't now. `before` is what was said so far. */
export const brimAiWorld = async (world: World, question: string, longest = 2_000, before = '') =>
  text(await write(world, withBefore(question, before)), longest) || (await lookUp(world, question)) || OFFLINE

const GUIDE =
  '**Setting up Brimlake:** 1) ⚙️ Settings → Profile: avatar, color, bio, status. 2) 💬 Chat to earn 💎 (30s cooldown). 3) 🎁 Shop → Claim Daily every day. 4) 💎 Shop → Upgrades for frames, decos, Studio. 5) 🏠 Join servers with invite codes, or make your own (+ button). 6) 🔒 Settings → Privacy controls who can DM / friend / invite you. Ask me anything else!'
const ABOUT = "I'm **BrimAI** ⚡ — ask me real-world questions or Brimlake help (setup, diamonds, perks, privacy)."

function tellReports(world: World, { id }: User) {
  const count = reportsOn(world, id).length
  if (!count) return 'Good news — you have **0 reports** against you. Clean record! ✨'
  const reports = `${count} report${count === 1 ? '' : 's'}`
  return `You have **${reports}** against you. (Exact number only — who reported stays private.) 20+ = 1-day ban, 30+ = a week, 40+ = a month, 50 = erase + life ban.`
}

/** What it knows by itself: the first that a question fits answers it. */
const KNOWN: readonly (readonly [RegExp, (world: World, me: User) => string])[] = [
  [/(how many|number of|count).{0,30}report|report.{0,20}(against|on) me|my reports/s, tellReports],
  [/set ?up|get started|how (do|can) i (use|start|join|create|make)|beginner|tutorial/, () => GUIDE],
  [/what can you do|help|commands|who are you|your name/, () => ABOUT],
]

/** How many entries of a conversation are kept, and how many the service is reminded of. */
const KEPT = 40
const RECALLED = 6

const recall = ({ aiThread }: User) =>
  aiThread
    .slice(-RECALLED)
    .map(({ role, text }) => `${role === 'ai' ? 'BrimAI' : 'User'}: ${text}`)
    .join('\n')

function answer(world: World, me: User, question: string) {
  const lower = question.toLowerCase()
  const known = KNOWN.find(([asks]) => asks.test(lower))
  return known?.[1](world, me) ?? brimAiWorld(world, question, aiSpecOf(me).len, recall(me))
}

export function assistant(world: World) {
  const { http } = world

  http.get('/api/ai/thread', ({ me }) => ({ thread: me.aiThread.slice(-KEPT) }))

  http.post('/api/ai/chat', async ({ me, body }) => {
    const { cd } = aiSpecOf(me)
    if (Date.now() - me.lastAiChat < cd) refuse(429, `BrimAI is thinking — ${cd / 1_000}s between questions`)
    me.lastAiChat = Date.now()
    const question = text(fields(body).message, 1_000) || refuse(400, 'empty message')
    const reply = await answer(world, me, question)
    const at = Date.now()
    // The account may be another record by now, or gone.
    const asker = userById(world, me.id) ?? refuse(401, 'account gone — log in again')
    const said = [
      { role: 'user' as const, text: question, at },
      { role: 'ai' as const, text: reply, at },
    ]
    asker.aiThread = [...asker.aiThread, ...said].slice(-KEPT)
    world.save()
    return { reply }
  })
}
