/** On Windows, an older world of ours that holds the port makes way for the one that was installed. */
import { readFileSync } from 'node:fs'
import { join } from 'node:path'
import { cmpBuild } from '../common/client-files.ts'
import { type Shell, updLog } from './shell.ts'
import { askVersion } from './world-probes.ts'

const PATIENCE = 15_000
/** The application runs worlds itself, and a world started by hand runs in Node. */
const OURS = ['brimlake.exe', 'node.exe']

/** The build's own record lies beside the server. */
function shippedBuild({ settings }: Shell) {
  const { tag }: { tag?: unknown } = Object(JSON.parse(readFileSync(join(settings.appRoot, 'build.json'), 'utf8')))
  return typeof tag === 'string' ? tag : ''
}

/** Who listens on the port, as the system lists it. */
export const listenerIn = (list: string, port: number) =>
  Number(new RegExp(`^\\s*TCP\\s+\\S+:${port}\\s+\\S+\\s+LISTENING\\s+(\\d+)`, 'im').exec(list)?.[1] ?? 0)

async function evict(shell: Shell) {
  const { runtime, settings } = shell
  const shipped = shippedBuild(shell)
  const { app, build } = await askVersion(shell)
  if (!shipped || app !== 'Brimlake' || !build || cmpBuild(build, shipped) >= 0) return
  const pid = listenerIn(await runtime.run('netstat.exe', ['-ano'], PATIENCE), settings.port)
  if (!pid || pid === process.pid) return
  const named = await runtime.run('tasklist.exe', ['/FI', `PID eq ${pid}`, '/FO', 'CSV', '/NH'], PATIENCE)
  const image = /"([^"]*)"/.exec(named)?.[1]?.toLowerCase() ?? ''
  if (!OURS.includes(image)) return
  await runtime.run('taskkill.exe', ['/PID', String(pid), '/F'], PATIENCE).catch(() => {})
  updLog(shell, `evicted stale server build ${build}, shipped is ${shipped}`)
}

export async function evictStaleSquatter(shell: Shell) {
  if (shell.runtime.platform === 'win32') await evict(shell).catch(() => {})
}
