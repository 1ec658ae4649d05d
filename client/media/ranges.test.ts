/*
 * Runs fetchParallel against a real local HTTP server and compares what arrives with what was
 * served. The server notes each range it is asked for, so the tests can tell one plain request
 * from several partial ones, and it can answer one range with the whole file to provoke the
 * failure.
 */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { expect, onTestFinished, test } from 'vitest'
import { fetchParallel } from './ranges.ts'

const MB4 = 4 * 2 ** 20

/** A file on a server that keeps note of the ranges asked for, and may ignore one of them. */
async function serve(size: number, ignored = -1) {
  const file = Buffer.alloc(size, 'still water ')
  const ranges: (string | undefined)[] = []
  const server = createServer(({ method, headers: { range } }, answer) => {
    answer.setHeader('accept-ranges', 'bytes')
    const [, first = 0, last = size - 1] = /(\d+)-(\d+)/.exec(range ?? '')?.map(Number) ?? []
    if (method === 'HEAD') return void answer.setHeader('content-length', size).end()
    // push gives the new length, so one less is this request's index: with 2 the third range gets
    // a plain 200, and -1 matches none.
    const isPart = !!range && ranges.push(range) - 1 !== ignored
    answer.writeHead(isPart ? 206 : 200).end(isPart ? file.subarray(first, last + 1) : file)
  })
  await new Promise<void>((done) => server.listen(0, '127.0.0.1', done))
  onTestFinished(() => void server.close())
  return { file, ranges, url: `http://127.0.0.1:${(server.address() as AddressInfo).port}/lake.mp4` }
}

test.each([
  [MB4 - 1, 0],
  [MB4 + 1, 4],
])('A file of %i bytes arrives whole, in %i ranges', async (size, count) => {
  const { file, ranges, url } = await serve(size)
  const told: number[] = []
  const whole = await fetchParallel(url, 4, (done) => told.push(done))
  expect(file.equals(Buffer.from(await whole.arrayBuffer()))).toBe(true)
  expect(ranges).toHaveLength(count)
  // Below the threshold there is one plain fetch, which never ticks.
  expect(told.at(-1)).toBe(count ? size : undefined)
})

test('A range that is answered with the whole file fails the download', async () => {
  const { url } = await serve(MB4, 2)
  await expect(fetchParallel(url)).rejects.toThrow('range failed')
})
