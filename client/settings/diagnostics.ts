/** What helps whoever looks into a fault: this page's build, its world, how far away that is, and what failed lately. */
import { api } from '../page/api.ts'
import { _bmErrBuf } from '../page/error-buffer.ts'
import { copyText } from '../page/notices.ts'
import { BM_BUILD, S } from '../page/state.ts'

interface DiagnosticsBundle {
  build: string
  /** Empty for the page's own server. */
  world: string
  /** Null when the world doesn't answer. */
  latencyMs: number | null
  account: string
  errors: typeof _bmErrBuf
}

export async function copyDiagnostics() {
  const asked = performance.now()
  const health = await api<{ version: string }>('GET', '/api/health').catch(() => undefined)
  const { user, apiBase: world } = S
  const bundle: DiagnosticsBundle = {
    build: `${BM_BUILD || '?'} / v${health?.version ?? '?'}`,
    world,
    latencyMs: health ? Math.round(performance.now() - asked) : null,
    account: user ? `${user.username}#${user.discriminator}` : '(logged out)',
    errors: _bmErrBuf,
  }
  await copyText(JSON.stringify(bundle, null, 1), 'Diagnostics copied — paste it with your bug report')
}
