/** What a member should know about a server's safety, where help is, and the way to appeal a ban. */
import './safety-center.css'
import { html } from 'lit-html'
import { api, path } from '../page/api.ts'
import { closeButton, closeDialog, dialog, inputModal } from '../page/dialogs.ts'
import { attempt, toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { label } from '../page/words.ts'

/**
 * The position is the verification level, 0 to 3. A server without a level, or with one beyond
 * this list, is shown as 'Off'.
 */
const LEVELS = ['Off', 'Verified email', '+ 24h account', '+ email & 7-day account']
/** A directory of helplines in all countries. */
const HELPLINES = 'findahelpline.com'
/**
 * Characters an appeal may have; a longer one is cut off here, not refused.
 */
const LONGEST = 1_000

/**
 * Every field is optional, because a report that could not be fetched is replaced by an empty
 * object.
 */
interface Transparency {
  /** How often each moderation action was logged. */
  actions?: Readonly<Record<string, number>>
  guidelines?: string
  rules?: string
  deleted?: number
  appeals?: number
}

/**
 * An empty or cancelled answer sends nothing and leaves the dialog open. The dialog closes after
 * the server has taken the appeal, so a failed request does not take it away.
 */
async function appeal() {
  const text = await inputModal('Ban appeal', 'What happened? (mods review with deadlines)')
  if (!text) return
  await api('POST', '/api/appeals', { text: text.slice(0, LONGEST) })
  toast('Appeal filed — mods review with deadlines')
  closeDialog('safety-center')
}

/**
 * A count of 0 is shown as 0; the question mark stands for a figure that is not known.
 */
const figure = (words: string, count: number | undefined) => html`${words}: <b>${count ?? '?'}</b>`

export async function openSafetyCenter(guildId: string) {
  // An id that is not among the known servers falls back to the active one.
  const guild = S.guilds.find(({ id }) => id === guildId) ?? S.activeGuild
  if (!guild) return toast('Open a server first')
  // A failed request must not keep the dialog shut: the rules and the helplines still show, and
  // the figures become question marks.
  const report: Transparency = await api<Transparency>('GET', path`/api/guilds/${guild.id}/transparency`).catch(
    () => ({}),
  )
  const { actions, guidelines, rules, deleted, appeals } = report
  // Last in line before the built-in sentence: guidelines come first, then the rules of the
  // report, then these. Empty texts are passed over as well.
  const own = guild.welcome?.rules.join('\n')
  // Adds up several actions, counting one that was not logged as 0: three of MUTE and two of
  // TIMEOUT give 5. Without any actions in the report the result is undefined, so the figure reads
  // as unknown and not as zero.
  const logged = (...names: string[]) => actions && names.reduce((sum, name) => sum + (actions[name] ?? 0), 0)
  return dialog(
    'safety-center',
    () => html`
      <h2>${label(`🛡️ Safety Center — ${guild.name}`)}</h2>
      <p>Verification level: <b>${LEVELS[guild.verification ?? 0] ?? LEVELS[0]}</b> · Mods: use Mod dashboard (🧭 → 🛡️) for queue, cases, quarantine.</p>
      <section>
        <h3>${label('📜 Server rules')}</h3>
        <p class="well">${guidelines || rules || own || 'Be kind. No spam, no hate, no illegal content.'}</p>
      </section>
      <section>
        <h3>${label('📊 Transparency (30d)')}</h3>
        <p>${figure('Bans', logged('BAN'))} · ${figure('Mutes', logged('MUTE', 'TIMEOUT'))} · ${figure('Deleted', deleted)} · ${figure('Appeals', appeals)}</p>
      </section>
      <section>
        <h3>${label('💛 Crisis help (zero punishment, always)')}</h3>
        <p>
          US: call/text <b>988</b> · UK: Samaritans <b>116 123</b> · Intl: <a href="https://${HELPLINES}" target="_blank" rel="noopener"><b>${HELPLINES}</b></a><br>
          Worried about a message? Right-click → Report. Mods see flags and want to help, not punish.
        </p>
      </section>
      <footer>
        ${closeButton('safety-center', 'Close')}
        <button type="button" class="main" @click=${({ currentTarget }: Event) => attempt(appeal, currentTarget)}>Appeal a ban…</button>
      </footer>`,
  )
}
