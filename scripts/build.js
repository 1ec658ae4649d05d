// Builds an installation: server.js, the page under public/, and what some packages look for beside themselves.
// Only program files are written: an installation's data, uploads and plugins are never touched.
import { createHash } from 'node:crypto'
import { cpSync, existsSync, mkdirSync, readdirSync, readFileSync, rmSync, writeFileSync } from 'node:fs'
import { basename, dirname, join } from 'node:path'
import { promisify } from 'node:util'
import { brotliCompress, constants } from 'node:zlib'
import esbuild from 'esbuild'
import { afterApp } from './after-app.js'
import { buildDesktop } from './build-desktop.js'
import { buildGameCenter } from './build-game-center.js'
import { root } from './setup.js'
import { textSize } from './text-size.js'

const compress = promisify(brotliCompress)

const filesIn = (folder) =>
  readdirSync(folder, { recursive: true, withFileTypes: true })
    .filter((entry) => entry.isFile())
    .map((entry) => join(entry.parentPath, entry.name))
    .sort()

/** Files whose names change with their content. */
const HASHED = /[\\/](chunks|assets)[\\/]/

const read = (file) => (existsSync(file) ? readFileSync(file, 'utf8') : '')

function fingerprint(folders, extra) {
  const hash = createHash('sha256').update(extra)
  for (const folder of folders)
    for (const file of filesIn(root + folder)) {
      if (!/\.test\.ts$/.test(file)) hash.update(file.slice(root.length)).update(readFileSync(file))
    }
  return hash.digest('hex')
}

/** The worlds that a page offers when nobody chose one: DEFAULT_SERVERS, comma-separated, empty for the page's own. */
const defaultServers = () =>
  (process.env.DEFAULT_SERVERS ?? '')
    .split(',')
    .map((address) => address.trim().replace(/\/$/, ''))
    .filter(Boolean)

/** A tag for each new state of the page: the day, and how many came before it in this installation. */
function nextTag(last) {
  const day = new Date().toISOString().slice(0, 10)
  return `${day}.${Number(last?.split('.')[1] ?? 0) + 1}`
}

/** Stylesheets that no script imports belong to the page's one sheet, in the order of the floors. */
function pageStyles(imported) {
  const floors = ['page', 'people', 'places', 'media', 'messages', 'voice', 'profiles', 'shop', 'server-settings']
  const order = [...floors, 'settings', 'navigation', 'shell']
  return order
    .filter((folder) => existsSync(`${root}client/${folder}`))
    .flatMap((folder) => filesIn(`${root}client/${folder}`))
    .filter((file) => file.endsWith('.css') && !imported.has(file.slice(root.length)))
    .sort((a, b) => Number(basename(b) === 'base.css') - Number(basename(a) === 'base.css'))
}

/** Writes the style sheets of the screens that load later, and tells each by its screen's file. */
function writeStyles({ outputFiles, metafile }) {
  const sheets = Object.entries(metafile.outputs).flatMap(([file, { cssBundle, entryPoint }]) =>
    cssBundle && file.includes('/chunks/') && entryPoint ? [[entryPoint, cssBundle]] : [],
  )
  for (const [, sheet] of sheets) {
    mkdirSync(dirname(root + sheet), { recursive: true })
    writeFileSync(root + sheet, outputFiles.find(({ path }) => path.endsWith(basename(sheet))).contents)
  }
  return new Map(sheets)
}

async function buildPage(into, tag, { samples }) {
  const common = {
    absWorkingDir: root,
    bundle: true,
    minify: true,
    sourcemap: 'linked',
    metafile: true,
    target: ['chrome120', 'firefox121', 'safari17.4'],
    loader: { '.woff2': 'file', '.svg': 'file', '.png': 'file' },
    assetNames: 'assets/[name]-[hash]',
    logLevel: 'warning',
    plugins: [textSize],
  }
  const pages = samples ? { samples: 'client/pages/samples.ts', screens: 'client/page/screens.ts' } : {}
  const app = {
    ...common,
    entryPoints: { app: 'client/main.ts', ...pages },
    outdir: `${into}/public`,
    format: 'esm',
    splitting: true,
    chunkNames: 'chunks/[name]-[hash]',
    define: { CLIENT_BUILD: JSON.stringify(tag), DEFAULT_SERVERS: JSON.stringify(defaultServers()) },
  }
  const styled = await esbuild.build({ ...app, sourcemap: false, write: false })
  const styles = writeStyles(styled)
  const { metafile } = await esbuild.build({
    ...app,
    loader: { ...app.loader, '.css': 'empty' },
    plugins: [afterApp(styles)],
  })
  // The service worker and the small pages stand alone: they take no chunks along.
  await esbuild.build({
    ...common,
    entryPoints: ['sw', 'front', 'mobile-config', 'game-overlay'].map((name) => ({
      in: `client/pages/${name}.ts`,
      out: name,
    })),
    outdir: `${into}/public`,
    format: 'iife',
    define: { DEFAULT_SERVERS: JSON.stringify(defaultServers()) },
  })
  await buildGameCenter(common, into, {
    DEFAULT_SERVERS: JSON.stringify(defaultServers()),
    CLIENT_BUILD: JSON.stringify(tag),
  })
  const sheets = pageStyles(new Set(Object.keys(styled.metafile.inputs)))
  await esbuild.build({
    ...common,
    stdin: { contents: sheets.map((file) => `@import "${file}";`).join('\n'), loader: 'css', resolveDir: root },
    outfile: `${into}/public/styles.css`,
  })
  for (const page of filesIn(`${root}client`).filter((file) => file.endsWith('.html'))) {
    if (samples || basename(page) !== 'samples.html') cpSync(page, `${into}/public/${basename(page)}`)
  }
  return [...Object.keys(metafile.outputs), ...styles.values()]
    .filter((file) => file.includes('/chunks/'))
    .map((file) => basename(file))
}

/** Open pages still ask for the chunks of the build before this one; older ones go. */
function dropOldChunks(into, keep) {
  const folder = `${into}/public/chunks`
  if (!existsSync(folder)) return
  for (const file of readdirSync(folder)) if (!keep.includes(file.replace(/\.br$/, ''))) rmSync(join(folder, file))
}

async function compressPage(into) {
  const texts = filesIn(`${into}/public`).filter((file) => /\.(js|css|svg)$/.test(file) && !existsSync(`${file}.br`))
  const quality = { params: { [constants.BROTLI_PARAM_QUALITY]: 9 } }
  // A few at once: hundreds together take more memory than a small machine has.
  const lane = async () => {
    for (let file = texts.pop(); file; file = texts.pop())
      writeFileSync(`${file}.br`, await compress(readFileSync(file), quality))
  }
  await Promise.all([lane(), lane(), lane(), lane()])
}

async function buildServer(into, tag) {
  await esbuild.build({
    absWorkingDir: root,
    entryPoints: ['server/main.ts'],
    outfile: `${into}/server.js`,
    bundle: true,
    platform: 'node',
    target: 'node20',
    format: 'esm',
    sourcemap: 'linked',
    define: { CLIENT_BUILD: JSON.stringify(tag) },
    logLevel: 'error',
    // Packages that look for files beside themselves find them under packages/.
    banner: {
      js: `import { createRequire } from 'node:module'
const require = createRequire(import.meta.url), __dirname = import.meta.dirname + '/packages/own'`,
    },
  })
  cpSync(`${root}node_modules/bcrypt/prebuilds`, `${into}/packages/own/prebuilds`, { recursive: true })
  cpSync(`${root}node_modules/socket.io/client-dist`, `${into}/packages/client-dist`, { recursive: true })
  const { name, version } = JSON.parse(read(`${root}package.json`))
  writeFileSync(
    `${into}/package.json`,
    `${JSON.stringify({ name, version, private: true, type: 'module' }, null, 2)}\n`,
  )
  writeFileSync(`${into}/version.json`, `${JSON.stringify({ version }, null, 2)}\n`)
  for (const file of ['README.md', 'CHANGELOG.md']) if (existsSync(root + file)) cpSync(root + file, `${into}/${file}`)
}

/** Builds what changed since the last build into that folder. `samples` adds the page of all primitives. */
export async function build(into, { samples = false } = {}) {
  const packages = [
    'package-lock.json',
    'scripts/build.js',
    'scripts/after-app.js',
    'scripts/build-desktop.js',
    'scripts/build-game-center.js',
    'scripts/assemble.js',
  ]
    .map((file) => read(root + file))
    .join('')
  const page = fingerprint(['common', 'client', 'public'], packages + defaultServers() + samples)
  const server = fingerprint(
    ['common', 'server', 'desktop'],
    packages + read(`${root}package.json`) + read(`${root}CHANGELOG.md`) + page,
  )
  const record = `${into}/build.json`
  const last = JSON.parse(read(record) || '{}')
  if (last.server === server && existsSync(`${into}/server.js`)) return last

  mkdirSync(`${into}/public`, { recursive: true })
  const next = { ...last, server }
  if (last.page !== page) {
    next.page = page
    next.tag = nextTag(last.tag)
    for (const file of filesIn(`${into}/public`)) if (file.endsWith('.br') && !HASHED.test(file)) rmSync(file)
    next.chunks = await buildPage(into, next.tag, { samples })
    cpSync(`${root}public`, `${into}/public`, { recursive: true })
    dropOldChunks(into, [...next.chunks, ...(last.chunks ?? [])])
    await compressPage(into)
  }
  await buildServer(into, next.tag)
  await buildDesktop(into)
  writeFileSync(record, `${JSON.stringify(next, null, 2)}\n`)
  return next
}
