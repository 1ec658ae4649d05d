/** The tokens that someone has in other worlds, so that they come back to each without logging in anew. */
import { S } from '../page/state.ts'
import { bare, ownOrigin } from '../page/worlds.ts'

declare module '../page/state.ts' {
  interface SavedAccount {
    /** By the world's address. */
    worlds?: Readonly<Record<string, string>>
  }
}

/** Of those who asked not to be remembered: they go with the page. */
const unsaved: Record<string, Readonly<Record<string, string>>> = {}

export const tokensOf = (userId: string): Readonly<Record<string, string>> => ({
  ...S.accounts[userId]?.worlds,
  ...unsaved[userId],
})

/** With the token of the world where they are now. */
export function keptWorlds(userId: string) {
  const worlds = { ...tokensOf(userId), [bare(S.apiBase || ownOrigin())]: S.token }
  if (!S.rememberMe) unsaved[userId] = worlds
  return worlds
}
