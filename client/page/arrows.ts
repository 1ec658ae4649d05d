/** Arrow keys walk through what stands in one list for whoever hears the page: tabs, and the entries of a menu. */
const LISTS: readonly (readonly [list: string, parts: string])[] = [
  ['[role=tablist]', '[role=tab]'],
  ['[role=menu]', '[role^=menuitem]'],
]

/** Where a key leads from one of so many, round both ends. */
function leadsTo(key: string, at: number, last: number, backwards: boolean) {
  const sideways = backwards ? -1 : 1
  const steps: Readonly<Record<string, number>> = {
    ...{ ArrowDown: 1, ArrowUp: -1, ArrowRight: sideways, ArrowLeft: -sideways },
    ...{ Home: -at, End: last - at },
  }
  const step = steps[key]
  return step === undefined ? undefined : (at + step + last + 1) % (last + 1)
}

addEventListener('keydown', (event) => {
  const { target, key, ctrlKey, altKey, metaKey, shiftKey } = event
  if (event.defaultPrevented || ctrlKey || altKey || metaKey || shiftKey || !(target instanceof HTMLElement)) return
  for (const [lists, parts] of LISTS) {
    const list = target.matches(parts) && target.closest(lists)
    if (!list) continue
    const all = [...list.querySelectorAll<HTMLElement>(parts)].filter((part) => part.checkVisibility())
    const next = leadsTo(key, all.indexOf(target), all.length - 1, target.matches(':dir(rtl)'))
    if (next === undefined) return
    event.preventDefault()
    all[next]?.focus()
  }
})
