/** Every primitive on one page, for building and for trying them: what is seen here is what screens get. */
import { html } from 'lit-html'
import { choiceModal, closeButton, confirmModal, dialog, inputModal } from '../page/dialogs.ts'
import { emptyPlace, failedPlace, fetched, outlines } from '../page/fetched.ts'
import { icon, iconButton, mark } from '../page/icons.ts'
import { ctxMenu, lastXY } from '../page/menu.ts'
import { attempt, copyText, quietErr, toast } from '../page/notices.ts'
import { onPress } from '../page/press.ts'
import '../page/start.ts'
import { repaint, view } from '../page/views.ts'
import { label } from '../page/words.ts'

/** What the last question answered, for whoever looks on. */
let answer = 'Nothing yet'
/**
 * These start values must match a name in the lists of `tabs` exactly, or nothing is marked as
 * chosen at first.
 */
let tab = 'Perks'
let order = 'By role'

/**
 * JSON keeps kinds of answers apart on the page: the number 0 shows as 0, the text south as
 * "south" with its quotes, an empty text as "" and no answer as null.
 */
function tell(value: unknown) {
  answer = JSON.stringify(value)
  repaint()
}

const wait = (ms: number) => new Promise((done) => setTimeout(done, ms))

/**
 * The delays let answers overtake each other: press harbor, then empty 100 ms later, and empty
 * answers at 400 ms while harbor answers at 900. The name broken fails after its wait, as a
 * request would, rather than at once.
 */
const pins = fetched(async (channel: string) => {
  await wait(channel === 'harbor' ? 900 : 300)
  if (channel === 'broken') throw new Error('Messages did not load')
  return channel === 'empty' ? [] : [`First in ${channel}`, `Second in ${channel}`]
})

/**
 * Called while drawing, it only prepares a handler; the value is set when that handler runs. The
 * repaint is needed because a plain variable tells nobody that it changed.
 */
const choose = (set: (value: string) => void, value: string) => () => {
  set(value)
  repaint()
}
/**
 * A module variable cannot be handed over for writing, so `choose` gets a small setter for each.
 */
const setTab = (value: string) => (tab = value)
const setOrder = (value: string) => (order = value)

/**
 * The classes `hovered`, `pressed` and `focused` hold a passing state still, so that it can be
 * looked at without a pointer or keyboard. They have to be styled like the real states to be of
 * use.
 */
const buttons = () => html`
  <section>
    <h1>Buttons</h1>
    <div class="line">
      <button class="main">Create guild</button>
      <button>${icon('invite')}Invite</button>
      <button class="quiet">Skip</button>
    </div>
    <div class="line">
      <button class="danger">Leave guild</button>
      <button class="main" aria-busy="true">${icon('retry')}Saving</button>
      <button class="main" disabled>Post</button>
    </div>
    <div class="line">
      <button>Rest</button><button class="hovered">Hover</button><button class="pressed">Pressed</button>
    </div>
  </section>
  <section>
    <h1>Focus ring</h1>
    <div class="line loose">
      <button class="main focused">Join</button>
      <button class="focused" style="width: 36px; padding: 0" aria-label="Pin">${icon('pin')}</button>
      <a href="#rules" class="focused">Read the rules</a>
    </div>
  </section>`

/**
 * `checked` stands in the fixed markup and so gives only the starting state; a repaint leaves
 * alone what someone has ticked since. The two radios exclude each other through their shared
 * name.
 */
const choices = () => html`
  <section>
    <h1>Switches and choices</h1>
    <div>
      <label class="choice"><input type="checkbox" class="switch" checked>Message sounds</label>
      <label class="choice"><input type="checkbox" class="switch">Read messages aloud</label>
      <label class="choice"><input type="checkbox" class="switch" checked disabled>Server-locked setting</label>
    </div>
    <div class="line loose">
      <label class="choice"><input type="checkbox" checked>Anonymous</label>
      <label class="choice"><input type="checkbox">Ranked</label>
      <label class="choice"><input type="radio" name="clock" checked>24 h</label>
      <label class="choice"><input type="radio" name="clock">Never</label>
    </div>
  </section>
  <section>
    <h1>Slider</h1>
    <label class="line" style="flex-wrap: nowrap">
      <input type="range" aria-label="Volume" value="70" @input=${repaint}><b>70%</b>
    </label>
  </section>`

/**
 * The invite field finds its error text through `aria-describedby`, so the id of that text must
 * stay the same as the one named there.
 */
const fields = () => html`
  <section>
    <h1>Inputs</h1>
    <label class="field">
      <span>Channel name</span>
      <span class="with-icon">${icon('channel')}<input value="moon-watch"></span>
    </label>
    <label class="field"><span>Topic</span><input id="topic" placeholder="What is it about?"></label>
    <label class="field">
      <span>Invite code</span><input value="PIER-77" aria-invalid="true" aria-describedby="invite-error">
      <span class="field-error" id="invite-error">${icon('alert')}This invite ran out yesterday. Ask for a new one.</span>
    </label>
  </section>
  <section>
    <h1>Select</h1>
    <select aria-label="Notifications" id="notify">
      <option>Every message</option>
      <option selected>Only mentions</option>
      <option>Nothing</option>
    </select>
  </section>`

/**
 * Each name serves as the label and as the stored value, so renaming one also means changing the
 * start value of `tab` or `order`. The marked button follows from comparing the two at each
 * drawing.
 */
const tabs = () => html`
  <section>
    <h1>Tabs</h1>
    <div class="tabs" role="tablist">
      ${['Perks', 'Bundles', 'Ideas'].map(
        (name) => html`
          <button role="tab" aria-selected=${tab === name} @click=${choose(setTab, name)}>
            ${name}${name === 'Bundles' ? html`<span class="count">3</span>` : ''}
          </button>`,
      )}
    </div>
    <div class="segments">
      ${['By role', 'Most active'].map(
        (name) => html`<button aria-pressed=${order === name} @click=${choose(setOrder, name)}>${name}</button>`,
      )}
    </div>
  </section>`

/**
 * The class of a dot is its word in lower case, Idle giving `idle`; Busy is the exception and uses
 * `dnd`.
 */
const badges = () => html`
  <section>
    <h1>Badges and pills</h1>
    <div class="line">
      <span class="count">6</span><span class="count for-you">2</span><span class="count">99+</span>
      <span class="tag">APP</span><span class="tag" style="--tint: var(--warn-ink)">Co-owner</span>
      <span class="tag live">Live</span>
    </div>
    <div class="line loose">
      ${['Online', 'Idle', 'Busy', 'Offline'].map(
        (name) =>
          html`<span class="line"><i class="level ${name === 'Busy' ? 'dnd' : name.toLowerCase()}"></i>${name}</span>`,
      )}
    </div>
  </section>
  <section>
    <h1>Progress</h1>
    <div>
      <div class="between">Say hello in three guilds<b>2 / 3</b></div>
      <progress value="2" max="3" style="margin-top: 7px"></progress>
    </div>
  </section>`

/**
 * These show waiting, failing and emptiness without any loading behind them; the retry here merely
 * raises a notice. For the same states reached through a real load, see `loaded`.
 */
const waiting = () => html`
  <section><h1>Loading</h1>${outlines()}</section>
  <section>
    <h1>Error notice</h1>
    ${failedPlace('Messages did not load', 'Nothing you typed was lost.', () => toast('↻ Retry'))}
  </section>
  <section>
    <h1>Empty state</h1>
    ${emptyPlace(icon('pin'), 'No pins yet', 'Pin a message and everyone finds it here.', html`<button>Show me how</button>`)}
  </section>`

const cards = () => html`
  <section>
    <h1>Cards</h1>
    <div class="pair">
      <div class="card"><b>Orbit ring</b><div class="line">${icon('diamond')}<b>320</b><button class="main small">Buy</button></div></div>
      <div class="card"><b>Tide plate</b><div class="line"><button class="small">Wear</button></div></div>
    </div>
    <div class="well">Just barely. Twelve minutes of dead calm.</div>
  </section>`

/**
 * The three names are the cases that `pins` tells apart: a slow list, an empty one and a failure.
 * They also form the ids of the buttons, such as `load-harbor`.
 */
const loaded = () => html`
  <section>
    <h1>From the world</h1>
    <div class="line">
      ${['harbor', 'empty', 'broken'].map(
        (name) => html`<button class="small" id="load-${name}" @click=${() => pins.load(name)}>${name}</button>`,
      )}
    </div>
    <div id="pins">${pins.show((list) => list.map((pin) => html`<p>${pin}</p>`), 'No pins here.')}</div>
  </section>`

/**
 * Built once and used for every opening of the dialog, which works because a lit template is a
 * description and not the elements themselves.
 */
const deletion = html`
  It disappears from <b>#field-reports</b> for everyone, and it cannot come back.
  <div class="well"><b style="color: var(--ok-ink)">Ozan</b> <small>9:15 PM</small><br>And gloves. Real ones this time 🧤</div>`

/**
 * Has to be a function: `askToDelete` is a constant set further down, and a plain list here would
 * read it before it exists. The entries cover the different shapes of an item: heading, divider,
 * without an action, without an icon, disabled and dangerous. Archive has an action although it is
 * disabled, so a notice saying "Archived" would show that the disabling failed.
 */
const menuItems = () => [
  { header: '💬 gear-talk' },
  { icon: '✅', label: 'Mark as read', fn: () => toast('✅ Read') },
  { icon: '🔔', label: 'Notifications' },
  { icon: '🔕', label: 'Mute for an hour' },
  { sep: true as const },
  { icon: '🔗', label: 'Copy channel link', fn: () => copyText(location.href, 'Message link copied') },
  { icon: '📌', label: 'Pin to top' },
  { label: 'Without a drawing' },
  { sep: true as const },
  { icon: '✏️', label: 'Edit channel' },
  { icon: '📁', label: 'Archive', disabled: true, fn: () => toast('Archived') },
  { icon: '🗑️', label: 'Delete channel', danger: true, fn: askToDelete },
]

const askToDelete = async () => tell(await confirmModal('Delete message?', deletion, 'Delete'))

/**
 * The field's name is the key under which `startPoll` reads the answer, and the close button must
 * name the same dialog id that `startPoll` opens.
 */
const pollForm = () => html`
  <h2>Start a poll</h2>
  <label class="field"><span>Question</span><input name="question" required></label>
  <footer>${closeButton('poll-modal')}<button class="main">Start</button></footer>`

async function startPoll() {
  // The callback gets the form's data and takes 50 ms, like a short request. Entering taken makes
  // it throw, to try out a refusal by the server.
  const poll = await dialog('poll-modal', pollForm, async (data) => {
    await wait(50)
    if (data.get('question') === 'taken') throw new Error('That poll exists already')
  })
  // No poll becomes null, because `JSON.stringify` turns undefined into undefined and the answer
  // would show as blank. A question such as Lunch? shows as "Lunch?".
  tell(poll?.get('question') ?? null)
}

/**
 * The 0 is there on purpose as a falsy value: choosing North shore must show 0, which a dialog
 * that tests its answer for truth would confuse with no answer.
 */
const options = [
  { label: 'North shore', value: 0 },
  { label: 'South shore', value: 'south' },
]

/**
 * Handlers that await a dialog pass its result to `tell`, which redraws the answer line. The menu
 * reads `lastXY` at the press, not at drawing, so it gets the current position. Refused takes
 * `currentTarget` out of the event at once, since the event loses it after handling, and then
 * fails after 600 ms.
 */
const questions = () => html`
  <section>
    <h1>Notices, menu and dialogs</h1>
    <div class="line">
      <button class="small" id="notice" @click=${() => toast(html`✅ <b>Saved.</b> The new name is live`)}>Notice</button>
      <button class="small" id="hiccup" @click=${() => quietErr('samples', new Error('tried out'))}>Hiccup</button>
      <button class="small" id="menu" @click=${() => ctxMenu(lastXY.x, lastXY.y, menuItems())}>Menu</button>
      <button class="small" id="confirm" @click=${askToDelete}>Confirm</button>
      <button class="small" id="choice" @click=${async () => tell(await choiceModal('Pick a shore', options))}>Choice</button>
      <button class="small" id="input" @click=${async () => tell(await inputModal('Rename channel', 'New name (blank clears)', 'moon-watch'))}>Input</button>
      <button class="small" id="poll" @click=${startPoll}>Form</button>
      <button class="small" id="refused" @click=${({ currentTarget }: Event) =>
        attempt(async () => {
          await wait(600)
          throw new Error('Not today')
        }, currentTarget)}>Refused</button>
    </div>
    <p>Answer: <output id="answer">${answer}</output></p>
    <p>Pressed in a text: <a href="#ines" data-prof="ines">@Ines</a></p>
    <div class="line" id="drawn">
      ${iconButton('mic', 'Mute', undefined, true)} ${iconButton('search', 'Search')}
      <button class="icon-button" data-tip="Mute" data-keys="Ctrl Shift M" aria-label="Mute">${icon('headphones')}</button>
      ${mark()} <span class="line">${label('🔑 Passkey')}</span>
    </div>
  </section>`

/**
 * Each name must exist as a CSS variable with two dashes before it; a missing one leaves its
 * swatch without a colour.
 */
const COLOURS = 'bg0 bg1 bg2 bg3 panel text muted faint accent accent-ink accent2 accent2-ink ok warn danger'.split(' ')

const colours = () => html`
  <section>
    <h1>Colour</h1>
    <div class="swatches">${COLOURS.map((name) => html`<span><i style="background: var(--${name})"></i>${name}</span>`)}</div>
  </section>`

/**
 * Sections appear in this order. They are called anew each time, which is how `tab`, `order` and
 * `answer` reach the page after a change.
 */
const page = () => [
  buttons(),
  choices(),
  fields(),
  tabs(),
  badges(),
  waiting(),
  cards(),
  loaded(),
  questions(),
  colours(),
]

// Without `preventDefault` the link would change the address to `#ines`, away from the `#samples`
// under which this page is registered.
onPress('[data-prof]', (element, event) => {
  event.preventDefault()
  tell(element.dataset.prof)
})
// Whoever tries the page out may ask several questions in one moment, or open the menu in a corner.
Object.assign(globalThis, { confirmModal, choiceModal, inputModal, ctxMenu, toast, quietErr })
// Stands last because drawing the page reads constants from all over the module, and each of them
// has to be set by then.
view('#samples', page)
