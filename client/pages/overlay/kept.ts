/** How someone likes the window over their game. */
import { jparse, lsGet, lsSet } from '../../page/storage.ts'

const KEY = 'bm_widget'

export interface WidgetSettings {
  /** Where it stands on the screen. */
  dock: string
  /** How solid its ground is, in percent. */
  op: number
  /** Of the text; empty for the usual one. */
  color: string
  glow: boolean
  glowc: string
  top: boolean
  mode: 'simple' | 'enhanced'
  /** Which copy of a video plays. */
  vq: '144p' | '240p' | 'orig' | 'off'
  /** When the last conversation was handed over that it followed. */
  _ctxAt?: number
}

const DEFAULTS: WidgetSettings = {
  ...{ dock: 'bl', op: 92, color: '', glow: true, glowc: '#00e5ff', top: true, mode: 'simple', vq: '144p' },
}

export const kept: WidgetSettings = { ...DEFAULTS, ...jparse<Partial<WidgetSettings>>(lsGet(KEY), {}) }

export function keep(change: Partial<WidgetSettings>) {
  Object.assign(kept, change)
  lsSet(KEY, JSON.stringify(kept))
}
