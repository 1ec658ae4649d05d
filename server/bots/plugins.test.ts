/*
 * Lays plug-in scripts into a folder, opens a test world on it and checks what they say, how they
 * are listed and what they can reach. Each test writes as the founder and takes the messages
 * stored after that as the plug-ins' answers. The scripts are strings that run in contexts of
 * their own, so they share no variables with the tests. Their timers of a minute are fired by name
 * through world.run instead of being waited for.
 */
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join } from 'node:path'
import { expect, test } from 'vitest'
import { openTestWorld, testSettings } from '../test-world.ts'

/** A world with these plug-ins in its folder, and a founder who writes to them. */
async function worldWith(files: Record<string, string>) {
  const settings = testSettings()
  // Made and filled before the world opens, since loading reads what lies there at that moment.
  mkdirSync(settings.pluginsDir)
  for (const [name, source] of Object.entries(files)) writeFileSync(join(settings.pluginsDir, name), source)
  const world = await openTestWorld(settings)
  const founder = await world.member('founder')
  const { body } = await founder.post('/api/guilds', { name: 'Pier' })
  const channelId: string = body.guild.channels[0].id

  /** What the plug-ins say to it, in order. */
  async function write(content: string) {
    const before = world.store.messages.length
    await founder.post(`/api/channels/${channelId}/messages`, { content })
    // Plug-ins get their turn through world.after, not within the post itself, so one more request
    // goes by before the answers are counted. The slice then skips one further message, the
    // founder's own.
    await founder.get('/api/plugins')
    return world.store.messages.slice(before + 1).map((message) => message.content)
  }
  const listed = async () => (await founder.get('/api/admin/plugins')).body.plugins
  return { world, founder, write, listed, settings }
}

/**
 * The words are pasted in as code, not as text, which is why the default brings its own quotes.
 * Plug-ins hear what plug-ins say too: without the check on the author, an answer would set off
 * the next one until the limit per minute.
 */
const answer = (word: string, words = `'${word}!'`) => `// @description  says ${word}
  Brimlake.on('message', (message, world) => {
    if (message.authorId !== 'd_uvirado') world.say(message.channelId, ${words})
  })`

test('plug-ins hear what is written and answer; one that fails or hangs leaves the others be', async () => {
  const { founder, write, listed, world } = await worldWith({
    'a.js': answer('a', "'a'.repeat(1500)"),
    'b.js': `${answer('b')}; throw new Error('half done')`,
    'c.js': 'for (;;) {}',
    'd.js':
      "Brimlake.on('message', () => { throw new Error('not now') }); Brimlake.on('message', 7); Brimlake.on('x', () => {})",
    'e.js': answer('e', "'e' + (message.content = 'changed')"),
    'f.js': "Brimlake.on('message', ({ content }) => { while (content === 'hang') {} })",
    'notes.txt': 'no plug-in',
  })
  // A failed start does not always mean silence: b registered its handler before it threw, so it
  // is listed as off with an error and still answers below. What goes wrong in d happens inside a
  // handler or in a registration, and leaves it enabled.
  expect(await listed()).toEqual([
    { id: 'a', enabled: true, desc: 'says a' },
    { id: 'b', enabled: false, desc: 'says b', error: 'half done' },
    { id: 'c', enabled: false, desc: '', error: expect.stringContaining('timed out') },
    { id: 'd', enabled: true, desc: '' },
    { id: 'e', enabled: true, desc: 'says e' },
    { id: 'f', enabled: true, desc: '' },
  ])
  // The 1500 letters of a are cut to 1000. What e writes into its message shows in its own answer,
  // while the stored message still reads 'hi'.
  expect(await write('hi')).toEqual(['a'.repeat(1000), 'b!', 'echanged'])
  expect(world.store.messages.some(({ content }) => content === 'hi')).toBe(true)

  await write('hang')
  // The last in the list is f, as names are sorted and notes.txt is passed over. It loops on this
  // one word only, so it started well and is ended during its turn.
  expect((await listed()).at(-1)).toMatchObject({ enabled: false, error: 'stopped: it kept the world waiting' })
  expect(await write('and on')).toHaveLength(3)

  const other = await world.member('other')
  // Members get the same entry without the error, which is for staff.
  expect((await other.get('/api/plugins')).body.plugins[1]).toEqual({ id: 'b', enabled: false, desc: 'says b' })
  for (const where of ['/api/admin/plugins/reload', '/api/admin/plugins/a'])
    expect(await other.post(where, {})).toEqual({ status: 403, body: { error: 'founder + co-owners only' } })
  expect(await founder.post('/api/admin/plugins/reload')).toMatchObject({
    status: 200,
    body: { plugins: { length: 6 } },
  })
}, 20_000)

test('one that is switched off falls silent at once, and speaks again after the next load', async () => {
  const { founder, write, listed } = await worldWith({ 'a.js': answer('a') })
  expect((await founder.post('/api/admin/plugins/a', { disabled: true })).body).toEqual({ ok: true, enabled: false })
  expect(await write('one')).toEqual([])
  expect(await listed()).toEqual([{ id: 'a', enabled: false, desc: 'says a' }])
  await founder.post('/api/admin/plugins/a', { disabled: false })
  expect(await write('two')).toEqual([])
  // Switching on changes only the stored state; the script is started by a load, and `starts`
  // marks the wait for it.
  expect(await listed()).toEqual([{ id: 'a', enabled: false, desc: 'says a', starts: true }])
  await founder.post('/api/admin/plugins/reload')
  expect(await write('three')).toEqual(['a!'])
})

test('each keeps its own values, on disk as well, and its timers end with it', async () => {
  // The 'n' at the end of setTimeout is handed to the callback as its word, so a count of 1 is
  // said as 'n1'.
  const count = `Brimlake.on('message', (message, world) => {
    if (message.authorId === 'd_uvirado') return
    Brimlake.store.set('n', Brimlake.store.get('n', 0) + 1)
    setTimeout((word) => world.say(message.channelId, word + Brimlake.store.get('n')), 60_000, 'n')
  })`
  const { founder, write, world, settings } = await worldWith({
    'a.js': count,
    'b.js': answer('b', "String(Brimlake.store.get('n', 'none'))"),
  })
  // Only b answers at once, and it finds no 'n' although a has just set one, because values are
  // kept by plug-in.
  expect(await write('one')).toEqual(['none'])
  await world.run('plugin timer')
  expect(world.store.messages.at(-1)?.content).toBe('n1')
  await write('two')
  await founder.post('/api/admin/plugins/reload')
  await world.run('plugin timer')
  // The reload put new plug-ins in place of those running, so the timer set by 'two' finds its
  // owner gone and says nothing. The last message is still the one from b.
  expect(world.store.messages.at(-1)?.content).toBe('none')
  // The second count was written before the reload, hence 2. An empty entry for b is there because
  // starting a plug-in creates its map.
  expect(JSON.parse(readFileSync(join(settings.appRoot, 'data', 'plugin-store.json'), 'utf8'))).toEqual({
    a: { n: 2 },
    b: {},
  })
})

test('nothing in a plug-in leads out of it', async () => {
  // For a name that does not exist typeof gives 'undefined', and a way that throws leaves
  // 'nothing'. Anything reached would show as another type, such as 'function' or 'object'.
  const reach = (what: string) =>
    `Brimlake.on('message', (message, world) => {
      if (message.authorId === 'd_uvirado') return
      let found = 'nothing'
      try { found = typeof (${what}) } catch {}
      world.say(message.channelId, found)
    })`
  const ways = [
    'process',
    'require',
    'fetch',
    'WebAssembly',
    "this.constructor.constructor('return process')()",
    "Brimlake.on.constructor('return process')()",
    "world.say.constructor('return process')()",
    "message.constructor.constructor('return process')()",
  ]
  const files = ways.map((way, i): [string, string] => [`${i}.js`, reach(way)])
  const { write, listed } = await worldWith({
    ...Object.fromEntries(files),
    'x.js': "import /* at all */ ('node:fs').catch((error) => error.constructor.constructor('return process')())",
  })
  expect(new Set(await write('go'))).toEqual(new Set(['undefined', 'nothing']))
  expect((await listed()).at(-1).error).toBe('a plug-in cannot load modules')
})
