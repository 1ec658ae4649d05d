/** Commands that this device answers by itself, and what it does at its time while the page is open. */
import type { SelfUser } from '../../common/records/user.ts'
import { api } from '../page/api.ts'
import { S } from '../page/state.ts'
import { knowSelf } from '../people/own.ts'
import { handleSchedCommand, postScheduled } from './local-schedule.ts'
import { fireReminders, handleRemindCommand } from './reminders.ts'
import { handleSnipCommand } from './snippets.ts'

/** Answers whether the text was a command, which never reaches the conversation. */
export const takeCommand = (typed: string, send: (text: string) => unknown) =>
  handleRemindCommand(typed) || handleSnipCommand(typed, send) || handleSchedCommand(typed)

/** Whoever has several statuses shows another one each hour. */
async function rotateStatus() {
  const { user, token } = S
  const list = user?.statusList ?? []
  const customStatus = list[new Date().getHours() % list.length]
  if (!user || list.length < 2 || customStatus === undefined || customStatus === user.customStatus) return
  knowSelf({ customStatus })
  const answer = await api<{ user: SelfUser }>('PATCH', '/api/auth/me', { customStatus }).catch(() => undefined)
  if (answer && token === S.token) knowSelf(answer.user)
}

const EVERY = 20_000
let ticker = 0

function tick() {
  if (!S.user) return
  rotateStatus()
  postScheduled()
  fireReminders()
}

export function scheduleReminders() {
  clearInterval(ticker)
  ticker = window.setInterval(tick, EVERY)
}
