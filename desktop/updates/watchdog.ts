/** On Windows, a small process outlives the application and starts it again when an update left it closed. */
import { quietly, type Shell } from '../shell.ts'

const literal = (text: string) => `'${text.replaceAll("'", "''")}'`

/** Waits for a running installer; ends when the application is alive, or once it has started it. */
export const revivalScript = (program: string, wait: number) => `
Start-Sleep -Seconds ${wait}
for ($pass = 0; $pass -lt 4; $pass++) {
  if (Get-Process -Name 'Brimlake-Setup-new' -ErrorAction SilentlyContinue) { Start-Sleep -Seconds 60; continue }
  if (Get-Process -Name 'Brimlake' -ErrorAction SilentlyContinue) { exit }
  Start-Process -FilePath ${literal(program)}
  exit
}`

/** Answers whether there is one on this system. */
export function armWatchdog({ runtime }: Shell, wait: number) {
  if (runtime.platform !== 'win32') return false
  const script = Buffer.from(revivalScript(runtime.program, wait), 'utf16le').toString('base64')
  const words = ['-NoProfile', '-NonInteractive', '-WindowStyle', 'Hidden', '-EncodedCommand', script]
  quietly(() => void runtime.start('powershell.exe', words).catch(() => {}))
  return true
}
