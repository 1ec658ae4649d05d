/** Opening a context menu: at the pointer, with those of its entries that apply. */
import { type CtxMenuItem, ctxMenu } from '../page/menu.ts'
import { attempt } from '../page/notices.ts'

/** For a right-click. The menus' own code comes when the first of them opens. */
export const atPointer = (open: (x: number, y: number) => unknown) => (event: MouseEvent) => {
  event.preventDefault()
  const { clientX, clientY } = event
  attempt(async () => open(clientX, clientY))
}

export const offer = (x: number, y: number, items: readonly (CtxMenuItem | false)[]) =>
  ctxMenu(
    x,
    y,
    items.filter((item) => item !== false),
  )
