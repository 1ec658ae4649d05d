/** The signs that people type, as they are shown. Everything stays text: what is drawn are templates, never markup. */
import { html, nothing } from 'lit-html'
import { Play } from 'lucide'
import type { ChannelType } from '../../common/records/guild.ts'
import { U } from '../page/address.ts'
import { toBase64 } from '../page/base64.ts'
import { dated } from '../page/format.ts'
import { icon, iconButton } from '../page/icons.ts'
import { copyText } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { nameOf } from '../people/users.ts'
import { shownCode } from './code.ts'
import { withFaces } from './emoticons.ts'
import { heldMessage } from './held.ts'
import { tex } from './tex.ts'

/** Pieces that later steps must not touch are set aside under a mark that nobody can type. */
const MARK = '\uE000'
const MARKED = /\uE000(\d+)\uE000/g
const LAST_MARK = /\uE000\d+\uE000 *$/

interface ChannelEntry {
  gid: string
  cid: string
  name: string
  gname: string
}

const LINKED: readonly (ChannelType | undefined)[] = ['text', 'forum', undefined]

/** Channels by their names in lower case. The open guild's come first. */
export function chanDir() {
  const open = S.activeGuild
  const entries = [...(open ? [open] : []), ...S.guilds].flatMap(({ id: gid, name: gname, channels }) =>
    channels.filter(({ type }) => LINKED.includes(type)).map(({ id: cid, name }) => ({ gid, cid, name, gname })),
  )
  return new Map<string, ChannelEntry>(entries.toReversed().map((entry) => [entry.name.toLowerCase(), entry]))
}

/** A guild's own emoji, wherever the person has it from. */
export function resolveEmote(name: string) {
  const wanted = name.toLowerCase()
  return S.guilds.flatMap(({ emojis }) => emojis).find((emoji) => emoji.name.toLowerCase() === wanted)
}

export const emote = (name: string) => {
  const own = resolveEmote(name)
  if (!own) return undefined
  const words = `:${name}:`
  return own.url ? html`<img class="emote" src=${U(own.url)} alt=${words} title=${words}>` : own.glyph
}

const RUNS = /^(js|javascript)$/i

const codeBlock = (language: string, body: string) => html`
  <div class="code">
    <pre><code>${shownCode(body.replace(/\n$/, ''))}</code></pre>
    <div class="tools">
      ${language ? html`<small>${language}</small>` : nothing}
      ${RUNS.test(language) ? html`<button type="button" class="icon-button" data-code64=${toBase64(new TextEncoder().encode(body))} aria-label="▶ Run JS" data-tip="▶ Run JS">${icon(Play)}</button>` : nothing}
      ${iconButton('copy', 'Copy', () => copyText(body))}
    </div>
    ${RUNS.test(language) ? html`<div class="output" hidden></div>` : nothing}
  </div>`

const picture = (words: string, address: string) => {
  const isSticker = words.trim().toLowerCase() === 'sticker'
  return html`<a class=${isSticker ? 'sticker' : 'inline-picture'} href=${U(address)} target="_blank" rel="noopener"><img src=${U(address)} alt=${words} loading="lazy"></a>`
}

const channelPill = ({ gid, cid, name, gname }: ChannelEntry) =>
  html`<button type="button" class="pill" data-chanjump="${gid}/${cid}" title="${gname} — jump to #${name}">#${name}</button>`

const quotePill = (id: string) => {
  const quoted = heldMessage(id)
  if (!quoted) return undefined
  const author = S.users[quoted.authorId]?.username ?? 'someone'
  return html`<button type="button" class="pill quoted" data-jump=${id} title="Jump to quoted message">↩ <b>${author}</b>: ${quoted.content.slice(0, 120)}</button>`
}

/** Someone spoken to; the person themselves is lit. */
const person = (id: string) =>
  html`<button type="button" class="mention ${id === S.user?.id ? 'mine' : ''}" data-prof=${id}>@${nameOf(id)}</button>`

function mention(name: string) {
  if (name === 'everyone') return html`<span class="mention mine">@everyone</span>`
  const user = Object.values(S.users).find(({ username }) => username === name)
  return user && person(user.id)
}

/** Signs that end a phrase or an emphasis, not the address before them. */
const ENDS = String.raw`[.,!?;:)\]"'&<>*~|]|__`
const LINK_END = new RegExp(`(?<!${ENDS})(?:${ENDS})+$`)

const link = (typed: string) => {
  const end = LINK_END.exec(typed)?.[0] ?? ''
  const address = end ? typed.slice(0, -end.length) : typed
  return [html`<a href=${U(address)} target="_blank" rel="noopener">${address}</a>`, end] as const
}

const EMPHASIS = [
  [/\*\*([^*]+)\*\*/g, (inside: unknown) => html`<b>${inside}</b>`],
  [/\*([^*\n]+)\*/g, (inside: unknown) => html`<i>${inside}</i>`],
  [/__([^_]+)__/g, (inside: unknown) => html`<u>${inside}</u>`],
  // The world's own notes. Within words and names it is just a sign.
  [/(?<!\S)_([^_\s](?:[^_\n]*[^_\s])?)_(?!\S)/g, (inside: unknown) => html`<i>${inside}</i>`],
  [/~~([^~]+)~~/g, (inside: unknown) => html`<s>${inside}</s>`],
  [
    /\|\|([^|]+)\|\|/g,
    (inside: unknown) => html`<span class="spoiler" role="button" tabindex="0" aria-label="Spoiler">${inside}</span>`,
  ],
] as const

/** A text in the making: what is set aside, and how it comes back. */
function composition() {
  const aside: unknown[] = []
  const hold = (piece: unknown) => `${MARK}${aside.push(piece) - 1}${MARK}`
  /** Sets aside what has lines of its own: the next one begins below it without a break. */
  const blocks = new Set<string>()
  const holdBlock = (piece: unknown) => {
    const mark = hold(piece)
    blocks.add(mark)
    return mark
  }

  /** The text with everything that was set aside in its place. */
  const fill = (text: string): unknown[] => text.split(MARKED).map((part, i) => (i % 2 ? aside[Number(part)] : part))

  /**
   * Lines in their order: headings and quotes are blocks of their own, the others follow after a break.
   * What stands in the middle of a line has its first sign as it is.
   */
  function lines(text: string, isWhole = true) {
    let afterBlock = true
    return text.split('\n').map((line, i) => {
      const signs = isWhole || i ? /^(#{1,3} |> |[-*] )?([\s\S]*)$/ : /^()([\s\S]*)$/
      const [, sign = '', rest = ''] = signs.exec(line) ?? []
      const inside = fill(rest)
      const lead = afterBlock ? nothing : html`<br>`
      afterBlock = /[#>]/.test(sign) || blocks.has(LAST_MARK.exec(rest)?.[0].trimEnd() ?? '')
      if (sign === '# ') return html`<h2>${inside}</h2>`
      if (sign === '## ') return html`<h3>${inside}</h3>`
      if (sign === '### ') return html`<h4>${inside}</h4>`
      if (sign === '> ') return html`<blockquote>${inside}</blockquote>`
      return html`${lead}${sign ? '• ' : nothing}${inside}`
    })
  }

  return { hold, holdBlock, lines }
}

/** The word after the opening signs is the language, unless it is all there is. */
const CODE = /```(?:(\w{1,40})(?!\w|```))?\n?([\s\S]*?)```/g
const PICTURE = /!\[([^\]\uE000]{0,500})\]\(((?:(?:https?:)?\/\/|\/uploads\/)[^\s)\uE000]+)\)/g
/** An address ends where an emphasis around it does. */
const LINK = /https?:\/\/(?:(?!\*\*|~~|\|\|)[^\s<\uE000])+/g

/** A message's text as it is shown. */
export function md(text: string | null | undefined) {
  const { hold, holdBlock, lines } = composition()
  const or = (typed: string, shown: unknown) => (shown === undefined ? typed : hold(shown))
  let rest = (text ?? '').replaceAll(MARK, '')
  const take = (sign: RegExp, show: (typed: string, ...groups: string[]) => string) => {
    rest = rest.replace(sign, (typed, ...groups) => show(typed, ...groups.map((group) => String(group ?? ''))))
  }

  take(CODE, (_typed, language = '', body = '') => holdBlock(codeBlock(language, body)))
  take(/`([^`\n]+)`/g, (_typed, body) => hold(html`<code>${body}</code>`))
  rest = withFaces(rest)
  take(PICTURE, (_typed, words = '', address = '') => hold(picture(words, address)))
  take(LINK, (typed) => {
    const [shown, end] = link(typed)
    return hold(shown) + end
  })
  take(/\$\$([^\uE000]+?)\$\$/g, (_typed, formula = '') => holdBlock(tex(formula, true)))
  take(/\$([^\s$\uE000][^$\uE000]*?[^\s$\uE000])\$/g, (_typed, formula = '') => hold(tex(formula, false)))
  if (rest.includes('#')) {
    const channels = chanDir()
    take(/(?<=^|[\s(<>"'&;,])#([a-z0-9][a-z0-9_-]{0,39})/g, (typed, name = '') => {
      const entry = channels.get(name)
      return entry ? hold(channelPill(entry)) : typed
    })
  }
  // Bots speak to people by id, and tell times that everyone reads by their own clock.
  take(/<@(\w{1,64})>/g, (_typed, id = '') => hold(person(id)))
  take(/<t:(\d{1,11})>/g, (_typed, at) => hold(dated(Number(at) * 1_000)))
  take(/>>(\w+)/g, (typed, id = '') => or(typed, quotePill(id)))
  take(/(?<![\w@])@([\p{L}\p{N}_.-]*[\p{L}\p{N}_-])/gu, (typed, name = '') => or(typed, mention(name)))
  take(/:([\w+-]+):/g, (typed, name = '') => or(typed, emote(name)))
  for (const [sign, show] of EMPHASIS) take(sign, (_typed, inside = '') => hold(show(lines(inside, false))))
  return lines(rest)
}
