/** Reminders that this device keeps: set, listed and taken back by commands. */
import { html } from 'lit-html'
import { keptFor } from '../page/kept.ts'
import { toast } from '../page/notices.ts'
import { ent } from '../page/state.ts'
import { notifySystem } from '../places/alerts.ts'
import { clearComposer } from './drafts.ts'
import { newId, timed, whenOf, without } from './when.ts'

interface LocalReminder {
  id: string
  /** When it fires next, in epoch milliseconds. */
  at: number
  text: string
  repeat: 'daily' | null
  /** HH:MM for one that repeats. */
  time: string
  /** The day on which that one fired last. */
  lastFired?: string
}

const LONGEST = 200
const CAPS = [0, 5, 20] as const

const reminders = keptFor<readonly LocalReminder[]>('bm_reminders', [])

const remTierCli = () => (ent().includes('rem_t2') ? 2 : ent().includes('rem_t1') ? 1 : 0)

const when = ({ at, time }: LocalReminder) => whenOf({ at, daily: time || null })

function list() {
  const all = reminders.read()
  if (!all.length) return toast('⏰ No reminders — /remind 10m call mom')
  toast(html`⏰ <b>Reminders:</b>${all.map((own, i) => html`<br>${i + 1}. ${own.text} — ${when(own)}`)}`)
}

function drop(number: string) {
  const all = reminders.read()
  const others = without(all, number)
  if (others.length === all.length) return toast(`⚠️ No reminder #${number}`)
  reminders.write(others)
  toast('⏰ Reminder removed')
}

function set(typed: string) {
  const all = reminders.read()
  const tier = remTierCli()
  const cap = CAPS[tier]
  if (all.length >= cap) return toast(`⏰ Reminder list full (${cap}) — /unremind N to free one`)
  const wanted = timed(typed)
  if (!wanted) return toast('⏰ Use: /remind 10m call mom · 2h quest · 1d party · (T2: daily 09:00 standup)')
  const { at, daily } = wanted
  if (daily && tier < 2) return toast('⏰ Daily repeats need Reminders Tier 2')
  const text = wanted.text.slice(0, LONGEST)
  const reminder: LocalReminder = { id: newId(), at, text, repeat: daily ? 'daily' : null, time: daily ?? '' }
  if (!reminders.write([...all, reminder])) return toast('⚠️ This browser has no room to keep it')
  toast(html`⏰ Reminder set: <b>${text}</b> — ${when(reminder)}`)
}

/** Takes a typed text that is a command for reminders. Without the perk, a guild's bot may answer it. */
export function handleRemindCommand(typed: string) {
  const text = typed.trim()
  const [, command, rest = ''] = /^\/(reminders$|(?:un)?remind\s)(.*)$/s.exec(text) ?? []
  if (!command || !remTierCli()) return false
  clearComposer()
  if (command === 'reminders') list()
  else if (command.startsWith('un')) drop(rest.trim())
  else set(rest)
  return true
}

function fire({ text }: LocalReminder) {
  toast(html`⏰ <b>Reminder:</b> ${text}`)
  notifySystem('Brimlake reminder', text)
}

function nextDay(at: number) {
  const next = new Date(at)
  return next.setDate(next.getDate() + 1)
}

/** Fires what is due. One that repeats does so once a day, however many days were missed. */
export function fireReminders(now = Date.now()) {
  const all = reminders.read()
  const today = new Date(now).toDateString()
  const due = all.filter(({ at, lastFired }) => at <= now && lastFired !== today)
  if (!due.length) return
  const repeats = (own: LocalReminder) => ({ ...own, lastFired: today, at: nextDay(own.at) })
  reminders.write(all.flatMap((own) => (!due.includes(own) ? own : own.repeat ? repeats(own) : [])))
  due.forEach(fire)
}
