/** What the desktop application offers to the page that it shows; absent in browsers. */
import type { Status } from '../../common/records/user.ts'

interface BrimlakeAlerts {
  /** A notice of the system, which also calls from the taskbar. */
  notify?(notice: { title: string; body: string }): void
  /** How much waits: the tray and the taskbar show it. */
  unread?(count: number): void
  /** The person is here: the taskbar may rest. */
  read?(): void
  mic?(state: { muted: boolean; inCall: boolean }): void
  /** Buttons of the taskbar and keys that work everywhere. */
  onThumb?(run: (action: string) => void): void
  /** The tray's menu. */
  onUi?(run: (action: string, status?: Status) => void): void
}

declare global {
  var brimlakeAlerts: BrimlakeAlerts | undefined
}

export const desktopAlerts = () => globalThis.brimlakeAlerts
