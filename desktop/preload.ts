/** The bridge script: a runtime loads it ahead of each page that may use the computer. */
import { bridgeObjects, type Carrier } from './bridge.ts'

// Written in by the build.
declare const APP_VERSION: string | undefined

const version = typeof APP_VERSION === 'string' ? APP_VERSION : undefined

/** The adapter hands over what carries the words, and the one way to place an object into the page. */
Object.assign(globalThis, {
  placeBrimlakeBridge(carrier: Carrier, place: (name: string, object: unknown) => void) {
    for (const [name, object] of Object.entries(bridgeObjects(carrier, version))) place(name, object)
  },
})
