/** A service outside, played by a small server in a test: it says what it was asked. */
import { createServer } from 'node:http'
import type { AddressInfo } from 'node:net'
import { onTestFinished } from 'vitest'

type Reply = { status?: number; type?: string; body?: string | Buffer }

/** Answers the settings of a world that asks it for everything. Each service is a folder of its own there. */
export async function openTestService(reply: (url: string) => Reply) {
  const asked: string[] = []
  const service = createServer(({ url = '' }, answer) => {
    const words = decodeURIComponent(url)
    asked.push(words)
    const { status = 200, type = 'text/plain', body = '' } = reply(words)
    answer.writeHead(status, { 'content-type': type }).end(body)
  })
  await new Promise<void>((done) => service.listen(0, '127.0.0.1', done))
  onTestFinished(() => void service.close())
  const address = `http://127.0.0.1:${(service.address() as AddressInfo).port}`
  const names = ['textService', 'answerService', 'imageService', 'geminiService', 'giphyService', 'tenorService']
  const services = Object.fromEntries(names.map((name) => [name, `${address}/${name}`]))
  return { asked, settings: { ...services, privateWorlds: [address] } }
}
