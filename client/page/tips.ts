/** Tooltips: a word on what a drawing does (`data-tip`) and the keys for it (`data-keys`), for pointer and keyboard. */
import { keepInside } from './views.ts'

const GAP = 9

const tip = Object.assign(document.createElement('div'), { id: 'tip', hidden: true, ariaHidden: 'true' })
let timer = 0

/** Above what it speaks of, or below when there is no room; beside it in an upright strip marked `data-tips="beside"`. */
function stand(by: Element) {
  const box = by.getBoundingClientRect()
  const { offsetWidth: width, offsetHeight: height } = tip
  const beside = !!by.closest('[data-tips="beside"]')
  const fromLeft = beside && box.right + GAP + width < innerWidth
  const above = box.top > height + GAP
  const left = fromLeft ? box.right + GAP : box.left - GAP - width
  tip.style.left = `${beside ? left : keepInside(box.left + (box.width - width) / 2, width, innerWidth)}px`
  tip.style.top = `${beside ? box.top + (box.height - height) / 2 : above ? box.top - GAP - height : box.bottom + GAP}px`
}

function show(by: HTMLElement) {
  const { tip: words = '', keys } = by.dataset
  if (!by.isConnected || !words) return
  tip.replaceChildren(words)
  if (keys) tip.append(Object.assign(document.createElement('kbd'), { textContent: keys }))
  document.body.append(tip)
  tip.hidden = false
  stand(by)
}

function hide() {
  clearTimeout(timer)
  tip.hidden = true
}

function follow({ target }: Event, after: number) {
  hide()
  const by = target instanceof Element && target.closest<HTMLElement>('[data-tip]')
  if (by) timer = window.setTimeout(show, after, by)
}

addEventListener('pointerover', (event) => event.pointerType !== 'touch' && follow(event, 400))
addEventListener('focusin', (event) => {
  if (event.target instanceof Element && event.target.matches(':focus-visible')) follow(event, 0)
})
for (const event of ['pointerdown', 'keydown', 'focusout', 'scroll', 'blur']) addEventListener(event, hide, true)
