/** Cards under a message: stubs of its links, and games that it mentions. Nothing is fetched for them. */
import type { MessageEmbed } from '../../common/records/message.ts'

/** Longer texts than anyone may write are never searched. */
export const LONGEST = 128_000

const LINK = /https?:\/\/[^\s<>()]+/g
/** No part of it reaches over the next opening: a text full of them would be read anew from each. */
const IMAGE = /!\[(?:(?!!\[)[^\]\n])*\]\(https?:\/\/(?:(?!!\[)[^\s)])+\)/g
const GAME = /@game\s+[\p{L}\p{N} .'_-]{2,40}/gu
const MOST_LINKS = 3
const LONGEST_LINK = 2_000
const MOST_GAMES = 10

export const linksIn = (content: string) => content.slice(0, LONGEST).match(LINK) ?? []

/** The site that a link leads to; nothing where it leads nowhere. */
export const hostOf = (link: string) => (URL.canParse(link) ? new URL(link).hostname.toLowerCase() : '')

/** Stubs of the first links. Pictures show already. */
export const unfurl = (content: string): MessageEmbed[] =>
  linksIn(content.slice(0, LONGEST).replace(IMAGE, ''))
    .filter((url) => url.length <= LONGEST_LINK)
    .slice(0, MOST_LINKS)
    .map((url) => {
      const site = hostOf(url)
      return site
        ? { url, site, title: site, desc: 'Link preview — open safely in a new tab.' }
        : { url, site: 'link', title: url, desc: '' }
    })

export const mentionsToEmbeds = (content: string): MessageEmbed[] =>
  (content.slice(0, LONGEST).match(GAME) ?? [])
    .slice(0, MOST_GAMES)
    .map((mention) => mention.replace('@game', '').trim())
    .filter(Boolean)
    .map((game) => ({
      game,
      title: `🎮 ${game}`,
      desc: 'Game profile — invite friends to play. (Brimlake Rich Presence stub)',
    }))
