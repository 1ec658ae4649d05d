/** The program that lenders install, run as they run it. */
import { spawn } from 'node:child_process'
import { mkdirSync, mkdtempSync, readFileSync, rmSync, statSync, writeFileSync } from 'node:fs'
import { tmpdir } from 'node:os'
import { fileURLToPath } from 'node:url'
import { expect, onTestFinished, test } from 'vitest'
import { openTestWorld } from '../../test-world.ts'
import { boxById } from './boxes.ts'

const SCRIPT = fileURLToPath(new URL('../../../public/install-contrib.sh', import.meta.url))

/** A machine with a stand-in for cron, to which that world is known as `world.example`. */
function machine(address: string) {
  const folder = mkdtempSync(`${tmpdir()}/brimlake-agent-`)
  onTestFinished(() => rmSync(folder, { recursive: true, force: true }))
  mkdirSync(`${folder}/bin`)
  // Called as `crontab -u root -l` it prints what was stored for that user; otherwise it stores
  // its input. It comes first in `PATH`, so the real table of the machine running the tests stays
  // untouched.
  const cron = `#!/bin/sh\nfile="${folder}/cron-$2"\n[ "$3" = -l ] && exec cat "$file"\nexec cat >"$file"\n`
  writeFileSync(`${folder}/bin/crontab`, cron, { mode: 0o755 })
  // The script refuses loopback addresses, yet the test world listens on one. Curl reads this file
  // through `CURL_HOME` and connects to the test world whenever `world.example` is asked for.
  writeFileSync(`${folder}/.curlrc`, `connect-to = "world.example:80:${new URL(address).host}"\n`)
  const env = {
    PATH: `${folder}/bin:${process.env.PATH}`,
    HOME: folder,
    CURL_HOME: folder,
    AGENT_DIR: `${folder}/agent`,
  }
  const run = (file: string, own: Record<string, string> = {}) =>
    new Promise<{ code: number | null; said: string }>((done) => {
      const process = spawn('bash', [file], { env: { ...env, ...own } })
      let said = ''
      for (const stream of [process.stdout, process.stderr]) stream.on('data', (part) => (said += part))
      // `close` comes after both output streams have ended, unlike `exit`, so nothing said last is
      // missing.
      process.on('close', (code) => done({ code, said }))
    })
  return { folder, run, conf: `${folder}/agent/box.conf` }
}

test('pairs the machine, and tells how it does once its owner added the secret', async () => {
  const world = await openTestWorld()
  const founder = await world.member('founder')
  founder.record.createdAt = '2024-01-01T00:00:00.000Z'
  const { box, pairing } = (await founder.post('/api/fleet/apply', { kind: 'lan' })).body
  const { folder, run, conf } = machine(world.address)
  const { code, said } = await run(SCRIPT, { PAIR_CODE: pairing, HOME_WORLD: 'http://world.example/' })
  expect(said).toContain(`Paired as box ${box.id}.`)
  expect(code).toBe(0)
  // The slash at the end of the given `HOME_WORLD` is gone in the saved file.
  expect(readFileSync(conf, 'utf8')).toContain(`HOME_WORLD=http://world.example\nBOX_ID=${box.id}\n`)
  // The file will hold the heartbeat secret, so only its owner may read it. The mask cuts off the
  // bits that tell the kind of file.
  expect(statSync(conf).mode & 0o777).toBe(0o600)
  expect(readFileSync(`${folder}/cron-root`, 'utf8')).toBe(`*/5 * * * * ${folder}/agent/beat.sh\n`)
  const record = boxById(world, box.id)
  expect(record?.reported?.ramGB).toBeGreaterThan(0)

  const beat = () => run(`${folder}/agent/beat.sh`)
  // Until the secret is in the file, a beat ends quietly and without an error, and the world
  // records none.
  expect(await beat()).toEqual({ code: 0, said: '' })
  expect(record?.lastBeat).toBe(0)
  // The founder is staff, so pairing admits the box at once and the helper's message carries the
  // secret.
  const secret = /BOX_SECRET=\w+/.exec(world.store.messages.at(-1)?.content ?? '')?.[0]
  // Added to the end, as an owner would do it. The last line would create a file if the shell ran
  // the settings as code; that the file is absent below shows they are only read.
  writeFileSync(conf, `${secret}\nTURN_HOST=203.0.113.9\n$(touch ${folder}/ran)\n`, { flag: 'a' })
  await beat()
  // No port was given, so the usual 3478 ends up in the record.
  expect(record).toMatchObject({ stats: { disk: expect.any(Number) }, turn: { host: '203.0.113.9', port: 3_478 } })
  expect(record?.lastBeat).toBeGreaterThan(0)
  expect(() => statSync(`${folder}/ran`)).toThrow()
})

test('stops before it changes anything', async () => {
  const { address } = await openTestWorld()
  const { run, conf } = machine(address)
  // Status 1 stands for a setting that is absent, 2 for a home world that is refused, and 4 for a
  // code that the world itself turns down. Only the last case gets as far as asking it.
  const cases = [
    [{}, 1, 'PAIR_CODE is required'],
    [{ PAIR_CODE: 'BM-000000' }, 1, 'HOME_WORLD is required'],
    [
      { PAIR_CODE: 'BM-000000', HOME_WORLD: 'https://localhost/' },
      2,
      'REFUSED: HOME_WORLD=https://localhost is loopback.',
    ],
    [{ PAIR_CODE: 'BM-000000', HOME_WORLD: 'world.example' }, 2, 'must be an http(s) URL, got: world.example'],
    [{ PAIR_CODE: 'BM-000000', HOME_WORLD: 'http://world.example' }, 4, 'PAIR FAILED: bad/expired code'],
  ] as const
  for (const [env, status, words] of cases) {
    const { code, said } = await run(SCRIPT, env)
    expect(said).toContain(words)
    expect(code).toBe(status)
  }
  // All the cases share one machine, so this one look covers every run: none left a configuration
  // behind.
  expect(() => statSync(conf)).toThrow()
})
