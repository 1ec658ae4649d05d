/** One line about what runs here, for reports of faults. */
import { arch, release, type } from 'node:os'
import { type Shell, updLog } from './shell.ts'
import { updateVersionOf } from './updates/sources.ts'

/** The page's build at the first world that tells one. */
async function webBuild({ settings }: Shell) {
  for (const world of settings.updateWorlds) {
    const { clientBuild } = await updateVersionOf(world).catch(() => ({ clientBuild: '' }))
    if (clientBuild) return clientBuild
  }
  return '?'
}

export async function copyBuildInfo(shell: Shell) {
  const { runtime } = shell
  try {
    const parts = runtime.components.map(({ name, version }) => `, ${name} ${version || '?'}`).join('')
    const system = `${runtime.platform === 'win32' ? 'Windows 11' : type()} ${release()} (${arch()})`
    const web = await webBuild(shell)
    runtime.copyText(`Stable Desktop ${runtime.version}, Web ${web}, ${system}${parts}, Locale ${runtime.locale}`)
    updLog(shell, 'copy-build-info')
  } catch {}
}
