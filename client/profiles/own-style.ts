/** A member's own style for their profile, held to it: it reaches nothing else on the page, and loads nothing. */
import { harmless } from '../page/shared-styles.ts'

/** Nothing outside this matches a rule, whatever its selector says. What keeps it in its place lies around it. */
const REACH = '#prof-page > div'

function hold(css: string) {
  const text = `@scope (${REACH}) {\n${harmless(css)}\n}`
  // Browsers that can't hold it to the profile do without it.
  const held = new CSSStyleSheet()
  held.replaceSync(text)
  return held.cssRules.length === 1 && held.cssRules[0]?.cssText.startsWith('@scope') ? text : ''
}

let last = { css: '', held: '' }

export function ownStyle(css = '') {
  if (css !== last.css) last = { css, held: css && hold(css) }
  return last.held
}
