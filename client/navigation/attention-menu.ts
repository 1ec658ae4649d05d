/** Choosing how loud a place is. */
import { html } from 'lit-html'
import { choiceModal } from '../page/dialogs.ts'
import type { CtxMenuItem } from '../page/menu.ts'
import { toast } from '../page/notices.ts'
import {
  catNotif,
  effNotif,
  isMuted,
  isPriority,
  LEVEL_NAMES,
  type Level,
  muteLabel,
  notifLabel,
  setCatNotif,
  setMute,
  setNotif,
  setPriority,
  setSnooze,
  snoozedUntil,
} from '../places/attention.ts'

const MINUTE = 60_000
/**
 * Values are milliseconds, 15 minutes being 900,000; -1 stands for a mute without an end.
 */
const DURATIONS = [
  { label: 'For 15 Minutes', value: 15 * MINUTE },
  { label: 'For 1 Hour', value: 60 * MINUTE },
  { label: 'For 8 Hours', value: 480 * MINUTE },
  { label: 'For 24 Hours', value: 1_440 * MINUTE },
  { label: 'Until I turn it back on', value: -1 },
]
const LEVELS = (['all', 'mentions', 'nothing'] as const).map((value) => ({ label: LEVEL_NAMES[value], value }))

/**
 * Unmuting happens at once, while muting first asks for how long. A duration of 0 is what takes a
 * mute away.
 */
async function toggleMute(id: string, name: string) {
  if (isMuted(id)) {
    setMute(id, 0)
    return toast('🔔 Unmuted')
  }
  const ms = await choiceModal(`Mute ${name}`, DURATIONS)
  // Closing the dialog gives null, and the place stays as it was.
  if (ms === null) return
  setMute(id, ms)
  // The label is read after the mute is set, so it tells the new state.
  toast(`🔇 ${muteLabel(id) || 'Muted'}`)
}

async function pickLevel(id: string, name: string) {
  // This choice stores 'default' rather than a level of its own, which is why it isn't among
  // LEVELS: a category's own default is picked from those three alone.
  const usual = { label: `Use Category Default (now: ${LEVEL_NAMES[effNotif(id)]})`, value: 'default' as const }
  const level = await choiceModal<{ label: string; value: Level | 'default' }>(`Notifications ${name}`, [
    usual,
    ...LEVELS,
  ])
  if (!level) return
  setNotif(id, level)
  // Read again after the change, so that the notice names what now applies.
  toast(html`🔔 Notifications → <b>${notifLabel(id)}</b>`)
}

/** For a channel or a conversation. */
export const loudness = (id: string, name: string, mute = 'Mute', notifications = 'Notifications…'): CtxMenuItem[] => [
  {
    icon: isMuted(id) ? '🔔' : '🔇',
    label: isMuted(id) ? `${muteLabel(id)} (tap to unmute)` : mute,
    // Icon and label are fixed when the menu is built, but the click looks again whether the place
    // is muted. A mute that ended while the menu stood open therefore leads to the question of how
    // long.
    fn: () => toggleMute(id, name),
  },
  { icon: '🔔', label: `${notifications} (now: ${notifLabel(id)})`, fn: () => pickLevel(id, name) },
]

/**
 * Sets the level for a category of one server, not for a single channel. Without a choice nothing
 * changes.
 */
async function pickCategory(guildId: string, category: string) {
  const level = await choiceModal(`Category default: ${category}`, LEVELS)
  if (!level) return
  setCatNotif(guildId, category, level)
  toast(html`🔔 <b>${category}</b> default → <b>${LEVEL_NAMES[level]}</b>`)
}

export const categoryLoudness = (guildId: string, category: string): CtxMenuItem => ({
  icon: '🔔',
  label: `Notification default… (now: ${LEVEL_NAMES[catNotif(guildId, category)]})`,
  fn: () => pickCategory(guildId, category),
})

/**
 * Eight hours, or 28,800,000 ms. The words "8h" in the menu and its notice are written out by hand
 * and must change along with it.
 */
const NIGHT = 480 * MINUTE

/** For someone: always heard, or not for a while. */
export function personLoudness(userId: string): CtxMenuItem[] {
  // Both states are read once, when the menu is built. Labels, actions and notices all rest on
  // them, so a click does what its label said even if the state has changed since.
  const [close, snoozed] = [isPriority(userId), snoozedUntil(userId)]
  const prefer = () => {
    setPriority(userId, !close)
    toast(close ? 'Priority off — normal alerts' : '⭐ Priority on — always notified for them')
  }
  const snooze = () => {
    setSnooze(userId, snoozed ? 0 : NIGHT)
    toast(snoozed ? '⏰ Unsnoozed' : '😴 Snoozed for 8h — their mentions stay quiet')
  }
  return [
    { icon: '💤', label: snoozed ? 'Unsnooze' : 'Snooze mentions 8h', fn: snooze },
    {
      icon: '⭐',
      label: close ? 'Unprioritize (normal alerts)' : 'Priority alerts (bypass mute + snooze)',
      fn: prefer,
    },
  ]
}
