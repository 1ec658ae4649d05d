/** Presses on marks in shown text, such as a mentioned name: one listener for the whole page. */
type Run = (element: HTMLElement, event: MouseEvent) => void

const marks: { selector: string; run: Run }[] = []

export const onPress = (selector: string, run: Run) => void marks.push({ selector, run })

/** For a field beside a button: the Enter key does what the button does. A word that is still composed takes it for itself. */
export const onEnter = (run: () => unknown) => (event: KeyboardEvent) => {
  if (event.key !== 'Enter' || event.isComposing) return
  event.preventDefault()
  run()
}

document.addEventListener('click', (event) => {
  if (!(event.target instanceof Element)) return
  for (const { selector, run } of marks) {
    const element = event.target.closest<HTMLElement>(selector)
    if (element) run(element, event)
  }
})
