/** The phone's layout on any window, or on none, for those who want its drawers always or never. */
import { S } from '../page/state.ts'

const PHONE = /\(max-width: ?760px\)|\(width <= ?760px\)/

/** What the styles said before. */
const given = new Map<CSSMediaRule, string>()

const mode = () => S.settings.layout?.autohide

function answer(rules: CSSRuleList) {
  for (const rule of rules) {
    if (rule instanceof CSSMediaRule && (given.has(rule) || PHONE.test(rule.media.mediaText))) {
      const own = given.get(rule) ?? rule.media.mediaText
      given.set(rule, own)
      const text = mode() === 'always' ? 'all' : mode() === 'never' ? 'not all' : own
      if (rule.media.mediaText !== text) rule.media.mediaText = text
    } else if (rule instanceof CSSGroupingRule || rule instanceof CSSStyleRule) answer(rule.cssRules)
  }
}

export function applyNarrow() {
  if (!given.size && (mode() ?? 'auto') === 'auto') return
  for (const sheet of document.styleSheets) {
    // A sheet from elsewhere keeps its rules to itself.
    try {
      answer(sheet.cssRules)
    } catch {}
  }
}

export const isNarrow = () => mode() === 'always' || (mode() !== 'never' && innerWidth <= 760)

/** Screens that load later bring styles of their own. */
export function followStyles() {
  document.head.addEventListener('load', ({ target }) => target instanceof HTMLLinkElement && applyNarrow(), true)
}
