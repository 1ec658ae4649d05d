/** Whose messages are translated on their way: those of others, one's own as well, or none. */
import { html } from 'lit-html'
import { translates } from '../messages/translate.ts'
import { toast } from '../page/notices.ts'
import { changeSettings } from '../page/settings.ts'
import { S } from '../page/state.ts'
import { lsGet, lsSet } from '../page/storage.ts'
import { label } from '../page/words.ts'

/**
 * Holds one of the three keys of `TRANS_MODES`; another value counts as no choice.
 */
const KEY = 'bm_transmode'
/** Read by whoever shows messages. */
const EVERYWHERE = 'bm_autotrans'

/**
 * The keys are also what storage holds. Renaming one would make `transMode` pass over choices
 * already kept under the old key.
 */
const TRANS_MODES = {
  off: { words: 'OFF', told: '🌐 Translations off' },
  forme: { words: 'FOR ME', told: '🌐 Foreign chat translates on YOUR screen only' },
  both: { words: 'FOR ME + SENT', told: '🌐 Translating for you + attaching translations to your messages' },
} as const
type Mode = keyof typeof TRANS_MODES
const NEXT: Readonly<Record<Mode, Mode>> = { off: 'forme', forme: 'both', both: 'off' }

/** Devices from before there were modes have two switches. */
function transMode(): Mode {
  // A kept mode wins. Without one, `sendTrans` means `both`; otherwise a '1' under `EVERYWHERE`
  // means `forme`, and the rest is `off`.
  const kept = lsGet(KEY)
  if (kept === 'off' || kept === 'forme' || kept === 'both') return kept
  if (S.settings.sendTrans) return 'both'
  return lsGet(EVERYWHERE) === '1' ? 'forme' : 'off'
}

function setTransMode(mode: Mode) {
  // The tiers are checked before anything is written, so a refusal leaves the old mode standing.
  // Turning off needs no tier.
  if (mode === 'forme' && !translates(2, 3)) return toast('🌐 "For me" needs Translate Tier 2+ (💎 Shop)')
  if (mode === 'both' && !translates(1, 2, 3)) return toast('🌐 Translations need Translate Tier 1+ (💎 Shop)')
  lsSet(KEY, mode)
  // The two older switches are kept in step with the mode: `forme` stores '1' with `sendTrans`
  // false, `both` stores '1' with true, `off` stores '0' with false.
  lsSet(EVERYWHERE, mode === 'off' ? '0' : '1')
  changeSettings({ sendTrans: mode === 'both' })
  toast(TRANS_MODES[mode].told)
}

const sendIn = ({ target }: Event) =>
  target instanceof HTMLSelectElement && changeSettings({ sendTransLang: target.value })

/**
 * The mode is read again at the press, so the step starts from what is kept then, not from what
 * was drawn.
 */
export const translationMode = (languages: readonly string[]) => html`
  <button type="button" id="set-transmode" @click=${() => setTransMode(NEXT[transMode()])}>${label(`🌐 Translations: ${TRANS_MODES[transMode()].words}`)}</button>
  <label class="field">
    <span>My send language</span>
    <select id="set-sendtrans-lang" @change=${sendIn}>
      ${languages.map((words) => html`<option value=${words} ?selected=${words === (S.settings.sendTransLang ?? 'English')}>${words}</option>`)}
    </select>
  </label>`
