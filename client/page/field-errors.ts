/** What the browser misses in a field stands under it, and goes once someone types. */
type Field = HTMLInputElement | HTMLTextAreaElement | HTMLSelectElement

const isField = (target: EventTarget | null): target is Field => target instanceof HTMLElement && 'validity' in target

function say(field: Field, words: string) {
  field.ariaDescription = words || null
  field.ariaInvalid = words ? 'true' : null
  const place = field.closest<HTMLElement>('.field')
  if (words && place) place.dataset.error = words
  else delete place?.dataset.error
}

addEventListener(
  'invalid',
  (event) => {
    const { target: field } = event
    if (!isField(field) || !field.closest('.field')) return
    // The browser's own bubble would cover what comes next.
    event.preventDefault()
    say(field, field.validationMessage)
    if (field.form?.querySelector('.field :invalid') === field) field.focus()
  },
  true,
)
addEventListener('input', ({ target }) => {
  if (isField(target) && target.closest('[data-error]')) say(target, '')
})
