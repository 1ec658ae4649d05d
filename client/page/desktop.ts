/** What the desktop application offers to the page that it shows; absent in browsers. */
import type { Bridge } from '../../common/bridge.ts'

export type { RomHandoff, ServerStatus, UpdateProgress, WidgetContext } from '../../common/bridge.ts'

/**
 * Only var makes these names typed properties of globalThis; let or const would not. Since each
 * may be undefined, callers must test for it before use.
 */
declare global {
  var brimlakeDesktop: Bridge['brimlakeDesktop'] | undefined
  var brimlakeWorld: Partial<Bridge['brimlakeWorld']> | undefined
  var brimlakeServer: Bridge['brimlakeServer'] | undefined
  var brimlakeGames: Partial<Bridge['brimlakeGames']> | undefined
  var brimlakeNative: Bridge['brimlakeNative'] | undefined
  var brimlakeWidget: Bridge['brimlakeWidget'] | undefined
  var brimlakeCapture: Bridge['brimlakeCapture'] | undefined
  var brimlakeAlerts: Partial<Bridge['brimlakeAlerts']> | undefined
  // Partial means that single members may be absent even when the object is there, so
  // desktopAutoSync tests for apply itself.
  var brimlakeClientUpdate: Partial<Bridge['brimlakeClientUpdate']> | undefined
  var brimlakeRetro: Bridge['brimlakeRetro'] | undefined
  var brimlakeOpenWindow: Bridge['brimlakeOpenWindow'] | undefined
}

/**
 * Read anew at each call, so the result may be undefined, as in a browser.
 */
export const desktopAlerts = () => globalThis.brimlakeAlerts
