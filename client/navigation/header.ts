/** Above the conversation: what it is called and about, and the places where the person was last. */
import { html, nothing } from 'lit-html'
import { EllipsisVertical, PanelLeft } from 'lucide'
import { toggleSearch } from '../messages/find.ts'
import { isPanelOpen } from '../messages/panel.ts'
import { togglePins } from '../messages/pins.ts'
import { isSealedPlace } from '../messages/sealed-sending.ts'
import { screenTranslateButton } from '../messages/translate-screen.ts'
import { ambientButton } from '../messages/wallpaper.ts'
import { U } from '../page/address.ts'
import { announce } from '../page/announce.ts'
import { updatePill } from '../page/build-check.ts'
import { type Drawing, icon } from '../page/icons.ts'
import { toast } from '../page/notices.ts'
import { openScreen } from '../page/screens.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { guildOnline } from '../people/here.ts'
import { channelOf, dmLabel, guildOf } from '../places/find.ts'
import { channelGlyph } from '../places/glyphs.ts'
import { isLocked } from '../places/hosting-lock.ts'
import { openPlace } from '../places/open.ts'
import { chanTabs, knownTabs, saveChanTabs } from '../places/tabs.ts'
import { isMentioned, shownCount, totalUnread, unreadOf } from '../places/unread.ts'
import { appTitle } from '../settings/app-icon.ts'
import { callButtons } from '../voice/sidebar.ts'
import { dmFace } from './home.ts'
import { toggleInbox } from './inbox.ts'
import { drawn } from './rail.ts'

/**
 * Only takes the tab out of the saved list. The conversation stays open even if the closed tab was
 * its own.
 */
function closeTab(event: Event, id: string) {
  event.stopPropagation()
  saveChanTabs(chanTabs().filter((own) => own !== id))
  repaint()
}

/** Where channels of several servers are called the same, each shows whose it is. */
const whose = (id: string) => {
  // A direct message belongs to no guild, so it never gets this mark, whatever the comparison
  // below says.
  const guild = guildOf(id)
  // With two tabs called 'general', each finds the other and neither is alone, so both show their
  // server. The tab itself is skipped, or it would always match its own name.
  const isAlone = knownTabs().every((other) => other === id || channelOf(other)?.name !== channelOf(id)?.name)
  return guild && !isAlone ? html`<small title=${guild.name}>${drawn(guild)}</small>` : nothing
}

/**
 * The id may be a direct message's or a channel's, and the first is looked for before the second.
 * Unread direct messages are marked as meant for the person even without a mention.
 */
const tab = (id: string) => {
  const dm = S.dms.find((own) => own.id === id)
  const channel = channelOf(id)
  // The channel comes first, so a dmId counts as open only while no channel id is set.
  const isOpen = id === (S.channelId || S.dmId)
  const unread = unreadOf(id)
  return html`
    <span class="tab" ?data-open=${isOpen}>
      <button type="button" class="to" aria-current=${isOpen} @click=${() => openPlace(id)}>
        ${dm ? dmFace(dm) : channel ? icon(channelGlyph(channel)) : nothing}
        <span dir="auto">${dm ? dmLabel(dm) : channel?.name}</span>
        ${whose(id)}
        ${unread ? html`<span class="count ${dm || isMentioned(id) ? 'for-you' : ''}">${shownCount(unread)}</span>` : nothing}
      </button>
      <button type="button" class="icon-button" aria-label="Close tab" data-tip="Close tab" @click=${(event: Event) => closeTab(event, id)}>${icon('close')}</button>
    </span>`
}

/**
 * A single tab offers nothing to switch to, so the bar appears from two on. Only the tabs that
 * knownTabs gives are counted.
 */
export const tabs = () => {
  const ids = knownTabs()
  return ids.length > 1 ? ids.map(tab) : nothing
}

/**
 * Adds the event's name to the type that announce checks against, so the call in chatHead
 * compiles. It exists for the type checker alone and does nothing at run time.
 */
declare module '../page/announce.ts' {
  interface PageEvents {
    /** Someone wants the sidebar out of their way, or back. */
    sideToggled: Record<string, never>
  }
}

/**
 * The class goes on the body, so the drawer's state is outside what lit-html draws and outlasts a
 * repaint.
 */
const toggle = (drawer: string) => document.body.classList.toggle(drawer)

/** The list stands beside the conversation, or where there is no room for it, opens over it. */
const toggleMembers = () => toggle(innerWidth > 1100 ? 'no-right' : 'mright-open')

/**
 * Runs on each click on the title, which is there with or without a thread; the early return
 * spares a needless repaint.
 */
function leaveThread() {
  if (!S.threadView) return
  S.threadView = null
  repaint()
}

/**
 * The order of the cases decides. A locked guild comes before its channel, so the lock is named
 * and not the conversation. The last case is reached when neither a guild nor a conversation is
 * open.
 */
const about = () => {
  const { activeGuild, activeChannel, activeDM } = S
  if (activeGuild && isLocked(activeGuild))
    return { glyph: icon('lock'), name: activeGuild.name, topic: 'hosting locked — past due' }
  if (activeDM)
    return { glyph: dmFace(activeDM), name: dmLabel(activeDM), topic: isSealedPlace(activeDM.id) ? '🔐 Sealed' : '' }
  if (activeChannel)
    return { glyph: icon(channelGlyph(activeChannel)), name: activeChannel.name, topic: activeChannel.topic ?? '' }
  if (activeGuild) return { glyph: icon('chat'), name: activeGuild.name, topic: '' }
  return { glyph: icon('chat'), name: 'Direct Messages', topic: 'Pick someone on the left to start talking' }
}

function tellThreads() {
  // Every parent that a loaded message replies to. Messages that are no reply add undefined, which
  // matches no id below.
  const roots = new Set(S.messages.map(({ threadParent }) => threadParent))
  // Counts parents, not replies: two replies to one message and one to another make 2 threads. A
  // parent that is not among S.messages is not counted.
  const { length } = S.messages.filter(({ id }) => roots.has(id))
  if (!length) return toast('No threads yet — hover a message → Thread')
  toast(`🧵 ${length} ${length === 1 ? 'thread' : 'threads'} in this channel — click 🧵 on a message to open`)
}

/** The layout settings know it by its id. */
const tool = (id: string, drawing: Drawing, words: string, run: () => void, pressed?: boolean) => html`
  <button type="button" id=${id} class="icon-button" aria-label=${words} data-tip=${words} aria-pressed=${pressed ?? nothing} @click=${run}>${icon(drawing)}</button>`

/**
 * Draws the whole bar from the state at each repaint. In a thread the title says so, while the
 * icon and topic stay those of the conversation around it.
 */
export const chatHead = () => {
  const { glyph, name, topic } = about()
  // Used twice: as a dot on the button that opens the channel drawer, and as the number at the
  // inbox.
  const waits = totalUnread()
  // The empty object stands in where no channel is open, as destructuring undefined would throw.
  const { banner } = S.activeChannel ?? {}
  return html`
    ${banner ? html`<img class="banner" src=${U(banner)} alt="">` : nothing}
    <button type="button" id="btn-mnav" class="icon-button drawer" aria-label="Channels" @click=${() => toggle('mnav-open')}>${icon('menu')}${waits ? html`<i class="waits"></i>` : nothing}</button>
    <span id="chan-icon">${glyph}</span>
    <h1 id="chan-name" @click=${leaveThread}><span dir="auto">${S.threadView ? 'Thread' : name}</span>${S.activeGuild ? html`<small>${guildOnline(S.activeGuild)} online</small>` : nothing}</h1>
    ${topic ? html`<p id="chan-topic" title=${topic}>${topic}</p>` : html`<p id="chan-topic"></p>`}
    ${updatePill()}
    ${callButtons()}
    <button type="button" id="btn-search" data-keys="Ctrl F" data-tip="Search messages" aria-label="Search messages" @click=${toggleSearch}>${icon('search')}<span>Search</span><kbd>Ctrl F</kbd></button>
    ${screenTranslateButton()}
    ${tool('btn-ai', 'bolt', 'Chat with BrimAI', () => openScreen('assistant'))}
    ${tool('btn-capture', 'camera', 'Screen capture', () => openScreen('capture'))}
    ${tool('btn-threads', 'chat', 'Threads', tellThreads)}
    ${tool('btn-pins', 'pin', 'Pinned messages', togglePins, isPanelOpen('Pinned'))}
    ${globalThis.brimlakeWidget ? tool('btn-game', 'game', 'Game chat overlay (desktop app)', () => openScreen('game-widget')) : nothing}
    ${tool('btn-whiteboard', 'edit', 'Whiteboard', () => openScreen('whiteboard'))}
    <span class="counted">${tool('btn-inbox', 'inbox', 'Inbox', toggleInbox, isPanelOpen('Inbox'))}${waits ? html`<span id="inbox-badge" class="count for-you">${shownCount(waits)}</span>` : nothing}</span>
    ${ambientButton()}
    ${tool('btn-side-toggle', PanelLeft, 'Show/hide sidebar', () => announce('sideToggled', {}))}
    ${tool('btn-members-toggle', 'accounts', 'Members', toggleMembers)}
    ${tool('btn-more', EllipsisVertical, 'More actions', () => openScreen('more-sheet'))}`
}

/** The tab's title counts what waits. Frames stand still behind another tab, so no view does this. */
export function updateDocTitle() {
  // Has to be called by whoever changes the counts, since drawing the header leaves the title
  // alone. With 3 waiting, '(3) ' goes before the app's title; with none, the title stands by
  // itself.
  const waits = totalUnread()
  document.title = waits ? `(${shownCount(waits)}) ${appTitle()}` : appTitle()
}
