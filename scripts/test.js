// npm test [-- folder]: types, lint, tests, then journeys through the running system in a real browser.
// With a folder, only what lies in it is judged, so that a half-written file elsewhere disturbs nobody.
import { spawn } from 'node:child_process'
import { mkdtempSync, readFileSync, rmSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { packages, programs, root } from './setup.js'

/**
 * Each argument is a piece of a path. They narrow which faults are shown, and vitest gets them as
 * its own filter.
 */
const only = process.argv.slice(2)
packages()
// A narrowed run does without the browser journeys' programs. ffprobe comes with the ffmpeg
// package, so both names point to the one package.
if (!only.length) programs({ chromium: 'chromium', ffmpeg: 'ffmpeg', ffprobe: 'ffmpeg' })

const inScope = (line) => !only.length || only.some((part) => line.includes(part))

/**
 * Resolves when the tool ends, whatever its exit code, with both output streams in one text. A
 * tool that finds faults exits non-zero, so rejecting here would lose its report.
 */
function run(command, args) {
  return new Promise((done) => {
    const child = spawn(`${root}node_modules/.bin/${command}`, args, { cwd: root })
    let text = ''
    child.stdout.on('data', (part) => (text += part))
    child.stderr.on('data', (part) => (text += part))
    child.on('close', (code) => done({ code, text }))
  })
}

async function types() {
  const projects = ['common', 'server', 'client', 'desktop', 'tests']
  const answers = await Promise.all(projects.map((project) => run('tsc', ['-p', project, '--pretty', 'false'])))
  // A message's further lines are indented and belong to the one that names the file.
  const faults = answers.flatMap(({ text }) => text.split(/\n(?=\S)/)).filter((fault) => fault.trim() && inScope(fault))
  // A source file that several projects include is reported once by each of them; the set keeps
  // one copy.
  return [...new Set(faults)].join('\n')
}

async function lint() {
  const folders = ['common', 'server', 'client', 'desktop', 'tests', 'scripts', 'bench']
  const { code, text } = await run('biome', ['check', '--colors=off', '--max-diagnostics=200', ...folders])
  if (!code) return ''
  if (!only.length) return text
  // A new report starts where a line opens with a path and a rule group, such as "server/a.ts:3:1
  // lint/...". Only that first line is matched against the scope, so code quoted further down
  // cannot bring a report in.
  return text
    .split(/\n(?=\S+ (?:lint|format|assist|parse|suppressions)\S* )/)
    .filter((fault) => fault.includes('━') && inScope(fault.split('\n')[0]))
    .join('\n')
}

const [typeFaults, lintFaults] = await Promise.all([types(), lint()])
if (typeFaults) console.log(`Types:\n${typeFaults}\n`)
if (lintFaults) console.log(`Lint:\n${lintFaults}\n`)

/**
 * The default reporter prints for the reader while the JSON one leaves the counts in a fresh
 * temporary folder, removed once they are read.
 */
const report = mkdtempSync(`${tmpdir()}/brimlake-tests-`)
const vitest = spawn(
  `${root}node_modules/.bin/vitest`,
  ['run', '--passWithNoTests', '--reporter=default', '--reporter=json', `--outputFile=${report}/report.json`, ...only],
  { cwd: root, stdio: 'inherit' },
)
const code = await new Promise((done) => vitest.on('close', done))
const { numPassedTests: passed, numFailedTests: failed } = JSON.parse(readFileSync(`${report}/report.json`, 'utf8'))
rmSync(report, { recursive: true })

console.log(`\n${passed} passed, ${failed} failed`)
// Tests run even after type or lint faults, so one run shows the lot; any of the three fails it.
if (code || typeFaults || lintFaults) {
  console.log(
    [typeFaults && 'Types do not check.', lintFaults && 'Lint found faults.', code && 'Tests failed.']
      .filter(Boolean)
      .join(' '),
  )
  process.exit(1)
}
