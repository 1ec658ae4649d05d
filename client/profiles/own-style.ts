/** A member's own style for their profile, held to it: it reaches nothing else on the page, and loads nothing. */

/** Nothing outside this matches a rule, whatever its selector says. What keeps it in its place lies around it. */
const REACH = '#prof-page > div'

/** Other kinds of rules speak for the whole page: its fonts, its motions, its layers. */
const ALLOWED = [CSSStyleRule, CSSMediaRule, CSSSupportsRule, CSSContainerRule]

const INLINE_PICTURE = /url\("data:image\/(?:[^"\\]|\\.)*"\)/gi
/** The browser writes a value without escapes, except where it left a variable's text as it was. */
const LOADS = /\\|\b(url|src|image|image-set)\(/i

function dropLoads(style: CSSStyleDeclaration) {
  for (const name of [...style])
    if (LOADS.test(style.getPropertyValue(name).replace(INLINE_PICTURE, ''))) style.removeProperty(name)
}

function dropForeign(holder: CSSStyleSheet | CSSGroupingRule | CSSStyleRule) {
  for (let i = (holder.cssRules?.length ?? 0) - 1; i >= 0; i--) {
    const rule = holder.cssRules[i]
    if (!rule || !ALLOWED.some((kind) => rule instanceof kind)) {
      holder.deleteRule(i)
      continue
    }
    if (rule instanceof CSSStyleRule) dropLoads(rule.style)
    if (rule instanceof CSSStyleRule || rule instanceof CSSGroupingRule) dropForeign(rule)
  }
}

function hold(css: string) {
  const own = new CSSStyleSheet()
  own.replaceSync(css)
  dropForeign(own)
  const text = `@scope (${REACH}) {\n${[...own.cssRules].map(({ cssText }) => cssText).join('\n')}\n}`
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
