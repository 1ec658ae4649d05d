/** What keeps some people from using a part of the page, found by measuring what is on screen. */
import type { Page } from 'playwright-core'

/** Runs in the page. */
function measure(surface: string) {
  const pressed = 'button, a[href], input, select, textarea, summary, [role=separator]'
  const faults: string[] = []
  // Painting one pixel and reading it back turns a colour in any CSS notation into plain red,
  // green, blue and alpha numbers.
  const pixel = new OffscreenCanvas(1, 1).getContext('2d', { willReadFrequently: true })
  type Color = readonly [red: number, green: number, blue: number, alpha: number]

  function colorOf(words: string): Color {
    if (!pixel) return [0, 0, 0, 0]
    // Without clearing, a translucent colour would mix with the one painted before it.
    pixel.clearRect(0, 0, 1, 1)
    pixel.fillStyle = words
    pixel.fillRect(0, 0, 1, 1)
    const [red = 0, green = 0, blue = 0, alpha = 0] = pixel.getImageData(0, 0, 1, 1).data
    return [red, green, blue, alpha / 255]
  }
  // Lays a translucent colour over an opaque one. Black at alpha 0.5 over white gives 255 * 0.5 =
  // 127.5 in each part.
  const over = (top: Color, below: Color): Color => {
    const mix = (at: 0 | 1 | 2) => top[at] * top[3] + below[at] * (1 - top[3])
    return [mix(0), mix(1), mix(2), 1]
  }
  // The relative luminance that WCAG defines, from 0 for black to 1 for white. The divisor 3294.6
  // is 255 * 12.92, so the low branch takes the byte directly.
  const light = ([red, green, blue]: Color) => {
    const linear = (part: number) => (part / 255 <= 0.04045 ? part / 3294.6 : ((part / 255 + 0.055) / 1.055) ** 2.4)
    return 0.2126 * linear(red) + 0.7152 * linear(green) + 0.0722 * linear(blue)
  }
  // Sorting makes the order of the two colours irrelevant. The result runs from 1 for equal
  // colours to 1.05 / 0.05 = 21 for black and white.
  const contrast = (one: Color, other: Color) => {
    const [dark = 0, bright = 0] = [light(one), light(other)].sort((a, b) => a - b)
    return (bright + 0.05) / (dark + 0.05)
  }
  function* upwards(from: Element | null) {
    for (let at = from; at; at = at.parentElement) yield getComputedStyle(at)
  }
  /** Nothing where a picture lies behind the words. */
  function groundOf(element: Element): Color | undefined {
    // Collects backgrounds from the element outwards until one is opaque. Each is put in front, so
    // the list starts with the one furthest back and the reduce paints the nearer ones over it in
    // turn.
    const layers: Color[] = []
    for (const { backgroundImage, backgroundColor } of upwards(element)) {
      if (backgroundImage.includes('url(')) return undefined
      const color = colorOf(backgroundColor)
      layers.unshift(color)
      if (color[3] === 1) break
    }
    return layers.reduce((below, layer) => over(layer, below))
  }

  // Passes over what is invisible, disabled, or kept from either sight or assistive technology.
  const isSeen = (element: Element) =>
    element.checkVisibility({ opacityProperty: true, visibilityProperty: true }) &&
    !element.closest(
      'svg, option, .spoken, :disabled, label:has(:disabled), [aria-disabled=true], [aria-hidden=true], [inert]',
    )

  function tell(fault: string, element: Element) {
    const near = element.closest('[id]')?.id
    faults.push(`${fault}: ${element.localName} "${element.textContent?.trim().slice(0, 30)}" in #${near}`)
  }

  function readWords(element: Element) {
    const { color, fontSize, fontWeight } = getComputedStyle(element)
    const [words, ground] = [colorOf(color), groundOf(element)]
    // Looks only at text directly inside the element, and only if it has a letter or digit. Words
    // in a child are measured with the child's own style.
    const says = [...element.childNodes].some(
      (node) => node.nodeType === 3 && /[\p{L}\p{N}]/u.test(node.nodeValue ?? ''),
    )
    if (!says || !ground || !words[3]) return
    // Large text, from 24 pixels or from 18.6 when bold, may do with a contrast of 3.
    const isLarge = Number.parseFloat(fontSize) >= (Number(fontWeight) >= 700 ? 18.6 : 24)
    // Translucent words are blended with their ground first, as they appear fainter than their
    // colour says.
    const found = contrast(over(words, ground), ground)
    // The letter on a person's own colour comes as near as that colour allows.
    const least = isLarge ? 3 : element.matches('.avatar') ? 4.3 : 4.5
    if (found < least) tell(`contrast ${found.toFixed(1)}`, element)
  }

  function touchIt(element: Element) {
    // A link that runs within a line of text is spared the size rule.
    const inText = element.matches('a, .link') && getComputedStyle(element).display.startsWith('inline')
    if (!element.matches('input:is([type=hidden], [type=file])') && !inText) {
      // A control inside a label is as large as the label, since pressing the label works as well.
      const { width, height } = (element.closest('label') ?? element).getBoundingClientRect()
      const more = ['::before', '::after'].map((part) => getComputedStyle(element, part))
      // An absolutely positioned pseudo-element can widen the area to press: a button 24 high with
      // an ::after of 44 counts as 44. A size that isn't a number, such as auto, counts as 0.
      const reach = (own: number, side: 'width' | 'height') =>
        Math.max(
          own,
          ...more.filter(({ position }) => position === 'absolute').map((part) => Number.parseFloat(part[side]) || 0),
        )
      const size = [reach(width, 'width'), reach(height, 'height')].map(Math.round)
      // The smaller side decides, after rounding, so 43.6 passes as 44. Elements without a width
      // are left out.
      if (width && Math.min(...size) < 44) tell(`target ${size.join(' x ')}`, element)
    }
  }

  function lookAside(element: Element) {
    const { overflowX } = getComputedStyle(element)
    // A strip of buttons is meant to be pushed along.
    const isStrip = [...element.children].every((part) => part.matches('button, h3, span'))
    // One pixel of excess is allowed, because the two widths are rounded to whole numbers.
    if (
      /auto|scroll/.test(overflowX) &&
      !isStrip &&
      !element.matches('pre') &&
      element.scrollWidth > element.clientWidth + 1
    )
      tell(`sideways by ${element.scrollWidth - element.clientWidth}`, element)
  }

  // Folded parts are opened first, as their content would otherwise count as not visible and go
  // unmeasured.
  for (const folded of document.querySelectorAll('dialog[open] details')) folded.toggleAttribute('open', true)
  for (const root of document.querySelectorAll(surface))
    for (const element of [root, ...root.querySelectorAll('*')]) {
      if (!isSeen(element)) continue
      readWords(element)
      lookAside(element)
      if (element.matches(pressed)) touchIt(element)
    }
  // Counts what runs longer than 100 milliseconds in all, endless animations included. Those
  // driven by scrolling have another timeline and don't count.
  for (const animation of document.getAnimations()) {
    const { activeDuration = 0 } = animation.effect?.getComputedTiming() ?? {}
    if (animation.timeline instanceof DocumentTimeline && Number(activeDuration) > 100) faults.push('something moves')
  }
  return faults
}

/**
 * In an aria snapshot a named control reads like: - button "Save". A role that isn't followed by a
 * space and a quote therefore has no name.
 */
const NAMELESS =
  /- (button|link|textbox|searchbox|combobox|checkbox|radio|switch|slider|spinbutton|tab|menuitem)\b(?! ")/g

/** Controls without a name, small targets, faint words, what has to be pushed sideways, what moves for those who want it still. */
export async function faultsIn(page: Page, surface: string) {
  // Names are checked in the last surface only, while the measuring goes through every one that
  // matches.
  const heard = await page.locator(surface).last().ariaSnapshot()
  const nameless = [...heard.matchAll(NAMELESS)].map(([, role]) => `${role} without a name`)
  return [...nameless, ...(await page.evaluate(measure, surface))]
}
