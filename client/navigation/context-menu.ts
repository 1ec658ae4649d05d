/** Opening a context menu: at the pointer, with those of its entries that apply. */
import { type CtxMenuItem, ctxMenu } from '../page/menu.ts'

/** For a right-click. */
export const atPointer = (open: (x: number, y: number) => void) => (event: MouseEvent) => {
  event.preventDefault()
  open(event.clientX, event.clientY)
}

export const offer = (x: number, y: number, items: readonly (CtxMenuItem | false)[]) =>
  ctxMenu(
    x,
    y,
    items.filter((item) => item !== false),
  )
