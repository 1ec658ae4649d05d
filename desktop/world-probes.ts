/** Short questions to this computer's world. None of them fails. */
import type { Shell } from './shell.ts'

const PATIENCE = 2_500

const ask = ({ settings }: Shell, path: string) =>
  fetch(settings.appUrl + path, { signal: AbortSignal.timeout(PATIENCE), redirect: 'manual' })

/** Whether a world answers there. */
export async function health(shell: Shell) {
  try {
    const answer = await ask(shell, '/api/health')
    await answer.body?.cancel()
    return answer.status === 200
  } catch {
    return false
  }
}

const text = (value: unknown) => (typeof value === 'string' && value ? value : undefined)

/** What it says of itself, as far as it says anything. */
export async function askVersion(shell: Shell) {
  try {
    const told: unknown = await (await ask(shell, '/api/version')).json()
    const { app, version, build }: Record<string, unknown> = Object(told)
    return { app: text(app), version: text(version), build: text(build) }
  } catch {
    return {}
  }
}
