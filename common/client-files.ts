/** The files of the page that travel from worlds to installed applications, and how versions compare. */

/** Single files, in the order in which worlds list them. */
export const CLIENT_FILES: readonly string[] = [
  'index.html',
  'app.js',
  'styles.css',
  'retro.html',
  'game-overlay.html',
  'mobile.html',
  'landing.html',
  'help.html',
  'manifest.webmanifest',
  'sw.js',
  'mobile-config.js',
  'icon-192.png',
  'icon-512.png',
  'icon-maskable-512.png',
  'robots.txt',
  'sitemap.xml',
  // What the pages above load by name.
  'retro.js',
  'retro.css',
  'app.css',
  'game-overlay.js',
  'game-overlay.css',
  'front.js',
  'front.css',
  'icon.svg',
].map((name) => `public/${name}`)

/** Folders with everything in them. */
export const CLIENT_DIRS: readonly string[] = [
  'vendor/emulator',
  'vendor/pocket',
  'lottie',
  'love',
  'roms',
  'cheats',
  // The page's own parts.
  'chunks',
  'assets',
  'sounds',
  'gifs',
].map((name) => `public/${name}/`)

/** Whether a path is one of the page's files, written plainly: nothing else may be replaced by an update. */
export const clientUpdateOk = (path: string) =>
  !/[\\:\0]|(^|\/)(\.{0,2})(\/|$)/.test(path) &&
  (CLIENT_FILES.includes(path) || CLIENT_DIRS.some((folder) => path.startsWith(folder)))

const numbers = (text: string) => text.split(/[.-]/).map((part) => Number(/^\d+/.exec(part)?.[0] ?? 0))

/** Compares versions, or tags of builds, number by number: -1, 0 or 1. What is missing counts as 0. */
export function cmpBuild(a: string, b: string) {
  const [left, right] = [numbers(a), numbers(b)]
  for (let at = 0; at < Math.max(left.length, right.length); at++) {
    const by = (left[at] ?? 0) - (right[at] ?? 0)
    if (by) return Math.sign(by)
  }
  return 0
}
