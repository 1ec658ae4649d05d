/** The updates of the about pane: which version runs here, and in the desktop application the ways to a newer one. */
import { html, nothing } from 'lit-html'
import { cmpBuild as clientCmpVer } from '../../common/client-files.ts'
import { api } from '../page/api.ts'
import { reloadSoon, updateSources } from '../page/build-check.ts'
import type { UpdateProgress } from '../page/desktop.ts'
import { toast, wordsOf } from '../page/notices.ts'
import { BM_BUILD, S } from '../page/state.ts'
import { lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { label } from '../page/words.ts'

interface WorldVersion {
  version?: string
  build?: string
}

/**
 * `waits` is changed on the very object that `shown` holds, since the button reads it from there;
 * a copy would leave the button enabled.
 */
interface Offer {
  words: string
  run: () => unknown
  waits?: boolean
}

/**
 * The version of the content last fetched, written by `fetchContent`. `tellDesktop` prefers it to
 * the shell's own version.
 */
const CONTENT = 'bm_client_ver'
const MOST_FILES = 400
const MIB = 2 ** 20

/**
 * The state that the whole section shares: the functions below write to it and `updates` draws it.
 * An offer left undefined has no button.
 */
const shown = {
  line: "Check what version you're on.",
  status: '',
  apply: undefined as Offer | undefined,
  installer: undefined as Offer | undefined,
  direct: undefined as Offer | undefined,
}

function say(status: string) {
  shown.status = status
  repaint()
}

/** Without worlds to update from, the application can't. */
const updater = () => (updateSources().length ? globalThis.brimlakeClientUpdate : undefined)

const messageOf = (error: unknown, otherwise: string) => wordsOf(error) || otherwise
const bareHost = (url: string) => url.replace(/^https?:\/\//, '')

const PACE = 500
/** How long nothing may move before an update counts as stuck. */
const PATIENCE = { downloading: 900_000, other: 60_000 }

/** The words for how far it is. */
export function progressWords({ phase, done, total }: UpdateProgress) {
  // Phases other than verifying and downloading share the words for applying, where `done` and
  // `total` are told as files.
  if (phase === 'verifying') return '🔍 Verifying update…'
  if (phase !== 'downloading') return `📦 Applying… (${done}/${total} files)`
  // A total of 0 or 1 gives no percentage, which also avoids dividing by zero. While downloading,
  // 5,242,880 of 10,485,760 gives " (50%)" and, being over a million, " 5/10 MB".
  const part = total > 1 ? ` (${Math.min(100, Math.round((done / total) * 100))}%)` : ''
  const size = total > 1_000_000 ? ` ${Math.round(done / MIB)}/${Math.round(total / MIB)} MB` : ''
  return `⬇️ Downloading update…${part}${size}`
}

/** Tells how far the update is until it is stopped. Answers the way to stop. */
function watchProgress() {
  const ask = updater()?.progress
  if (!ask) return () => {}
  let last = { mark: '', at: Date.now() }
  // Tells resting before the start from resting after the end: an idle or done phase is ignored
  // until work was seen once, and stops the watch from then on.
  let hasBegun = false
  // `timer` is declared further down. That works because `stop` is first called after the interval
  // was set.
  const stop = () => clearInterval(timer)
  const look = async () => {
    // A failed question counts as resting, so it ends the watch only when the update had already
    // begun.
    const progress = await ask().catch(() => undefined)
    const rests = !progress || progress.phase === 'idle' || progress.phase === 'done'
    if (rests) return hasBegun ? stop() : undefined
    hasBegun = true
    // A change of phase or of `done` makes a new mark and starts the patience over. Only a mark
    // that stands still grows old.
    const mark = `${progress.phase} ${progress.done}`
    if (mark !== last.mark) last = { mark, at: Date.now() }
    const isLoading = progress.phase === 'downloading'
    // The limits are 900,000 ms, or 15 minutes, for downloading and 60,000 ms for the rest. The
    // message below spells both out, so they have to change together.
    if (Date.now() - last.at <= (isLoading ? PATIENCE.downloading : PATIENCE.other)) return say(progressWords(progress))
    // This ends the watching only; the call to `apply` goes on and still settles in
    // `fetchContent`.
    stop()
    say(`Update stuck in "${progress.phase}" for ${isLoading ? '15 min' : '60s'} — try again or reinstall the EXE`)
    return toast('⚠️ Update stuck — try again')
  }
  const timer = setInterval(look, PACE)
  return stop
}

/** The session goes on after the page was loaded anew. */
const keepSession = () => lsSet('bm_resume', JSON.stringify({ token: S.token, server: S.apiBase }))

/** Fetches the page's files, all or those that differ, and loads the page anew. */
async function fetchContent(offer: Offer, only: readonly string[] | undefined) {
  const apply = updater()?.apply
  if (!apply) return undefined
  // Disables the button while the files are on their way. After a success it stays so, as the page
  // is about to be loaded anew.
  offer.waits = true
  repaint()
  const stop = watchProgress()
  try {
    const answer = await apply(updateSources(), only)
    // Version and session are stored before the reload is asked for, since what the page holds
    // only in memory ends with it.
    lsSet(CONTENT, answer.version)
    keepSession()
    reloadSoon(1_200)
    return answer
  } catch (error) {
    // The button works again after a failure, and the error goes on to the caller, which has the
    // words for it.
    offer.waits = false
    throw error
  } finally {
    // Runs on success and failure alike, so no interval is left behind to overwrite the status.
    stop()
    repaint()
  }
}

/**
 * `offer` and `run` need each other: the button calls `run`, and `run` passes `offer` on to be
 * marked as waiting. The hoisted function makes this order possible. Without `files`, the full set
 * is fetched.
 */
function offerUpdate(words: string, files: readonly string[] | undefined) {
  say(words)
  const offer: Offer = { words: 'Update now', run }
  async function run() {
    say(files ? `⬇️ Downloading ${files.length} changed files…` : '⬇️ Downloading update…')
    try {
      const answer = await fetchContent(offer, files)
      if (!answer) return
      const from = bareHost(answer.source || S.apiBase)
      toast(html`✅ Updated to <b>v${answer.version}</b> (${answer.files} files from ${from}). Reloading…`)
    } catch (error) {
      say(`Update failed — ${messageOf(error, 'unknown')}`)
      toast(`⚠️ ${messageOf(error, 'update failed')}`)
      // Another way is offered beside the button that has just failed.
      offerDirect()
    }
  }
  shown.apply = offer
}

/**
 * Passes no list, so the application is asked for the full set although the comparison found
 * nothing due.
 */
function offerResync() {
  const offer: Offer = { words: 'Force re-sync', run }
  async function run() {
    say('⬇️ Downloading full refresh…')
    try {
      const answer = await fetchContent(offer, undefined)
      if (answer) toast(`✅ Re-synced (${answer.files} files). Reloading…`)
    } catch (error) {
      toast(`⚠️ ${messageOf(error, 'update failed')}`)
    }
  }
  shown.apply = offer
}

interface InstallerWords {
  words: string
  /** While it is on its way. */
  loading: string
  /**
   * Used in the notice when the error brings no words of its own.
   */
  failed: string
  /** What the status says when it failed. */
  about: string
  done: (version: string, from: string) => ReturnType<typeof html>
}

/** An offer of the installer from those worlds, or none when the application can't run one. */
function installerOffer(sources: readonly string[], given: InstallerWords) {
  const fullupdate = updater()?.fullupdate
  if (!fullupdate) return undefined
  const offer: Offer = { words: given.words, run }
  // Three endings: an accepted installer leaves the button disabled because the application will
  // restart; an answer without `ok` means nothing newer and frees the button; an error frees it
  // too and puts the reason into the status.
  async function run() {
    offer.waits = true
    say(given.loading)
    try {
      const answer = await fullupdate?.(sources)
      if (answer?.ok) toast(given.done(answer.version, bareHost(answer.from)))
      else toast(`✅ Already on the newest installer (v${answer?.version || '?'}) — nothing to download.`)
      if (!answer?.ok) offer.waits = false
      repaint()
    } catch (error) {
      toast(`⚠️ ${messageOf(error, given.failed)}`)
      offer.waits = false
      say(`${given.about} — ${messageOf(error, 'try again')}`)
    }
  }
  return offer
}

function offerInstaller() {
  shown.installer = installerOffer(updateSources(), {
    words: '⬇️ Use Installer',
    loading:
      '⬇️ Downloading newest installer from the worlds, S1→S4… (app closes and reopens updated — no clicks needed)',
    failed: 'installer download failed',
    about: 'Installer download failed',
    done: (version, from) =>
      html`✅ Installer v<b>${version || '?'}</b> from <b>${from}</b> — installing silently, app will restart.`,
  })
}

/** The last resort when the usual way failed. */
function offerDirect() {
  // Only the first of the sources is asked, where `offerInstaller` passes them all.
  shown.direct = installerOffer(updateSources().slice(0, 1), {
    words: '⬇️ Server 1 direct',
    loading: '⬇️ Downloading newest installer from Server 1… (app closes and reopens updated)',
    failed: 'Server 1 download failed',
    about: 'Server 1 download failed',
    done: () => html`✅ Installer from <b>Server 1</b> — installing silently, app will restart.`,
  })
  repaint()
}

/** Says why an installer is called for, and offers it. */
function callForInstaller(isBehind: boolean, drift: readonly string[]) {
  // Being behind takes precedence when the core files differ as well.
  say(
    isBehind
      ? 'App shell is behind — use the installer (content updates cannot fix the shell itself).'
      : `Your shell is newer than this host (${drift.length} core files differ) — content below still updates normally.`,
  )
  offerInstaller()
}

/** What differs from the worlds, file by file where the application can tell. */
async function compare(isNewer: boolean) {
  // Where the application can't compare files, the version alone decides, and without a list an
  // update fetches everything.
  const check = updater()?.check
  if (!check) return { isDue: isNewer, drift: [], files: undefined, reason: '' }
  say('Checking… (comparing files with host)')
  const { different: isDue, differing, shellDrift: drift = [] } = await check(updateSources())
  if (!differing?.length) return { isDue, drift, files: undefined, reason: '' }
  // The prefix is dropped for reading only; `files` keeps the full paths that `apply` gets. Of 450
  // differing files, all are named but the first 400 are passed on.
  const names = differing.map((path) => path.replace(/^public\//, '')).join(', ')
  return { isDue, drift, files: differing.slice(0, MOST_FILES), reason: ` (${names} differ)` }
}

function tellBrowser({ version }: WorldVersion) {
  shown.line = `Server v${version ?? '?'} · page build ${BM_BUILD || '?'} — browsers always load the newest from the host (nothing to update here).`
  say('You’re current ✅ (refresh if things look stale)')
}

async function tellDesktop(shell: NonNullable<typeof brimlakeDesktop>, { version = '?', build }: WorldVersion) {
  // The content fetched last counts first, then the shell's version. `isBehind` below compares the
  // server's version with this one.
  const content = lsGet(CONTENT) || shell.version || '?'
  shown.line = `App shell v${content} · Server v${version} (build ${build ?? '?'}) · content build ${BM_BUILD || '?'} (Update now refreshes content only — shell needs a reinstall)`
  const isBehind = clientCmpVer(version, content) > 0
  try {
    const { isDue, drift, files, reason } = await compare(isBehind)
    const needsInstaller = isBehind || drift.length > 0
    // Without an updater there is nothing to press, so the status only tells how things stand.
    if (!updater()) {
      say(isDue ? `v${version} available — reinstall the desktop app to update.` : 'Desktop app is current ✅')
      return
    }
    if (isDue) offerUpdate(`Update available${reason} — frontend files only, your data stays untouched.`, files)
    else {
      offerResync()
      say('Desktop app is current ✅')
    }
    // Comes last so that its reason replaces the status written above, while the update or re-sync
    // button stays beside the installer's.
    if (needsInstaller) callForInstaller(isBehind, drift)
  } catch (error) {
    say(wordsOf(error))
    offerDirect()
  }
}

async function check() {
  // Offers of an earlier check are removed first, so none outlives the answer it was based on.
  Object.assign(shown, { apply: undefined, installer: undefined, direct: undefined })
  say('Checking…')
  try {
    const told = await api<WorldVersion>('GET', '/api/version')
    const shell = globalThis.brimlakeDesktop
    if (shell) await tellDesktop(shell, told)
    else tellBrowser(told)
  } catch (error) {
    // Mostly for a failed version request: `tellDesktop` catches the errors of its comparison
    // itself and adds the direct offer.
    say(wordsOf(error))
  }
}

const button = (id: string, offer: Offer | undefined, tip?: string) =>
  offer
    ? html`<button type="button" id=${id} data-tip=${tip ?? nothing} ?disabled=${!!offer.waits} @click=${offer.run}>${label(offer.words)}</button>`
    : nothing

export const updates = () => html`
  <section>
    <h3>Updates</h3>
    <p id="client-ver-line">${shown.line}</p>
    <div class="line">
      <button type="button" id="client-update-check" @click=${check}>Check for updates</button>
      ${button('client-update-apply', shown.apply)}
      ${button('client-update-dl', shown.installer)}
      ${button('client-update-s1', shown.direct, 'Newest installer straight from Server 1 only (no browser)')}
    </div>
    <p id="client-update-status" role="status">${shown.status}</p>
  </section>`
