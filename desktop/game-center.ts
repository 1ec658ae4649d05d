/** The Game Center's window, and the games' files that wait for it. */
import type { RomHandoff } from '../common/bridge.ts'
import { quietly, type Shell } from './shell.ts'
import { load, openWindow } from './windows.ts'

/** 90 MiB of text, which is 64 MB of game. */
const LONGEST = 94_371_840
const MOST = 4

/** A running game is interrupted only for another world. */
export function openRetro(shell: Shell, api: string) {
  const { settings, windows } = shell
  const world = api.replace(/\/$/, '')
  const mark = world && `#api=${encodeURIComponent(world)}`
  const address = `${settings.appUrl}/retro.html${mark}`
  const known = windows.retro
  if (known?.isOpen) {
    if (world && !known.address.endsWith(mark)) load(known, address)
    quietly(() => {
      known.show()
      known.focus()
    })
    return
  }
  const retro = openWindow(shell, {
    ...{ title: 'Brimlake Retro Room', width: 1100, height: 850, minWidth: 800, minHeight: 560, bridged: true },
  })
  windows.retro = retro
  retro.on('closed', () => {
    delete windows.retro
  })
  load(retro, address)
}

function keepRom(shell: Shell, given: unknown) {
  const { name, dataUrl }: Partial<Record<keyof RomHandoff, unknown>> = Object(given)
  if (typeof dataUrl !== 'string' || dataUrl.length > LONGEST) throw new Error('ROM too big for handoff (64MB max)')
  const rom = { name: String(name || 'rom').slice(0, 100), dataUrl }
  shell.pendingRetroRoms = [...shell.pendingRetroRoms, rom].slice(-MOST)
}

const worldIn = (about: unknown) => {
  const { api }: { api?: unknown } = Object(about)
  return String((typeof about === 'string' ? about : api) ?? '')
}

export function workRetro(shell: Shell, action: unknown, about?: unknown) {
  switch (action) {
    case 'open':
      openRetro(shell, worldIn(about))
      return true
    case 'close':
      quietly(() => shell.windows.retro?.close())
      return true
    case 'isOpen':
      return !!shell.windows.retro?.isOpen
    case 'sendRom':
      keepRom(shell, about)
      return true
    case 'takeRom':
      return shell.pendingRetroRoms.shift() ?? null
    default:
      throw new Error('unknown retro action')
  }
}
