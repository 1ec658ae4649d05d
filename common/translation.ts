/** What is left of a text before it is translated, and what is no translation. */

const LINKS = /!\[[^\]]{0,500}\]\([^)]{0,2000}\)|https?:\/\/[^\s)>\]]+/gi

/** The text without its links and pictures: a service could do nothing with them. */
export const withoutLinks = (text: string) => text.replace(LINKS, '').trim()
export const linksOf = (text: string) => (text.match(LINKS) ?? []).join(' ')

const REFUSAL =
  /can['’]t (directly )?access|can['’]t (browse|fetch|open|retrieve)|paste the (specific |actual )?text|as an ai\b|i don['’]t have (access|browsing)/i

/** The service apologises instead of translating. */
export const isRefusal = (answer: string) => REFUSAL.test(answer)
