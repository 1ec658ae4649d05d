/** Plug-ins: scripts that the owner lays into a folder. They hear what is written, and speak as the helper. */
import { existsSync, mkdirSync, readdirSync, readFileSync, renameSync, writeFileSync } from 'node:fs'
import { dirname, join } from 'node:path'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { dmById, guildChan } from '../core/look-ups.ts'
import { fields, flag } from '../core/read.ts'
import { memory, type World } from '../core/world.ts'
import { say } from '../messages/create.ts'
import { isStaff } from '../people/staff.ts'
import { errorText, isTimeout, openPluginContext, type PluginContext, type Wish } from './plugin-context.ts'

declare module '../../common/records/store.ts' {
  interface Store {
    /** By plug-in: false for those that were switched off. */
    pluginState?: Record<string, boolean>
  }
}

interface Listed {
  id: string
  enabled: boolean
  desc: string
  /** Why it does not run. */
  error?: string
}

interface Running {
  id: string
  context: PluginContext
  /** When it spoke within the last minute. */
  said: number[]
  /** Where it failed before: the fault log has room for others. */
  failed: Set<string>
}

function report(world: World, { id, failed }: Running, event: string, error: string) {
  if (failed.has(event)) return console.error(`plugin ${id} (${event})`, error)
  failed.add(event)
  world.srvErr(`plugin ${id} (${event})`, error)
}

const MOST_WORDS = 1_000
/** In a minute. One that answers itself would push everyone's messages out of the world. */
const MOST_SAID = 60
const MINUTE = 60_000
/** The longest that a timer can wait. */
const LONGEST = 2 ** 31 - 1

const EXAMPLE = `// @description Answers "!hello" — an example to start from
// To try it, rename this file to hello.js and press "Reload plugins" in the settings, under Admin.
Brimlake.on('ready', ({ version }) => Brimlake.log('hello is ready on version', version))

Brimlake.on('message', (message, world) => {
  if (message.content !== '!hello') return
  const count = Brimlake.store.get('count', 0) + 1
  Brimlake.store.set('count', count)
  world.say(message.channelId, 'Hello! I was greeted ' + count + ' times.')
})
`

/** What the plug-ins keep, by plug-in and key. */
const kept = memory(({ settings, srvErr }) => {
  const file = join(settings.appRoot, 'data', 'plugin-store.json')
  const all = new Map<string, Map<string, unknown>>()
  try {
    const stored: unknown = existsSync(file) ? JSON.parse(readFileSync(file, 'utf8')) : {}
    for (const [id, own] of Object.entries(fields(stored))) all.set(id, new Map(Object.entries(fields(own))))
  } catch (error) {
    srvErr('plugin store', error)
    // The next value would be written over what may still be rescued.
    renameSync(file, `${file}.unreadable`)
  }
  return {
    of(id: string) {
      const own = all.get(id) ?? new Map<string, unknown>()
      all.set(id, own)
      return own
    },
    write() {
      const plain = Object.fromEntries([...all].map(([id, own]) => [id, Object.fromEntries(own)]))
      mkdirSync(dirname(file), { recursive: true })
      writeFileSync(`${file}.new`, JSON.stringify(plain))
      renameSync(`${file}.new`, file)
    },
  }
})

const loaded = memory(() => ({ list: [] as Listed[], running: [] as Running[] }))

function speak(world: World, { said }: Running, place: string, text: string) {
  const time = Date.now()
  while ((said[0] ?? time) < time - MINUTE) said.shift()
  if (said.length >= MOST_SAID) throw new Error(`more than ${MOST_SAID} messages a minute`)
  if (!guildChan(world, place) && !dmById(world, place)) throw new Error(`there is no channel ${place}`)
  said.push(time)
  say(world, place, text.slice(0, MOST_WORDS))
}

function grant(world: World, plugin: Running, wish: Wish) {
  const { id } = plugin
  if (wish[0] === 'log') console.log(`[plugin:${id}]`, wish[1])
  if (wish[0] === 'failed') report(world, plugin, wish[1], wish[2])
  if (wish[0] === 'set') kept(world).of(id).set(wish[1], wish[2])
  if (wish[0] === 'wait') {
    const ms = Math.min(LONGEST, Math.max(1, wish[2]))
    world.after('plugin timer', ms, () => turn(world, plugin, ({ timer }) => timer(wish[1])))
  }
  if (wish[0] !== 'say') return
  try {
    speak(world, plugin, wish[1], wish[2])
  } catch (error) {
    report(world, plugin, 'say', errorText(error))
  }
}

function grantAll(world: World, plugin: Running) {
  const wishes = plugin.context.wishes()
  for (const wish of wishes) grant(world, plugin, wish)
  if (!wishes.some(([what]) => what === 'set')) return
  try {
    kept(world).write()
  } catch (error) {
    world.srvErr('plugin store', error)
  }
}

/** Nothing of it runs any more until it is loaded again. */
function end(world: World, id: string, error?: string) {
  const state = loaded(world)
  state.running = state.running.filter((plugin) => plugin.id !== id)
  state.list = state.list.map((own) =>
    own.id === id ? { id, enabled: false, desc: own.desc, ...(error && { error }) } : own,
  )
}

/** Lets a plug-in do something. One that keeps everyone waiting is ended. */
function turn(world: World, plugin: Running, work: (context: PluginContext) => void) {
  if (!loaded(world).running.includes(plugin)) return
  try {
    work(plugin.context)
  } catch (error) {
    world.srvErr(`plugin ${plugin.id}`, errorText(error))
    if (isTimeout(error)) end(world, plugin.id, 'stopped: it kept the world waiting')
  }
  grantAll(world, plugin)
}

const isOn = ({ store: { pluginState = {} } }: World, id: string) =>
  !Object.hasOwn(pluginState, id) || pluginState[id] !== false

function filesIn(folder: string) {
  if (!existsSync(folder)) {
    mkdirSync(folder, { recursive: true })
    writeFileSync(join(folder, 'hello.js.example'), EXAMPLE)
  }
  return readdirSync(folder)
    .filter((name) => name.endsWith('.js'))
    .sort()
}

const aboutOf = (source: string) => /\/\/\s*@description[^\S\n]*(.*)/.exec(source.slice(0, 800))?.[1]?.trim() ?? ''

function start(world: World, file: string): Listed {
  const id = file.slice(0, -'.js'.length).slice(0, 40)
  let desc = ''
  try {
    const source = readFileSync(join(world.settings.pluginsDir, file), 'utf8')
    desc = aboutOf(source).slice(0, 200)
    if (!isOn(world, id)) return { id, enabled: false, desc }
    const plugin = {
      id,
      context: openPluginContext(world.settings.version, kept(world).of(id)),
      said: [],
      failed: new Set<string>(),
    }
    // Handlers that it registered before it failed are called all the same.
    loaded(world).running.push(plugin)
    plugin.context.start(source, file)
    return { id, enabled: true, desc }
  } catch (error) {
    return { id, enabled: false, desc, error: errorText(error) }
  }
}

/** Ends what runs, and starts what lies in the folder now. */
function loadPlugins(world: World) {
  const state = loaded(world)
  Object.assign(state, { list: [], running: [] })
  try {
    state.list = filesIn(world.settings.pluginsDir).map((file) => start(world, file))
  } catch (error) {
    world.srvErr('plugins failed', error)
  }
  const { running, list } = state
  for (const plugin of running) grantAll(world, plugin)
  for (const plugin of running) turn(world, plugin, ({ event }) => event('ready', { version: world.settings.version }))
  if (list.length) console.log(`plugins: ${list.filter(({ enabled }) => enabled).length} on, ${list.length} found`)
}

export function plugins(world: World) {
  const { http } = world
  const staffOnly = (me: User) => isStaff(world, me.id) || refuse(403, 'founder + co-owners only')
  /** `starts` marks what was switched on and waits for the next load. */
  const forStaff = () => ({
    plugins: loaded(world).list.map((own) => ({
      ...own,
      ...(!own.enabled && !own.error && isOn(world, own.id) && { starts: true }),
    })),
  })

  // The store says what is switched off: with another one, everything starts anew.
  world.when('loaded', () => world.after('plugins', 0, () => loadPlugins(world)))
  world.when('messageCreated', ({ message }) => {
    if (!loaded(world).running.length) return
    world.after('plugin messages', 0, () => {
      for (const plugin of loaded(world).running) turn(world, plugin, ({ event }) => event('message', message))
    })
  })

  http.get('/api/plugins', () => ({
    plugins: loaded(world).list.map(({ id, enabled, desc }) => ({ id, enabled, desc })),
  }))

  http.get('/api/admin/plugins', ({ me }) => {
    staffOnly(me)
    return forStaff()
  })

  http.post('/api/admin/plugins/reload', ({ me }) => {
    staffOnly(me)
    loadPlugins(world)
    world.save()
    return forStaff()
  })

  http.post('/api/admin/plugins/:id', ({ me, params, body }) => {
    staffOnly(me)
    const id = params.id.slice(0, 40)
    const enabled = !flag(fields(body).disabled)
    world.store.pluginState = { ...world.store.pluginState, [id]: enabled }
    if (!enabled) end(world, id)
    world.save()
    return { ok: true, enabled }
  })
}
