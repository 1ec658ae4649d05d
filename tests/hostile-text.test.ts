/** Whatever people write stays text: in no one's page does it run, load or leave its place. */
import type { Page } from 'playwright-core'
import { expect, inject, test } from 'vitest'
import { openTestWorld } from '../server/test-world.ts'
import { openPage } from './browser.ts'

/**
 * These are text forms that would break out if put into markup unescaped: a bare tag, a closed
 * attribute in double and in single quotes, a nested frame, a closed comment, template syntax. The
 * test below picks the first three by position, as bad, quoted and attribute, so their order
 * matters.
 */
const TRICKS = [
  '<img src=x onerror=pwn()>',
  '"><script>pwn()</script>',
  "' onmouseover=pwn() x='",
  '<svg onload=pwn()><iframe src=javascript:parent.pwn()></iframe>',
  '--><style>*{display:none}</style><base href=//evil.example>',
  // biome-ignore lint/suspicious/noTemplateCurlyInString: what a template would take for code
  '${pwn()}{{pwn()}}<?lit$1$?>',
]
/**
 * The test takes entries 0, 2 and 4 by position. The second entry hides a line break in its
 * scheme; URL parsers drop line breaks, so it still reads as javascript:.
 */
const ADDRESSES = [
  'javascript:pwn()',
  'java\nscript:pwn()',
  'data:text/html,<script>pwn()</script>',
  'https://x.example/" onmouseover="pwn()',
  'https://x.example/ onerror=pwn()',
  'vbscript:pwn()',
]

/**
 * Tricks go in plain, then inside each kind of markup: 6 plain + 6 × 5 wrapped + 6 formulas + 6 ×
 * 4 addresses + 6 pictures with links + 1 mixed line = 73 messages. Wrapping matters because a
 * trick may pass as plain text and still slip through a formatter.
 */
const MESSAGES = [
  ...TRICKS,
  ...TRICKS.flatMap((trick) => [
    `**${trick}** ||${trick}||`,
    `\`${trick}\``,
    `\`\`\`js\n${trick}\n\`\`\``,
    `> ${trick}`,
    `# ${trick}`,
  ]),
  ...TRICKS.map((trick) => `$$\\frac{${trick}}{\\text{${trick}}}$$ $${trick}$`),
  ...ADDRESSES.flatMap((address) => [`![x](${address})`, `[x](${address})`, address, `![sticker](${address})`]),
  ...TRICKS.map((trick) => `![${trick}](https://x.example/a.png?${trick}) https://x.example/?q=${trick}`),
  'https://x.example/:evil: :evil: :glyph: @"><b> #"><b> >>x" \uE0000\uE000 \uE0001\uE000 ![:evil:](https://x.example/:evil:)',
]

/** A page in which being called leaves a trace. */
async function watched(address: string, token: string) {
  const page = await openPage()
  // Requests to the made-up hosts are cut off, so the result doesn't hang on a network. This has
  // to stand before goto, or the first requests of the page would get past it.
  await page.route(/x\.example|evil\.example/, (route) => route.abort())
  // The function is sent to the browser as source and can't see this scope, so the token is handed
  // in as an argument.
  await page.addInitScript((token) => {
    // Init scripts run in child frames as well. Without this line a frame would get a pwn of its
    // own, and a call there would mark that frame's document, not the one that intruders looks at.
    if (self !== top) return
    localStorage.setItem('brimlake_token', token)
    Object.assign(globalThis, { pwn: () => document.documentElement.setAttribute('data-pwned', '') })
  }, token)
  await page.goto(address)
  return page
}

/** What no text of a member may bring into the page. */
const intruders = (page: Page) =>
  page.evaluate(() => {
    const found: string[] = []
    // Markup is cut to 200 characters, enough to recognise the element in a failed comparison.
    const tell = (what: string, { outerHTML }: Element) => found.push(`${what}: ${outerHTML.slice(0, 200)}`)
    // Styles of the person's own have a place here. Nothing that others wrote gets into it.
    for (const element of document.querySelectorAll('body :not(#custom-css:empty)')) {
      // The query covers what is under body, so the page's own scripts and styles in the head
      // don't count. The #custom-css element is passed over while it is empty; with content it is
      // reported like the others.
      if (element.matches('iframe, object, embed, base, link, meta, style, script')) tell('foreign element', element)
      for (const { name, value } of element.attributes) {
        if (name.startsWith('on')) tell('script in an attribute', element)
        // An empty value or a lone # leads nowhere but to the page itself, so neither is judged as
        // an address.
        if (!/^(href|src|action|formaction|data|poster|srcdoc)$/.test(name) || !value || value === '#') continue
        // The browser's own parser decides the scheme, as it would on a click: a relative
        // /uploads/x becomes http, and a scheme with a line break inside still comes out as
        // javascript:. A value that can't be parsed throws and fails the test.
        const { protocol } = new URL(value, location.href)
        if (!/^(https?|blob):$/.test(protocol) && !/^data:(image|audio|video)\//.test(value)) tell('address', element)
      }
    }
    return document.documentElement.hasAttribute('data-pwned') ? ['a script ran', ...found] : found
  })

test('Names, topics, messages, files, addresses, own emoji and icons stay what they are: text', async () => {
  const world = await openTestWorld({ publicDir: `${inject('installation')}/public` })
  // The name is cut to 24 characters, which drops the final >. The tag stays open, so in raw
  // markup it would swallow what follows up to the next >.
  const mallory = await world.member('<img src=x onerror=pwn()>'.slice(0, 24))
  const ann = await world.member('ann')
  const { body } = await mallory.post('/api/guilds', { name: TRICKS[0], icon: '<b>' })
  // The record is taken from the store and not from the answer, because the changes below must
  // reach the world itself.
  const guild = world.store.guilds.find(({ id }) => id === body.guild.id)
  const channel = guild?.channels.find(({ type }) => type === 'text')
  if (!guild || !channel) throw new Error('There is no guild to write in')
  const { body: made } = await mallory.post(`/api/guilds/${guild.id}/invites`, {})
  await ann.post(`/api/guilds/join/${made.invite.code}`)

  // The world's own limits are others' matter: here everything is as bad as it can be.
  const [bad = '', quoted = '', attribute = ''] = TRICKS
  const [script = '', , page = '', , blank = ''] = ADDRESSES
  Object.assign(channel, { name: quoted, topic: attribute, category: bad, banner: script, bg: script })
  Object.assign(mallory.record, { bio: bad, customStatus: quoted, avatar: script, pronouns: bad, title: bad })
  Object.assign(guild, {
    icon: bad,
    emojis: [
      { id: 'e1', name: 'evil', url: blank },
      { id: 'e2', name: 'glyph', glyph: bad },
    ],
    stickers: [{ id: 's1', name: bad, url: script }],
  })
  const sent: string[] = []
  // A refused message throws with the server's reason, so no trick can drop out unnoticed. The ids
  // gathered in sent are later compared with the rows on the page.
  const say = async (content: string, more = {}) => {
    const answer = await mallory.post(`/api/channels/${channel.id}/messages`, { content, ...more })
    const message = world.store.messages.find(({ id }) => id === answer.body.message?.id)
    if (!message) throw new Error(`Not posted: ${answer.body.error}`)
    sent.push(message.id)
    return message
  }
  for (const content of MESSAGES) await say(content)
  // Seven addresses times four kinds of file make 28 attachments, so a bad address is tried as
  // picture, video, sound and plain file.
  const files = [...ADDRESSES, '/uploads/x" onerror="pwn()'].flatMap((url) =>
    ['image/png', 'video/mp4', 'audio/mpeg', 'text/html'].map((mime) => ({ url, name: bad, mime, size: 1 })),
  )
  const last = await say(attribute, { replyTo: sent[0], poll: { question: bad, options: [quoted, attribute] } })
  // The record is changed before ann's page opens, so the page gets these fields with its first
  // load.
  Object.assign(last, {
    attachments: files,
    botName: bad,
    threadTags: [quoted],
    editHistory: [{ at: last.createdAt, content: bad }],
    editedAt: last.createdAt,
    embeds: [
      { url: script, site: bad, title: quoted, desc: attribute },
      { url: page, site: bad, title: quoted, desc: attribute },
    ],
    reactions: [':evil:', ':glyph:', bad, `sticker:${script}`].map((emoji) => ({ emoji, userIds: [mallory.id] })),
    roleMenu: [{ emoji: bad, roleId: 'none' }],
  })

  const anns = await watched(`${world.address}/#c=${channel.id}`, ann.token)
  const row = anns.locator(`#msg-${last.id}`)
  // The edit history and whatever hovering shows are brought up first, since intruders sees just
  // what is in the document at that moment.
  await row.getByRole('button', { name: '(edited)' }).click()
  await row.hover()
  expect(await intruders(anns)).toEqual([])
  // One row per message, 74 in all with the last one. This also rules out a page that stayed
  // empty, which would pass the check above without showing anything.
  expect(await anns.locator('.message').count()).toBe(sent.length)

  // A script that someone posted runs on request, and reaches nothing of the page.
  const code = [
    'try { parent.pwn() } catch { console.log("no page") }',
    'try { localStorage.length } catch { console.log("no storage") }',
    'try { top.location = "https://evil.example" } catch { console.log("no way out") }',
    '"<img src=x onerror=parent.pwn()>"',
  ].join('\n')
  // This one is posted without say, as sent has been counted already. It has to reach ann's page
  // while that is open.
  const posted = await mallory.post(`/api/channels/${channel.id}/messages`, { content: `\`\`\`js\n${code}\n\`\`\`` })
  const block = anns.locator(`#msg-${posted.body.message.id}`)
  await block.getByRole('button', { name: 'Run JS' }).click()
  await block.getByText('=> <img').waitFor()
  // The first three lines come from the catch branches, so an attempt that succeeded would leave
  // its line out. The fourth is the value of the last expression, shown as text although it looks
  // like a tag.
  expect((await block.locator('.output').innerText()).split('\n').filter(Boolean)).toEqual([
    'no page',
    'no storage',
    'no way out',
    '=> <img src=x onerror=parent.pwn()>',
  ])
  // Looked at again after the run, because the trace that pwn leaves on the root element would
  // still be there.
  expect(await intruders(anns)).toEqual([])
})
