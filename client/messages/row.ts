/** One message as a row of the list. */
import { html, nothing } from 'lit-html'
import { guard } from 'lit-html/directives/guard.js'
import type { MessageEmbed } from '../../common/records/message.ts'
import { previewOf } from '../../common/sealed.ts'
import { U } from '../page/address.ts'
import { dated, tfmt } from '../page/format.ts'
import { icon, iconButton } from '../page/icons.ts'
import { toast } from '../page/notices.ts'
import { type ClientMessage, ent, guildMember, S } from '../page/state.ts'
import { label } from '../page/words.ts'
import { avatar, face } from '../people/avatar.ts'
import { aliases, colorOf, nameOf } from '../people/users.ts'
import { badgeRow, glowAttrs, plate } from '../people/wearing.ts'
import { actionsFor } from './actions.ts'
import { attachmentCards, isVeiled, knownCopies } from './attachments.ts'
import { editForm, isEdited } from './editing.ts'
import { NARROW } from './field.ts'
import { gameHtml } from './games/boards.ts'
import { inviteToPlay } from './games/challenge.ts'
import { selectedOn } from './games/tapping.ts'
import { heldMessage } from './held.ts'
import { md } from './markdown.ts'
import { pickReaction } from './picking.ts'
import { isPointed } from './pointed.ts'
import { pollCard, rankingOf } from './polls.ts'
import { msgCtx, msgMenu } from './pressing.ts'
import { quickReacts, reactionRow, toggleReact } from './reactions.ts'
import { isLockedText, openedText, textOf } from './sealed.ts'
import { isSelected, isSelecting, toggleSelected } from './selection.ts'
import { openThread } from './threads.ts'
import { screenTranslation, translatedText } from './translate-screen.ts'

/**
 * Builds a message's row from its parts: header or small time, quoted message, text, attachments,
 * cards, poll, game, reactions, thread counter and role menu. messageRow is the way in: it gathers
 * the values that decide how the row looks and hands them to lit's guard, which calls `content`
 * and `bar` only when one of them differs from last time. Each part returns `nothing` when it has
 * nothing to show. State is read from S and from the neighbouring modules while drawing, so a new
 * dependency of a part also belongs in messageRow's list.
 */
const MOST_JUMBO = 8

/** Nothing but a few emoji: they are shown large. */
export function isJumbo(content: string) {
  const text = content.trim()
  // Joiners, variation selectors and spaces don't count, and the spread goes by code point, not by
  // UTF-16 unit. "❤️ 🔥" is two signs, while a family joined from three people is three of the
  // eight allowed.
  const signs = [...text.replace(/[\u200d\ufe0f\s]/gu, '')]
  return (
    text.length > 0 &&
    text.length <= 40 &&
    signs.length <= MOST_JUMBO &&
    signs.every((sign) => /\p{Extended_Pictographic}/u.test(sign))
  )
}

/**
 * Anchored at both ends: a sticker with words beside it is ordinary text.
 * "![sticker](/uploads/abcd)" matches, with or without "sticker:" before the address.
 */
const STICKER = /^!\[sticker\]\((?:sticker:)?(?:https?:\/\/|\/uploads\/)[^\s)]{4,}\)$/

/** How many held messages answer this one in its thread, and how many at all. */
export interface Replies {
  thread: number
  all: number
}

const quoted = (message: ClientMessage) => {
  // An answer to a message that isn't held here is drawn without its quote. messageRow lists the
  // held message too, so the quote appears or changes along with it.
  const answered = heldMessage(message.replyTo)
  if (!answered) return nothing
  const { id, authorId, attachments } = answered
  return html`
    <button type="button" class="reply" data-jump=${id}>
      ${icon('reply')}${avatar(authorId, S.guildId)}
      <b style="--own: ${colorOf(authorId)}">${nameOf(authorId, S.guildId)}</b>
      <span>${previewOf(textOf(answered)).slice(0, 80) || attachments[0]?.name}</span>
    </button>`
}

/** A link whose picture stands in the text needs no card. */
const isShown = (content: string) => (embed: MessageEmbed) =>
  !('url' in embed) || !embed.url || !content.includes(`](${embed.url})`)

/**
 * The two kinds of embed are told apart by the presence of `url`: with it a link card, without it
 * a game to invite somebody to.
 */
const embedCard = (embed: MessageEmbed) =>
  'url' in embed
    ? html`<div class="embed card">${icon('link')}<span>
        <a href=${U(embed.url)} target="_blank" rel="noopener"><b>${embed.title}</b></a>
        <small>${[embed.site, embed.desc].filter(Boolean).join(' — ')}</small></span></div>`
    : html`<div class="embed card">${icon('game')}<span><b>${embed.title}</b><small>${embed.desc}</small></span>
        <button type="button" class="small" @click=${() => inviteToPlay(embed.game)}>Invite to play</button></div>`

function showEditHistory({ editHistory = [] }: ClientMessage) {
  // The "(edited)" button depends on editedAt alone, so the history can be absent or empty when it
  // is pressed.
  if (!editHistory.length) return toast('No earlier versions')
  toast(
    html`✏️ <b>Edit history:</b>${editHistory.map(
      ({ at, content }) => html`<br>${dated(at)} — ${content.slice(0, 200)}`,
    )}`,
  )
}

const head = (message: ClientMessage) => {
  const { authorId, botName, createdAt, editedAt, webhook, pinned } = message
  // A message with a botName speaks under that name: it replaces the author's name and badges
  // here, and the face in `content`. An author who is a bot gets the tag even without one.
  const isBot = !!botName || S.users[authorId]?.bot
  return html`
    <header>
      <button type="button" class="author" data-prof=${authorId} style="--own: ${colorOf(authorId)}">${botName || plate(authorId, nameOf(authorId, S.guildId))}</button>
      ${botName ? nothing : badgeRow(authorId)}
      ${isBot ? html`<span class="tag" data-tip="Bot">✓ APP</span>` : nothing}
      <time datetime=${createdAt} title=${dated(createdAt)}>${tfmt(createdAt)}</time>
      ${editedAt ? html`<button type="button" class="link" data-tip="View edit history" @click=${() => showEditHistory(message)}>(edited)</button>` : nothing}
      ${webhook ? html`<small>webhook</small>` : nothing}
      ${pinned ? html`<span class="pinned" data-tip="Pinned">${icon('pin')}</span>` : nothing}
    </header>`
}

/** What a phone's bar has room for; the menu behind its last button has everything. */
const ON_PHONE = 3

const bar = (message: ClientMessage) => {
  // On a narrow screen the first three are kept; `undefined` as the end keeps them all.
  const actions = actionsFor(message).slice(0, NARROW.matches ? ON_PHONE : undefined)
  // Without actions the quick reactions and the "More" button are left out too.
  if (!actions.length) return nothing
  return html`
    <div class="lane"><div class="actions" role="toolbar" aria-label="Message">
      ${quickReacts().map((emoji) => html`<button type="button" class="icon-button react" aria-label="React ${emoji}" @click=${() => toggleReact(message.id, emoji)}>${emoji}</button>`)}
      <hr>
      ${actions.map(({ icon: drawing, words, run }) => iconButton(drawing, words, () => run(message)))}
      ${iconButton('more', 'More', () => msgMenu(message))}
    </div></div>`
}

const threadCounter = ({ id, threadArchived, threadAuto }: ClientMessage, { thread, all }: Replies) => {
  // Replies in the thread come first. Otherwise all answers count, but only with threadAuto:
  // thread 0 and all 5 give "auto-thread · 5 replies", or nothing at all when threadAuto is off.
  const count = thread || (threadAuto ? all : 0)
  if (!count || S.threadView) return nothing
  const lead = threadArchived ? 'Archived — ' : thread ? '' : 'auto-thread · '
  return html`<button type="button" class="thread" @click=${() => openThread(id)}>${icon(threadArchived ? 'lock' : 'chat')}${lead}${count} ${count === 1 ? 'reply' : 'replies'} — open thread</button>`
}

const roleMenu = ({ roleMenu: menu }: ClientMessage) => {
  if (!menu?.length) return nothing
  // Names are looked up at drawing time, so a renamed role shows its new name, and one that isn't
  // found reads "a role". That is why the server's roles are in messageRow's list.
  const name = (id: string) => S.activeGuild?.roles.find((role) => role.id === id)?.name ?? 'a role'
  const entries = menu.map(({ emoji, roleId }) => `${emoji} ${name(roleId)}`)
  return html`<small class="role-menu" data-tip="React to collect these roles">🎭 ${entries.join(' · ')}</small>`
}

/**
 * The first letter says where a text begins. `dir="auto"` would look for it anew with each piece that is inserted:
 * seconds for a message of many pieces.
 */
const RTL =
  /^\P{L}*[\p{Script=Hebrew}\p{Script=Arabic}\p{Script=Syriac}\p{Script=Thaana}\p{Script=Nko}\p{Script=Adlam}]/u

/**
 * The order of the checks matters: the edit form takes the place of any text, and a locked text
 * must be caught before textOf is asked for something to show. Empty text, as with a message of
 * files alone, leaves no block behind.
 */
const body = (message: ClientMessage) => {
  const { id } = message
  if (isEdited(id)) return editForm(message)
  if (isLockedText(message))
    return html`<button type="button" class="small" data-e2eedecrypt=${id}>${label('🔐 Sealed DM — tap to open')}</button>`
  const content = textOf(message)
  if (!content.trim()) return nothing
  // Looked up by the message's stored content, the same key that messageRow uses to notice a
  // translation that has arrived.
  const translation = screenTranslation(message.content)
  const jumbo = ent().includes('jumbo_plus') ? 'jumbo mega' : 'jumbo'
  const kind = isJumbo(content) ? jumbo : STICKER.test(content.trim()) ? 'sticker-solo' : ''
  // Only a double click on the block itself counts; one on an element inside it, such as a link or
  // picture, has another target.
  const like = (event: Event) => event.target === event.currentTarget && toggleReact(id, '❤️')
  // The poll's card shows its question.
  if (message.poll && content === `📊 ${message.poll.question}`) return nothing
  const { cls, style } = glowAttrs(message.fx ?? '')
  return html`<div class="text ${kind} ${cls}" style=${style || nothing} dir=${RTL.test(content) ? 'rtl' : 'ltr'} @dblclick=${like}>${translation ? translatedText(content, translation) : md(content)}</div>`
}

/**
 * A continued row has its time where the face would be, and no header. The rest is the same for
 * both.
 */
const content = (message: ClientMessage, continued: boolean, replies: Replies, isSeen: boolean) => html`
  ${continued ? html`<time class="aside" title=${dated(message.createdAt)}>${tfmt(message.createdAt)}</time>` : html`<button type="button" class="face" data-prof=${message.authorId} aria-label=${nameOf(message.authorId, S.guildId)}>${message.botName ? face(message.botName, colorOf(message.authorId)) : avatar(message.authorId, S.guildId)}</button>`}
  <div class="body">
    ${continued ? nothing : head(message)}
    ${quoted(message)}
    ${body(message)}
    ${attachmentCards(message)}
    ${message.embeds.filter(isShown(message.content)).map(embedCard)}
    ${pollCard(message)}
    ${gameHtml(message)}
    ${reactionRow(message, () => pickReaction(message.id))}
    ${threadCounter(message, replies)}
    ${roleMenu(message)}
    ${isSeen ? html`<small class="seen">✓ Seen</small>` : nothing}
  </div>`

/**
 * Bound as a property, since a checkbox that was once clicked no longer follows its attribute.
 */
const tick = (id: string) => html`
  <input type="checkbox" class="tick" aria-label="Select" .checked=${isSelected(id)} @change=${() => toggleSelected(id)}>`

interface Standing {
  /** It goes on from the row above, by the same author. */
  continued: boolean
  replies: Replies
  isSeen: boolean
  isLast: boolean
}

/** A row is drawn anew only when something that it shows has changed. The Tab key reaches the last one, arrows the others. */
export const messageRow = (message: ClientMessage, { continued, replies, isSeen, isLast }: Standing) => {
  const { id, authorId, poll } = message
  const hasFiles = message.attachments.length > 0
  // Such rows may show people other than the author, in a quote, game, tip or mention. They watch
  // the whole of S.users, while the rest watch only their author and aren't redrawn when somebody
  // else changes.
  const namesOthers =
    !!message.replyTo || !!message.game || message.reactions.length > 0 || message.content.includes('@')
  const selecting = isSelecting()
  // The bar belongs to the pointed row alone, and gives way to selecting and editing.
  const controls = isPointed(id) && !selecting && !isEdited(id)
  // guard compares item by item with strict equality, so a changed message must be a new object;
  // one altered in place would leave the old row standing. The reply counts are listed as numbers
  // because a Replies object built anew would always look changed. The poll's closing is a yes or
  // no for the same reason: the bare time would redraw the row at every pass.
  const shows = [
    message,
    openedText(message),
    screenTranslation(message.content),
    continued,
    replies.thread,
    replies.all,
    message.replyTo && heldMessage(message.replyTo),
    S.users[authorId],
    aliases[authorId],
    namesOthers && S.users,
    guildMember(S.guildId, authorId),
    S.activeGuild?.roles,
    S.threadView,
    S.settings.timefmt,
    isEdited(id),
    isSeen,
    isLast,
    hasFiles && isVeiled(message),
    hasFiles && knownCopies(),
    controls,
    selecting && isSelected(id),
    selecting,
    rankingOf(id),
    selectedOn(id),
    !!poll?.closesAt && poll.closesAt < Date.now(),
  ]
  const row = () => html`
    <article
      id="msg-${id}"
      data-mid=${id}
      tabindex=${isLast ? 0 : -1}
      class="message ${continued ? 'continued' : ''} ${message.pending ? 'pending' : ''}"
      @contextmenu=${(event: MouseEvent) => msgCtx(event, message)}
    >
      ${selecting ? tick(id) : nothing}
      ${content(message, continued, replies, isSeen)}
      ${controls ? bar(message) : nothing}
    </article>`
  return guard(shows, row)
}
