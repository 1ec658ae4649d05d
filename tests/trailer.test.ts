/** A server's trailer: a film that the page cuts from what was posted last, and posts itself. */
import { expect, inject, test } from 'vitest'
import { openTestWorld } from '../server/test-world.ts'
import { openPage } from './browser.ts'

test('The newest pictures in view become a short film', async () => {
  const world = await openTestWorld({ publicDir: `${inject('installation')}/public` })
  const ann = await world.member('ann')
  // The first text channel of the first server. The check below also tells the compiler that there
  // is one.
  const channel = world.store.guilds[0]?.channels.find(({ type }) => type === 'text')
  if (!channel) throw new Error('There is nowhere to write')
  const page = await openPage()
  page.setDefaultTimeout(15_000)
  await page.addInitScript((token) => localStorage.setItem('brimlake_token', token), ann.token)
  // The channel in the address opens it directly, and the composer shows that it is ready.
  await page.goto(`${world.address}/#c=${channel.id}`)
  await page.locator('#composer textarea').waitFor()

  // Runs in the browser, where canvas, `File` and `FormData` draw and send a real picture. Its
  // values go in as a tuple because the function cannot see this scope. What the server answers is
  // used as the attachment of a message.
  const upload = (name: string, mime: string) =>
    page.evaluate(
      async ([name, mime, token]) => {
        const canvas = Object.assign(document.createElement('canvas'), { width: 320, height: 180 })
        const pen = canvas.getContext('2d')
        // Forty bars of 8 pixels across the 320. Each starts a quarter of its x further down: the
        // last, at 312, runs from 78 to 168 and so stays within the height of 180.
        for (let x = 0; x < 320; x += 8)
          if (pen) {
            pen.fillStyle = `hsl(${x * 7} 80% 50%)`
            pen.fillRect(x, x / 4, 8, 90)
          }
        const drawn = await new Promise<Blob | null>((done) => canvas.toBlob(done))
        const form = new FormData()
        // The bytes are a drawn picture in both uploads; only name and type make one of them a
        // text file.
        form.append('file', new File([drawn ?? ''], name, { type: mime }))
        const headers = { authorization: `Bearer ${token}` }
        return (await fetch('/api/upload', { method: 'POST', headers, body: form })).json()
      },
      [name, mime, ann.token] as const,
    )
  const [picture, paper] = [await upload('lake.png', 'image/png'), await upload('notes.txt', 'text/plain')]
  const say = (content: string, attachments: object[]) =>
    ann.post(`/api/channels/${channel.id}/messages`, { content, attachments })
  await say('the older one', [picture])
  // Posted after the other one, so the order is older, then newer. The same picture is in both
  // messages, and the text file stands first in this one.
  await say('', [paper, picture])
  await page.locator('.message', { hasText: 'notes.txt' }).waitFor()

  await page.locator(`[data-channel-id="${channel.id}"]`).click({ button: 'right' })
  await page.getByRole('menuitem', { name: 'Server trailer…' }).click()
  // One line from two messages: the repeated picture is taken once and the text file is left out.
  expect(await page.locator('#trailer-list li').allInnerTexts()).toEqual(['1. ann: lake.png (3s still)'])
  expect(await page.locator('#trailer-status').innerText()).toBe('1 segment queued.')
  await page.locator('#trailer-render').click()
  await page.locator('.toast', { hasText: 'Trailer posted' }).waitFor()
  // The film is looked for in the newest message. With no attachments `film` is undefined and the
  // next check fails plainly.
  const [film] = world.store.messages.at(-1)?.attachments ?? []
  expect(film).toMatchObject({ name: 'brimlake-trailer.webm', mime: 'video/webm' })
  // Rules out a film that has a name and type but next to no content.
  expect(film?.size).toBeGreaterThan(2_000)
})
