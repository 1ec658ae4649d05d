/** The gate that a server may put in front of newcomers: its rules, its questions and its quiz. */
import { html, nothing } from 'lit-html'
import { api, path } from '../page/api.ts'
import { closeButton, dialog } from '../page/dialogs.ts'
import { toast } from '../page/notices.ts'
import { guildMember, S } from '../page/state.ts'
import { keepMember } from '../places/events.ts'
import { refreshGuilds } from '../places/lists.ts'
import { openHome } from '../places/open.ts'

/** The servers whose gate is on screen, so that it stands there once. */
const shown = new Set<string>()

const answer = (words: string) => html`
  <label class="field"><span>${words}</span><input name="answer" maxlength="200" autocomplete="off"></label>`

async function accept(guildId: string, answers: readonly FormDataEntryValue[]) {
  const { kicked } = await api<{ kicked?: boolean }>('POST', path`/api/guilds/${guildId}/accept`, { answers })
  if (kicked) {
    toast('❌ Wrong answers — removed. Study up and rejoin!')
    return refreshGuilds().catch(() => {})
  }
  const me = guildMember(guildId, S.user?.id ?? '')
  if (me) keepMember(guildId, { ...me, acceptedRules: true })
}

export async function openWelcomeGate(guildId: string) {
  const { name, welcome } = S.guilds.find(({ id }) => id === guildId) ?? {}
  if (!welcome || shown.has(guildId)) return
  shown.add(guildId)
  const { message, rules, questions, quiz, quizKick } = welcome
  // The world grades the first answers, so the quiz stands before the questions.
  const content = () => html`
    <h2>Welcome to ${name}</h2>
    <p>${message || 'Read the rules to enter:'}</p>
    <div class="well welcome-rules">
      <h3>Server rules</h3>
      <ol>${(rules.length ? rules : ['Be kind.']).map((rule) => html`<li>${rule}</li>`)}</ol>
    </div>
    ${quiz.length ? html`<h3>Entry quiz</h3>${quiz.map(({ q }) => answer(quizKick ? `${q} (wrong = kicked)` : q))}` : nothing}
    ${questions.map(answer)}
    <footer>${closeButton('welcome-modal', 'Decline')}<button class="main">Accept rules</button></footer>`
  const accepted = await dialog('welcome-modal', content, (data) => accept(guildId, data.getAll('answer')))
  shown.delete(guildId)
  // Someone else may be signed in by now, or be elsewhere.
  if (accepted || S.guildId !== guildId) return
  toast('Rules declined — pick another server')
  await openHome()
}
