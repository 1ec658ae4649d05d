/** Shows the pages of a desktop application without a screen in Chromium, with the bridge that they get there. */
import { readFileSync } from 'node:fs'
import type { BrowserContext, Page } from 'playwright-core'
import type { Headless, HeadlessWindow, PageHost } from '../desktop/runtime/headless.ts'

/** Runs in the page ahead of the bridge script: what it invokes and what it listens to. */
const CARRIER = `
  const listeners = {}
  globalThis.hearShell = (channel, values) => (listeners[channel] ?? []).forEach((run) => run(...values))
  const carrier = {
    invoke: (channel, ...values) => askShell(channel, values),
    listen: (channel, run) => (listeners[channel] ??= []).push(run),
  }`

/**
 * Keeps one browser page for each window of the headless desktop. The desktop comes as a function
 * because it is built with this host and doesn't exist yet when the host is made.
 */
export function chromiumHost(context: BrowserContext, appRoot: string, desktop: () => Headless) {
  const pages = new Map<HeadlessWindow, Page>()
  const bridge = readFileSync(`${appRoot}/desktop/preload.js`, 'utf8')

  async function open(window: HeadlessWindow) {
    const page = await context.newPage()
    pages.set(window, page)
    // A window without the bridge stays an ordinary page: it can't call the shell, and what is
    // pushed to it finds no listener function.
    if (!window.options.bridged) return page
    // The address is refreshed on every call, since the page may have navigated by itself since
    // the window was loaded.
    await page.exposeFunction('askShell', (channel: string, values: unknown[]) => {
      window.address = page.url()
      return desktop().ask(window, channel, ...values)
    })
    const place = 'placeBrimlakeBridge(carrier, (name, object) => { globalThis[name] = object })'
    // The outer braces keep the constants of all three parts out of the page's global scope. The
    // carrier must come first, because the last part hands it to the bridge. As an init script
    // this runs again on every load, so a reload keeps the bridge.
    await page.addInitScript(`{ ${CARRIER}\n${bridge}\n${place} }`)
    return page
  }

  const host = (window: HeadlessWindow): PageHost => ({
    async load(address) {
      // Addresses other than http ones open no page at all.
      if (!address.startsWith('http')) return
      await (pages.get(window) ?? (await open(window))).goto(address)
    },
    // Nothing waits for the delivery, and a failure is dropped, as when the page closes or
    // navigates meanwhile.
    push(channel, values) {
      pages
        .get(window)
        ?.evaluate(([channel, values]) => Reflect.get(globalThis, 'hearShell')(channel, values), [
          channel,
          values,
        ] as const)
        .catch(() => {})
    },
    close() {
      pages
        .get(window)
        ?.close()
        .catch(() => {})
    },
  })
  return { host, pageOf: (window: HeadlessWindow | undefined) => (window ? pages.get(window) : undefined) }
}
