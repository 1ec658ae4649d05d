/** Proving that accounts elsewhere are one's own: a code on a public page there, which the world reads. */
import { html, nothing } from 'lit-html'
import type { SelfUser } from '../../common/records/user.ts'
import { api } from '../page/api.ts'
import { confirmModal, inputModal } from '../page/dialogs.ts'
import { fieldsOf, fill, type Options, typedAt } from '../page/fields.ts'
import { attempt, copyText, toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'
import { knowSelf, saveSelf } from '../people/own.ts'
import { remember } from '../people/users.ts'
import { steamPage } from './gamer-card.ts'

const { line, select } = fieldsOf('set')

/**
 * The first of each pair is the name sent to the server and the key under which a proven link is
 * kept. The second is what people read.
 */
const PROVIDERS: Options = [
  ['github', 'GitHub'],
  ['youtube', 'YouTube'],
  ['twitch', 'Twitch'],
]

type Links = Partial<Record<string, { handle: string; at: string }>>

/**
 * Both parts are optional because one address answers two questions: getCode looks for `code`, and
 * verify for `linked`.
 */
interface Proof {
  code?: string
  linked?: Links
}

/** Codes are asked for, and given in, at the same door. */
const prove = (code: string, button: EventTarget | null) => {
  // Place and name are read from the fields at the moment of the press. Both must therefore still
  // stand there when Verify is pressed, as they are sent again with the code.
  const about = { provider: typedAt('set-linkprov'), handle: typedAt('set-linkhandle') }
  // With an empty code nothing is spread into the body, and the request is one for a new code.
  return attempt(() => api<Proof>('POST', '/api/auth/linkverify', { ...about, ...(code && { code }) }), button)
}

/**
 * The last code given out since the page was loaded. It lets the question in verify be left blank,
 * and a reload loses it.
 */
let lastCode = ''

async function getCode({ currentTarget }: Event) {
  // A failed request gives undefined, which the empty object turns into "no code", and the work
  // ends there.
  const { code } = (await prove('', currentTarget)) ?? {}
  if (!code) return
  lastCode = code
  await copyText(code, 'Code copied — paste it into your bio there')
  toast('📋 Code live 30 min — paste, wait a minute, then Verify')
}

async function verify({ currentTarget }: Event) {
  const typed = await inputModal('Verify code', 'The code you pasted (or blank if just issued):')
  // Null means the question was closed, while an empty text is an answer and falls back on the
  // last code.
  if (typed === null) return
  const code = typed.trim() || lastCode
  if (!code) return toast('⚠️ challenge expired — get a fresh code first')
  const { linked } = (await prove(code, currentTarget)) ?? {}
  if (!linked || !S.user) return
  // The list below reads from the known people and not from the own record, so the links must be
  // remembered there before the repaint.
  remember([{ id: S.user.id, linked: linked as NonNullable<Links> }])
  repaint()
  toast('✅ Link verified')
}

const links = () => {
  const { linked = {} } = S.users[S.user?.id ?? ''] ?? {}
  // Goes through the known providers, so the order is fixed, and a link to a place that is not in
  // the table is not listed.
  const proven = PROVIDERS.flatMap(([provider]) => {
    const own = linked[provider]
    return own ? [html`<li>✅ <b>${provider}</b>: ${own.handle}</li>`] : []
  })
  return html`<ul id="set-links">${proven.length ? proven : html`<li>No verified links yet.</li>`}</ul>`
}

export const linksForm = () => html`
  <b>${label('✅ Verified links')}</b>
  <small>paste the code into your bio there, then verify</small>
  <div class="two">${select('linkprov', 'Where', PROVIDERS, 'github')}${line('linkhandle', 'Name there', '', { most: 60, hint: 'username' })}</div>
  <div class="line">
    <button type="button" class="small" id="set-linkcode" @click=${getCode}>Get code</button>
    <button type="button" class="small" id="set-linkgo" @click=${verify}>Verify</button>
  </div>
  ${links()}`

/**
 * The code of a Steam proof under way, and also the switch for its box: steamForm draws the box
 * only while this is not empty.
 */
let steamCode = ''

async function challenge({ currentTarget }: Event) {
  const answer = await attempt(() => api<{ code: string }>('POST', '/api/auth/steam/challenge', {}), currentTarget)
  if (!answer) return
  steamCode = answer.code
  // The code is a plain variable that nothing watches, so the box would not appear without asking
  // for a repaint.
  repaint()
  toast('Paste the code into your Steam summary, then Verify')
}

async function confirm({ currentTarget }: Event) {
  const steamId = typedAt('set-steamid')
  if (!steamId) return toast('Enter your Steam ID / custom name first')
  // Only the id is sent. The code is not part of the request, as it is meant to be found in the
  // public profile summary.
  const work = () => api<{ steamVerified: string }>('POST', '/api/auth/steam/verify', { steamId })
  const answer = await attempt(work, currentTarget)
  if (!answer || !S.user) return
  // Emptied only after success, so that after a failed try the box stays and the same code can be
  // used again.
  steamCode = ''
  // The two facts live in different places: the typed id among the known people, from where
  // steamForm fills its field, and the verified one on the own record.
  remember([{ id: S.user.id, steamId }])
  knowSelf({ steamVerified: answer.steamVerified })
  toast('✅ Steam verified')
}

async function unlink({ currentTarget }: Event) {
  if (!(await attempt(() => api('POST', '/api/auth/steam/unlink', {}), currentTarget))) return
  // Empty means unverified. The form goes back to its warning and no longer offers Unlink, while
  // the typed id stays as it is.
  knowSelf({ steamVerified: '' })
  toast('Steam unlinked')
}

async function forgetKey() {
  const words = 'The stored Steam API key is deleted. Recent-games stops updating.'
  if (!(await confirmModal('Forget Steam key?', words, 'Forget it'))) return
  // The field is emptied only after the question is confirmed and the save has succeeded.
  if (!(await saveSelf({ steamKey: '' }))) return
  fill('set-steamkey')
  toast('Steam key forgotten')
}

/**
 * The field is read-only, as the code must be pasted unchanged. Copy takes it from the variable
 * and not from the field.
 */
const codeBox = () => html`
  <div id="steam-challenge-box" class="well">
    <small>Paste this into your <b>public</b> Steam profile summary, wait ~1 min, then hit Verify (private profiles can't verify — Steam hides the summary):</small>
    <div class="line">
      <input id="steam-challenge-code" class="mono" readonly aria-label="Code" .value=${steamCode}>
      <button type="button" class="small" id="steam-challenge-copy" @click=${() => copyText(steamCode, 'Verify code copied')}>Copy</button>
    </div>
  </div>`

/**
 * The id typed and the id verified are separate, and only the verified one becomes a link to the
 * profile. The key field is drawn without a value, so a stored key is not shown again.
 */
export const steamForm = ({ id, steamVerified }: SelfUser) => html`
  ${line('steamid', 'Steam ID', S.users[id]?.steamId, { most: 32, hint: '17-digit ID or custom name' })}
  <small id="steam-verify-status">
    ${
      steamVerified
        ? html`✅ Verified Steam: <a href=${steamPage(steamVerified)} target="_blank" rel="noopener noreferrer">${steamVerified}</a>`
        : 'Unverified — anyone can type any ID. Verify to prove it.'
    }
  </small>
  <div class="line">
    <button type="button" class="small" id="steam-challenge" @click=${challenge}>Get verify code</button>
    <button type="button" class="small" id="steam-confirm" @click=${confirm}>Verify</button>
    ${steamVerified ? html`<button type="button" class="small" id="steam-unlink" @click=${unlink}>Unlink</button>` : nothing}
  </div>
  ${steamCode ? codeBox() : nothing}
  <div class="line with-button">
    <label class="field"><span>Steam API key</span><input type="password" id="set-steamkey" name="steamkey" maxlength="64" autocomplete="new-password" placeholder="optional — shows recent games"></label>
    <button type="button" class="small" id="set-steamkey-clear" title="Forget the stored key" @click=${forgetKey}>clear</button>
  </div>`
