// Screens that load later find the app there already. Told so, the bundler keeps the app in a few files,
// instead of cutting it wherever it shares something with one of them. Each screen brings its own styles along.
import { basename } from 'node:path'

const APP = './client/app.ts'
/** What these load may be asked for on the log-in screen, where there is no app yet. */
const BEFORE = /[\\/]client[\\/]page[\\/]/
/** These run beside the page as well, where it can't follow. */
const BESIDE = /-worker\.ts$/

const loadStyle = (
  file,
) => `await new Promise((done) => document.head.append(Object.assign(document.createElement('link'), {
  rel: 'stylesheet', href: new URL(${JSON.stringify(`./${basename(file)}`)}, import.meta.url).href, onload: done, onerror: done })))`

/** `styles` tells the style sheet of a screen by its file. */
export const afterApp = (styles) => ({
  name: 'after-app',
  setup(build) {
    const { absWorkingDir: root } = build.initialOptions
    build.onResolve({ filter: /^\.\.?[\\/].*\.ts$/ }, async ({ kind, path, importer, resolveDir, pluginData }) => {
      if (kind !== 'dynamic-import' || pluginData?.asked || BEFORE.test(importer) || BESIDE.test(path)) return undefined
      const found = await build.resolve(path, { kind, importer, resolveDir, pluginData: { asked: true } })
      return { path: found.path, namespace: 'after-app' }
    })
    build.onLoad({ filter: /.*/, namespace: 'after-app' }, ({ path }) => {
      const style = styles.get(path.slice(root.length).replaceAll('\\', '/'))
      const contents = `import ${JSON.stringify(APP)}\nexport * from ${JSON.stringify(path)}\n${style ? loadStyle(style) : ''}`
      return { contents, resolveDir: root }
    })
  },
})
