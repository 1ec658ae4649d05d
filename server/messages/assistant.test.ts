/*
 * Runs the translator, the assistant, the GIF search and the image maker over their HTTP routes,
 * against a test service that stands in for the outside ones. Each test gives that service a reply
 * function, gets back the world built on its settings, and reads `asked` to see which requests
 * went out. Only the date is faked, and the tests push it forward by hand to get past the wait
 * between requests. Steps within a test build on each other: answers are used up in order, and
 * balances, threads and settings carry over.
 */
import { existsSync } from 'node:fs'
import { expect, onTestFinished, test, vi } from 'vitest'
import { openTestService } from '../test-service.ts'
import { openTestWorld } from '../test-world.ts'
import { fileOf } from './media/files.ts'

/**
 * Passes the reply function on to the service, then opens a world whose settings point at it.
 * `asked` keeps growing as requests go out, so a test can read it at any point.
 */
async function openWorldWith(...reply: Parameters<typeof openTestService>) {
  const { asked, settings } = await openTestService(...reply)
  return { world: await openTestWorld(settings), asked }
}

/** Everyone's patience runs out at once. */
const later = (ms: number) => vi.setSystemTime(Date.now() + ms)
const turnClock = () => {
  // Only `Date` is faked: real timers go on running, so requests to the service still finish while
  // the clock stands still between calls of `later`.
  vi.useFakeTimers({ toFake: ['Date'] })
  onTestFinished(() => void vi.useRealTimers())
}

test('A text is translated for owners of a translator, once for everyone', async () => {
  turnClock()
  // One answer is taken per request that reaches the service, so the order matters. Refused and
  // cached texts take none, which is why 'Hola' is still there for the Spanish request.
  const answers = ['"Hello"', '', "I can't access links", 'Hola']
  const { world, asked } = await openWorldWith(() => ({ body: answers.shift() }))
  const ann = await world.member('ann')
  const ask = async (text: unknown, target?: string) => {
    const { status, body } = await ann.post('/api/translate', { text, target })
    // Just past the wait between translations, so that the next request isn't refused for coming
    // too soon.
    later(3_001)
    return [status, body.error ?? body.translation, ...(body.cached ? ['cached'] : [])]
  }
  expect(await ask('Hallo')).toEqual([402, 'Translator lives in 💎 Shop → Upgrades'])
  ann.record.entitlements.push('translate_t1')
  expect(await ask(' ')).toEqual([400, 'empty text'])
  const links = 'https://example.org/a ![cat](https://example.org/cat.png)'
  expect(await ask(links)).toEqual([400, 'links are not translated — paste the text itself'])
  // The links are cut out before the text is sent, so it is stored as plain 'Hallo' and the next
  // request for that word is answered from the cache.
  expect(await ask(`Hallo ${links}`)).toEqual([200, 'Hello'])
  expect(asked[0]).toMatch(/to English\. Reply with ONLY the translation, nothing else:\n\nHallo\?model=openai$/)
  expect(await ask('Hallo')).toEqual([200, 'Hello', 'cached'])
  for (const text of ['nothing comes', 'an apology comes'])
    expect(await ask(text)).toEqual([502, 'translation unavailable — try again'])
  expect(await ask('Hallo', 'Spanish')).toEqual([200, 'Hola'])
  expect(ann.record.transLang).toBe('Spanish')
  // Names no language and its answer isn't checked: it only sets the moment from which the next
  // wait counts.
  await ask('Hallo')
  // The request before moved the clock on by 3,001 ms, so stepping back 1,000 leaves 2,001 ms
  // since it, which is too soon.
  later(-1_000)
  expect(await ask('Hallo')).toEqual([429, 'translating — wait a moment'])
})

test('The assistant answers what it knows by itself, asks for the rest, and remembers', async () => {
  turnClock()
  let isUp = true
  const { world, asked } = await openWorldWith((url) => {
    // Both the text service and the answer service fail with this, which leaves the assistant only
    // its offline words.
    if (!isUp) return { status: 500 }
    return url.startsWith('/textService') ? { body: ' The moon. ' } : {}
  })
  const [ann, bob] = [await world.member('ann'), await world.member('bob')]
  const ask = async (message: string) => {
    const { body } = await ann.post('/api/ai/chat', { message })
    later(5_001)
    return body.reply ?? body.error
  }
  const cases = [
    ['How many people wrote a report?', /you have \*\*0 reports\*\*/],
    ['How do I join a server?', /^\*\*Setting up Brimlake/],
    ['Can you help?', /^I'm \*\*BrimAI\*\*/],
    ['What pulls the tides?', /^The moon\.$/],
    ['', /^empty message$/],
  ] as const
  for (const [question, answer] of cases) expect(await ask(question)).toMatch(answer)
  // Of the five questions only the one about tides reached a service: three fit a known pattern,
  // and the empty one was refused.
  expect(asked).toHaveLength(1)
  // The prompt holds the end of the talk so far, a blank line and the question. The first question
  // mark belongs to the question, the second opens the query.
  expect(asked[0]).toMatch(/BrimAI: I'm \*\*BrimAI\*\*[\s\S]*\n\nWhat pulls the tides\?\?model=openai$/)
  await bob.post(`/api/users/${ann.id}/report`, { reason: 'too loud' })
  expect(await ask('my reports')).toContain('You have **1 report** against you')
  isUp = false
  expect(await ask('And the wind?')).toMatch(/^My brain is offline/)
  // Leaves 1,001 ms since the last question, within the wait of 5 seconds.
  later(-4_000)
  expect(await ask('And?')).toBe('BrimAI is thinking — 5s between questions')
  const { thread } = (await ann.get('/api/ai/thread')).body
  // Six questions were answered, with two entries each. The empty one and the one asked too soon
  // leave nothing, so the fourth answer stands at index 7.
  expect(thread).toHaveLength(12)
  expect(thread[7]).toMatchObject({ role: 'ai', text: 'The moon.' })
  expect((await bob.get('/api/ai/thread')).body).toEqual({ thread: [] })
})

test('GIFs come from the first service that has a key and finds any', async () => {
  turnClock()
  const image = { url: 'https://example.org/a.gif' }
  const { world, asked } = await openWorldWith((url) => {
    // The second entry of either service has no usable address, so a single result is expected
    // from each.
    const found = { data: [{ images: { fixed_width: image }, title: 'Wow' }, { images: {} }] }
    const other = { results: [{ media_formats: { tinygif: image } }, { media_formats: { gif: { url: 'file:///x' } } }] }
    return { body: JSON.stringify(url.startsWith('/giphy') ? found : other) }
  })
  const ann = await world.member('ann')
  const find = async (query: string) => {
    const { body } = await ann.get(`/api/media/search?${query}`)
    later(2_001)
    return body
  }
  expect(await find('q=cat')).toEqual({ results: [], live: false })
  // Settings are changed in the running world, so the keys have to be read at each search and not
  // once at the start.
  Object.assign(world.settings, { tenorKey: 'secret' })
  const tenor = { ...image, preview: image.url, source: 'tenor', title: '' }
  expect(await find('q=cat&type=sticker')).toEqual({ results: [tenor], live: true })
  expect(await find('q=')).toEqual({ results: [], live: false })
  Object.assign(world.settings, { giphyKey: 'secret' })
  const giphy = { ...image, preview: '', source: 'giphy', title: 'Wow' }
  expect(await find('q=cat&type=sticker')).toEqual({ results: [giphy], live: true })
  // The last request went to the first service, so the other wasn't asked once this one had found
  // something.
  expect(asked.at(-1)).toMatch(/\/v1\/stickers\/search\?api_key=secret&q=cat&limit=16&rating=g&lang=en$/)
})

test('A painting is paid for once it is there', async () => {
  turnClock()
  // The reply function reads both at each request, so changing them later changes what the
  // services paint.
  let [size, painted] = [5_000, '']
  const { world, asked } = await openWorldWith((url) => {
    const part = { inlineData: { mimeType: 'image/jpeg', data: Buffer.from(painted).toString('base64') } }
    if (url.startsWith('/gemini')) return { body: JSON.stringify({ candidates: [{ content: { parts: [part] } }] }) }
    return { type: 'image/png', body: Buffer.alloc(size) }
  })
  await world.member('founder')
  const ann = await world.member('ann')
  const paint = (tier = 'std') => ann.post('/api/media/generate', { prompt: 'a dragon', tier })
  ann.record.diamonds = 4
  expect((await paint()).status).toBe(402)
  ann.record.diamonds = 17
  expect((await paint()).body.error).toBe('AI art failed everywhere — try again later (no gems charged)')
  // An image of 5,000 bytes was turned down as no picture, one of 10,001 is taken. The clock
  // hasn't moved since the failure, so a failed painting doesn't make anyone wait.
  size = 10_001
  const both = await Promise.all([paint(), paint()])
  // Which of the two wins isn't fixed, hence the sorting. Only one is paid for: 17 less 5 leaves
  // 12.
  expect(both.map(({ status }) => status).sort()).toEqual([200, 429])
  const { body } = both.find(({ status }) => status === 200) ?? both[0]
  expect(body).toMatchObject({ ok: true, balance: 12, src: 'pollinations' })
  expect(existsSync(fileOf(world, body.url))).toBe(true)
  later(15_001)
  Object.assign(world.settings, { geminiKeys: ['secret'], geminiImageModels: ['a', 'b'] })
  painted = 'a picture'
  const paid = (await paint('hd')).body
  expect(paid).toMatchObject({ balance: 2, src: 'gemini:a', url: expect.stringMatching(/^\/uploads\/ai-.*\.jpg$/) })
  // The first model delivered, so the second was never asked.
  expect(asked.at(-1)).toBe('/geminiService/v1beta/models/a:generateContent')
  expect(ann.record.diamondTx[0]).toMatchObject({ amount: -10, reason: 'ai-art:hd' })

  const free = (await ann.get('/api/ai/image?prompt=a%20(red)%20dragon')).body
  expect(free.url).toMatch(/\/prompt\/a%20%28red%29%20dragon\?width=768&height=768&model=flux&nologo=true&seed=\d+$/)
  // The clock hasn't moved since the last request, so the wait refuses this one before its empty
  // prompt matters.
  expect((await ann.get('/api/ai/image?prompt=')).status).toBe(429)
})
