/** Style sheets that someone else wrote: they load nothing, and run nothing. */

/** Other kinds of rules bring fonts, layers and sheets from elsewhere. */
const ALLOWED = [CSSStyleRule, CSSMediaRule, CSSSupportsRule, CSSContainerRule]

const INLINE_PICTURE = /url\("data:image\/(?:[^"\\]|\\.)*"\)/gi
/** The browser writes a value without escapes, except where it left a variable's text as it was. */
const LOADS = /\\|\b(url|src|image|image-set)\(/i

function dropLoads(style: CSSStyleDeclaration) {
  for (const name of [...style])
    if (LOADS.test(style.getPropertyValue(name).replace(INLINE_PICTURE, ''))) style.removeProperty(name)
}

function dropForeign(holder: CSSStyleSheet | CSSGroupingRule | CSSStyleRule, motions: boolean) {
  for (let i = (holder.cssRules?.length ?? 0) - 1; i >= 0; i--) {
    const rule = holder.cssRules[i]
    if (motions && rule instanceof CSSKeyframesRule) {
      for (const step of rule.cssRules) if (step instanceof CSSKeyframeRule) dropLoads(step.style)
      continue
    }
    if (!rule || !ALLOWED.some((kind) => rule instanceof kind)) {
      holder.deleteRule(i)
      continue
    }
    if (rule instanceof CSSStyleRule) dropLoads(rule.style)
    if (rule instanceof CSSStyleRule || rule instanceof CSSGroupingRule) dropForeign(rule, motions)
  }
}

/** What may stay of a sheet. Its motions speak for the whole page, so they stay only where that is wanted. */
export function harmless(css: string, { motions = false } = {}) {
  const sheet = new CSSStyleSheet()
  sheet.replaceSync(css)
  dropForeign(sheet, motions)
  return [...sheet.cssRules].map(({ cssText }) => cssText).join('\n')
}
