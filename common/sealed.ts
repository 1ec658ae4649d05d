/** How sealed messages begin, by which they are known where nobody can open them. */
export const E2EE_PREFIX = '🔐e2ee:'
export const isSealed = (content: string) => content.startsWith(E2EE_PREFIX)

/** What a message says, for a line about it elsewhere. */
export const previewOf = (content: string) => (isSealed(content) ? '🔐 Sealed message' : content)
