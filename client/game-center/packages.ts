/** The emulator packages that lie under /vendor/: the one an operator installs, and the small one of every world. */
import { repaint } from '../page/views.ts'

const VENDOR = '/vendor/'
/** The folder for consoles. What honours the contract fits in. */
const CONSOLES = 'emulator'
const TINY = 'pocket'

interface Installed {
  isThere: boolean
  version?: string
}

let consoles: Installed | undefined

/** Only a plain no counts as one: a package may have no version to tell. */
const look = fetch(`${VENDOR}${CONSOLES}/version.json`)
  .then(async (answer): Promise<Installed> => {
    if (!answer.ok) return { isThere: answer.status !== 404 }
    const about: unknown = await answer.json()
    const named = typeof about === 'object' && about ? { ...about } : {}
    const version: unknown = Reflect.get(named, 'version') ?? Reflect.get(named, CONSOLES)
    return { isThere: true, ...(version ? { version: String(version) } : {}) }
  })
  .catch((): Installed => ({ isThere: true }))
  .then((answer) => {
    consoles = answer
    repaint()
    return answer
  })

/** The folder of the package that plays this core, or undefined when it isn't installed. */
export async function folderOf(core: string) {
  if (core === 'chip8') return `${VENDOR}${TINY}/`
  return (await look).isThere ? `${VENDOR}${CONSOLES}/` : undefined
}

/** Whether a script came with a package. */
export const isPackaged = (script: HTMLScriptElement) =>
  new URL(script.src || location.href).pathname.startsWith(VENDOR)

export const consolesMissing = () => consoles?.isThere === false

export const packageVersion = () => {
  if (consolesMissing()) return 'No emulator package installed'
  return consoles?.version ? `v${consoles.version}` : 'Emulator package'
}
