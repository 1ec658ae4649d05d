/** Cards under a message: stubs of its links, and games that it mentions. Nothing is fetched for them. */
import type { MessageEmbed } from '../../common/records/message.ts'

/** Longer texts than anyone may write are never searched. */
export const LONGEST = 128_000

const LINK = /https?:\/\/[^\s<>()]+/g
const IMAGE = /!\[[^\]\n]{0,500}\]\(https?:\/\/[^\s)]{1,2000}\)/g
const GAME = /@game\s+([\p{L}\p{N} .'_-]{2,40})/gu

export const linksIn = (content: string) => content.slice(0, LONGEST).match(LINK) ?? []

/** Stubs of the first three links. Pictures show already. */
export const unfurl = (content: string): MessageEmbed[] =>
  linksIn(content.slice(0, LONGEST).replace(IMAGE, ''))
    .slice(0, 3)
    .map((url) => {
      const site = URL.canParse(url) ? new URL(url).hostname : ''
      return site
        ? { url, site, title: site, desc: 'Link preview — open safely in a new tab.' }
        : { url, site: 'link', title: url, desc: '' }
    })

export const mentionsToEmbeds = (content: string): MessageEmbed[] =>
  [...content.slice(0, LONGEST).matchAll(GAME)]
    .map(([, name = '']) => name.trim())
    .filter(Boolean)
    .map((game) => ({
      game,
      title: `🎮 ${game}`,
      desc: 'Game profile — invite friends to play. (Brimlake Rich Presence stub)',
    }))
