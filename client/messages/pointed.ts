/** The row under the pointer or with the focus: only it draws its controls. */
import { S } from '../page/state.ts'

let pointed = ''

/** The layout lab can have every row draw them. */
export const isPointed = (id: string) => pointed === id || S.settings.layout?.actionsPin === 'on'

/**
 * Follows the pointer and the focus over the list, and has it painted when they reach another row.
 * Rows that pass under a resting pointer stay plain: no control slips under a finger that is about to press another.
 */
export function followPointer(list: HTMLElement, paint: () => void) {
  let isDue = false
  // In the next frame: the focus also leaves what a paint under way removes.
  const paintSoon = () => {
    if (isDue) return
    isDue = true
    requestAnimationFrame(() => {
      isDue = false
      paint()
    })
  }
  const point = (target: EventTarget | null) => {
    // Nothing covers a board that someone plays on.
    const isFree = target instanceof Element && !target.closest('.board')
    const row = isFree ? target.closest<HTMLElement>('.message') : undefined
    const id = row?.dataset.mid ?? ''
    if (id === pointed) return
    pointed = id
    paintSoon()
  }
  list.addEventListener('pointermove', ({ target }) => point(target), { passive: true })
  list.addEventListener('pointerdown', ({ target }) => point(target))
  list.addEventListener('focusin', ({ target }) => point(target))
  // A finger that is gone points nowhere, once what it touched is left.
  list.addEventListener('focusout', ({ relatedTarget }) => {
    const stays = relatedTarget instanceof Node && list.contains(relatedTarget)
    if (!stays && matchMedia('(hover: none)').matches) point(null)
  })
  list.addEventListener('pointerleave', () => point(list.querySelector('.message:focus-within')))
}
