/** The Start panel: a card for each game of the shelf. */

import { html, nothing } from 'lit-html'
import { confirmModal, inputModal } from '../page/dialogs.ts'
import { fill, typedAt } from '../page/fields.ts'
import { iconButton } from '../page/icons.ts'
import { label } from '../page/words.ts'
import { downloadRom, fileNameOf } from './download.ts'
import { playLabel, undoLabel } from './drawn.ts'
import { playLocalCard } from './intake.ts'
import { consolesMissing } from './packages.ts'
import { resultBox } from './resizing.ts'
import { lastGame, playsOf, startGame } from './session.ts'
import { effPresets, forgetOverrides, loadStarterList, override, PRESETS, touched } from './shelf.ts'
import { staffUploadSlot } from './shelf-staff.ts'
import { ME_STAFF } from './standing.ts'
import { chooseSystem, copy, say, toTop } from './status.ts'
import { shortOf } from './systems.ts'
import { API, absolute } from './world.ts'

/**
 * The shelf may hold empty slots; this is the type of a filled one.
 */
type Card = NonNullable<ReturnType<typeof effPresets>[number]>

/** Starts what has an address, and shows it in the header. */
export function play({ n, s, u }: Pick<Card, 'n' | 's' | 'u'>) {
  // The header's fields take the same values that startGame gets, so what they show and what runs
  // agree.
  chooseSystem(s)
  fill('romurl', u)
  startGame(u, n, s)
  toTop()
}

/** The game that comes with every world, on the machine that does too. */
export const playTiny = () => play({ n: 'Night Boat', s: 'chip8', u: `${location.origin}/roms/night-boat.ch8` })

/**
 * `from` goes in front of the other parameters and must bring its own closing `&`. The address is
 * made absolute before it is encoded, so a path such as /roms/a.gb carries its world with it.
 */
const linkTo = ({ s, u }: Pick<Card, 's' | 'u'>, from = '') =>
  `${API}/retro.html#${from}sys=${encodeURIComponent(s)}&rom=${encodeURIComponent(absolute(u))}`

/**
 * A local file has no address that others could open, so its card yields a sentence for the chat.
 * Any other card yields a link that also names the world in `api`, which the opened page reads
 * when it chooses its own.
 */
const copyCard = (card: Card) =>
  card.local
    ? copy(
        `"${card.n}" — a local file on my device. Ask me to Share it in the Retro Room and I will!`,
        'Share blurb copied — paste it in chat.',
      )
    : copy(linkTo(card, `api=${encodeURIComponent(API)}&`), `Copied link for "${card.n}" — paste it anywhere.`)

async function rename(at: number, { n, s, u, local }: Card) {
  const answer = await inputModal('Rename this card (just for you):', '', n)
  // Null means the question was called off, while a blank answer goes on and keeps the old name.
  if (answer === null) return
  const name = answer.trim().slice(0, 80) || n
  // Console, address and local mark go along unchanged, so the card still starts the same game
  // under its new name.
  override(at, { n: name, s, u, local: local ? 1 : 0 })
  say(`Card renamed to "${name}".`)
}

/** Pins the game that was loaded last onto the card, for this browser. */
function replace(at: number, card: Card) {
  const game = lastGame()
  if (!game) return say('Load a game first — then Replace pins it onto this card (for you).')
  const { url, name, sys, local } = game
  // A card may hold a bare path, so it is made absolute before the comparison. Local files have no
  // address to compare and are told apart by name and console below.
  if (!local && url === absolute(card.u) && sys === card.s)
    return say('That game is already on this card — nothing changed.')
  if (local && card.local && name === card.n && sys === card.s)
    return say('That file is already on this card — nothing changed.')
  // A local game is stored with an empty address and the mark 1, by which the card later knows to
  // start it through playLocalCard. A game with an address gets "(yours)" after its name.
  override(at, local ? { n: name, s: sys, u: '', local: 1 } : { n: `${name} (yours)`, s: sys, u: url })
  say(`Card replaced with "${name}" — just for you. Staff edits change it for everyone.`)
}

/**
 * People count slots from 1, the shelf from 0: the slot at 4 reads "empty slot 5", yet 4 is what
 * goes to the upload.
 */
const emptyCard = (at: number) => html`
  <li class="vacant">
    <b>— empty slot ${at + 1} —</b><small>staff only</small>
    <button type="button" class="small" @click=${() => staffUploadSlot(at)}>${label('⬆️ Upload ROM here')}</button>
  </li>`

/**
 * `at` is the slot's place on the shelf, and override, playLocalCard and staffUploadSlot all go by
 * it, so it must not be a place in some filtered list.
 */
const card = (own: Card, at: number) => {
  // Wraps a click so that the card is noted in `touched` before its action runs.
  const touch = (run: () => unknown) => () => {
    touched.card = at
    run()
  }
  const count = playsOf(own.s, own.n)
  const where = own.local ? '📁 your file' : 'bundled, plays offline'
  const copies = own.local ? 'Copy a share blurb for this file' : "Copy just this game's play-link"
  return html`
    <li>
      <b>${own.n}</b>
      <small>${shortOf(own.s)} · ${where}${count ? ` · played ${count}×` : ''}</small>
      <div class="tools">
        <button type="button" class="small play" @click=${touch(() => (own.local ? playLocalCard(at) : play(own)))}>${playLabel('Play now')}</button>
        ${own.local ? nothing : iconButton('download', 'Download this ROM file (all users)', () => downloadRom(own.u, fileNameOf(own.n, own.u)))}
        <button type="button" class="icon-button" data-tip=${copies} @click=${touch(() => copyCard(own))}>${label('🔗 Copy this one')}</button>
        ${iconButton(
          'edit',
          'Rename this card (just for you)',
          touch(() => rename(at, own)),
        )}
        <button type="button" class="icon-button" data-tip="Replace this card with the game currently loaded" @click=${touch(() => replace(at, own))}>${label('🔄 Replace')}</button>
        ${
          ME_STAFF
            ? html`<button type="button" class="icon-button" data-tip="STAFF: upload a local ROM into this GLOBAL slot — everyone plays it after refresh" @click=${() => staffUploadSlot(at)}>${label('⬆️ Upload')}</button>`
            : nothing
        }
      </div>
    </li>`
}

const cards = () => {
  const shown = effPresets()
  if (!shown.some(Boolean))
    return html`<p class="hint">Shelf is empty — staff wiped it. ${ME_STAFF ? 'Upload ROMs into new slots from the shelf header.' : 'Check back later.'}</p>`
  // Mapping over the whole shelf keeps each card's number right even where slots stay hidden: with
  // slot 1 hidden, the next card is still 2. A slot with neither address nor local file shows to
  // staff alone, and a missing slot to nobody.
  return html`<ul class="cards">${shown.map((own, at) => {
    if (own?.u || own?.local) return card(own, at)
    return own && ME_STAFF ? emptyCard(at) : nothing
  })}</ul>`
}

async function resetCards() {
  if (!(await confirmModal('Forget all your card renames + replacements?', '', 'Forget'))) return
  forgetOverrides()
  // The shelf is loaded again before the message, so the cards are back by the time it says so.
  await loadStarterList()
  say('Cards reset to the global shelf.')
}

export const startPanel = () => html`
  <header>
    <h2>${label('⭐ Start playing now — free homebrew, one tap')}</h2>
    <button type="button" id="starterreset" class="quiet small" @click=${resetCards}>${undoLabel('Reset my cards')}</button>
  </header>
  ${
    consolesMissing()
      ? html`<p class="well">Games of real consoles need an emulator package, and this world has none yet. <button type="button" class="link" @click=${playTiny}>Night Boat</button> plays without one.</p>`
      : nothing
  }
  ${resultBox('starterlist', cards())}`

/**
 * Each option's value is the slot's number on the shelf, which loadPreset turns back into a card.
 * Slots without an address, local files among them, are left out.
 */
export const presetSelect = () => html`
  <select id="preset" aria-label="Preset">
    ${effPresets().map((own, at) => (own?.u ? html`<option value=${at}>${own.n}</option>` : nothing))}
  </select>`

export function loadPreset() {
  const at = typedAt('preset')
  // Option values are text, so "0" for the first slot counts as a choice. Where the person's shelf
  // has nothing at that number, the world's own slot steps in.
  const slot = at ? (effPresets()[Number(at)] ?? PRESETS[Number(at)]) : undefined
  if (!slot?.u) return say('Pick a preset first.')
  play(slot)
}

/** Every game of the world's own shelf, one link a line. */
export async function copyRomLinks() {
  // Reads PRESETS and not effPresets, so the person's own renames and replacements stay out of the
  // list.
  const links = PRESETS.flatMap((slot) => (slot?.u ? [linkTo(slot)] : []))
  const done = `Copied ${links.length} play-links (one per line) — or copy a single game from its card below.`
  if (await copy(links.join('\n'), done, 'Copy blocked — each card below has its own copy button.'))
    document.getElementById('starterlist')?.scrollIntoView({ block: 'nearest', behavior: 'smooth' })
}

export function surprise() {
  const games = effPresets().filter((own): own is Card => !!own?.u && !own.local)
  // Three games give an index from 0 to 2; an empty list gives undefined, which the next line
  // answers.
  const game = games[Math.floor(Math.random() * games.length)]
  if (!game) return say('No bundled games to roll.')
  say(`🎲 The dice chose "${game.n}"…`)
  play(game)
}
