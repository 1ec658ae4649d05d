/** What an address from data may do. It needs nothing of the page, so that the small ones can ask as well. */
const SAFE = /^(https?|blob):$/
const SAFE_DATA = /^data:(image|audio|video)\//i

/** The address as it may be opened or shown, completed for the current world; "#" when it would do anything else. */
export function safeAddress(url: string | null | undefined, world: string) {
  if (!url) return ''
  const whole = URL.canParse(url) ? new URL(url) : undefined
  if (whole) return SAFE.test(whole.protocol) || SAFE_DATA.test(whole.href) ? url : '#'
  if (url.startsWith('//')) return url
  return world + url
}
