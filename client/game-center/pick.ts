/** Asking for a file: one hidden field for each purpose, made once. */

const fields = new Map<string, HTMLInputElement>()

function fieldOf(id: string) {
  const known = fields.get(id) ?? Object.assign(document.createElement('input'), { id, type: 'file', hidden: true })
  if (!known.isConnected) document.body.append(known)
  fields.set(id, known)
  return known
}

/** The file that someone picked, or undefined when they thought better of it. */
export const pickFile = (id: string, accept: string) =>
  new Promise<File | undefined>((done) => {
    const field = fieldOf(id)
    field.accept = accept
    field.oncancel = () => done(undefined)
    field.onchange = () => {
      const [file] = field.files ?? []
      // The same file can be picked again.
      field.value = ''
      done(file)
    }
    field.click()
  })
