/** Changing what this device remembers of look and behaviour: one record, always kept whole. */
import { announce } from './announce.ts'
import { type ClientSettings, S } from './state.ts'
import { lsSet } from './storage.ts'
import { repaint } from './views.ts'

declare module './announce.ts' {
  interface PageEvents {
    /** The record says something else now, which the page is to follow. */
    settingsChanged: object
  }
}

export const saveSettings = () => lsSet('bm_settings', JSON.stringify(S.settings))

/** What someone chooses takes the place of what they try on. */
export function chooseOver(part: keyof typeof S.tried, change: object) {
  const left = Object.entries(S.tried[part] ?? {}).filter(([key]) => !(key in change))
  S.tried = { ...S.tried, [part]: Object.fromEntries(left) }
}

export function changeSettings(change: Partial<ClientSettings>) {
  chooseOver('settings', change)
  S.settings = { ...S.settings, ...change }
  saveSettings()
  announce('settingsChanged', {})
  repaint()
}

/** Whether things should keep still, as the person or their device asks. */
export const isStill = () => !!S.settings.motion || matchMedia('(prefers-reduced-motion: reduce)').matches
