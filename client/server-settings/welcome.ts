/** What newcomers read, agree to and answer before they look around. */
import { html } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import type { GuildView } from '../../common/records/guild.ts'
import { repaint } from '../page/views.ts'
import { area, ask, changed, field, flag, isTicked, part, select, typed } from './section.ts'

/**
 * The number is the value that is sent and kept, the text is only its label. A guild without a
 * level counts as 0.
 */
const LEVELS = [
  [0, 'None'],
  [1, 'Email verified'],
  [2, 'Email + 24h-old account'],
  [3, 'Email + 7-day account'],
] as const

/** Each saving draws new fields: they show what the world kept of what was typed. */
let saved = 0

async function save(event: Event) {
  // Rules, questions and quiz go out as the raw text of their fields. They come back as lists, so
  // the splitting into lines happens on the receiving side.
  const done = await ask(event, 'POST', 'welcome', {
    message: typed('ss-welcome'),
    rules: field('ss-rules')?.value,
    questions: field('ss-questions')?.value,
    quiz: field('ss-quiz')?.value,
    quizKick: isTicked('ss-quizkick'),
    screening: isTicked('ss-screening'),
    verification: Number(typed('ss-verification')),
  })
  // A failed save leaves the counter alone. The key stays the same, and the fields keep what was
  // typed.
  if (!done) return
  await changed('✅ Welcome + screening saved')
  // Raised only after changed has finished. The new key, say 1 after 0, makes keyed throw the old
  // fields away and build new ones from the guild at the next drawing, which repaint asks for.
  saved++
  repaint()
}

/**
 * Lists are joined back into the one-per-line form in which they are typed. A quiz entry with q
 * "Sky?" and a "blue" becomes the line "Sky? | blue".
 */
const fields = ({ welcome, verification = 0 }: GuildView) => html`
  ${area('welcome', 'Welcome message', welcome?.message, { most: 500 })}
  ${flag('screening', 'Rules screening', welcome?.screening)}
  ${select('verification', 'Who may write', LEVELS, verification)}
  ${area('rules', 'Rules (one per line, shown at entry)', welcome?.rules.join('\n'))}
  ${area('questions', 'Membership questions (one per line, up to 5 — answers recorded)', welcome?.questions.join('\n'))}
  ${area('quiz', 'Entry quiz', welcome?.quiz.map(({ q, a }) => `${q} | ${a}`).join('\n'), { hint: 'question | answer, one per line' })}
  ${flag('quizkick', 'Kick on wrong answers', welcome?.quizKick)}`

export const pane = (guild: GuildView) => html`
  ${part('👋 Welcome & screening', keyed(saved, fields(guild)))}
  <div class="keep"><button type="button" class="main" id="ss-welcome-save" @click=${save}>Save welcome</button></div>`
