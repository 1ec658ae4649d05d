/** What can be done with a guild, offered by a right-click on the rail and by its banner. */
import { html } from 'lit-html'
import { Drama } from 'lucide'
import type { GuildView } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'
import { choiceModal, confirmModal, inputModal } from '../page/dialogs.ts'
import { icon } from '../page/icons.ts'
import { attempt, copyText, toast } from '../page/notices.ts'
import { openScreen } from '../page/screens.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { isAddress } from '../people/worn.ts'
import { guildSound, setGuildSound } from '../places/attention.ts'
import { keepGuilds, refreshGuilds } from '../places/lists.ts'
import { openGuild } from '../places/open.ts'
import { guildCan } from '../places/rights.ts'
import { markRead } from '../places/unread.ts'
import { offer } from './context-menu.ts'
import { changeRail, railPrefs, toggled } from './rail-prefs.ts'

/**
 * Built in two steps: the menu binds the guild when it opens, and the inner function runs on the
 * click. One repaint after the loop covers all the channels, so markRead is not followed by a
 * redraw for each of them.
 */
const readGuild = (guild: GuildView) => () => {
  for (const { id } of guild.channels) markRead(id)
  repaint()
  toast('✅ Server marked read')
}

/**
 * Nothing changes until the person confirms and the DELETE has answered. Cancelling or a failed
 * call returns early, and the guild stays in the list.
 */
export async function leaveGuild(guild: GuildView) {
  // Begins with a space because it is set right after the question mark in the dialog; for anyone
  // but the owner nothing is added.
  const owned = guild.ownerId === S.user?.id ? ' You own it — ownership passes to the oldest member.' : ''
  if (!(await confirmModal('Leave server?', html`Leave <b>${guild.name}</b>?${owned}`, 'Leave'))) return
  const answer = await attempt(() => api<{ deleted?: boolean }>('DELETE', path`/api/guilds/${guild.id}/members/@me`))
  if (!answer) return
  toast(answer.deleted ? '🗑️ Server deleted (you were the last member)' : '🚪 Left server')
  // S.guilds is read only now, after both waits, so whatever changed in the list while the dialog
  // stood open is kept and just this guild is taken out.
  await keepGuilds(S.guilds.filter(({ id }) => id !== guild.id))
}

/**
 * The copy is made by the server; here the person confirms, the request goes out with the messages
 * included, and the list is fetched again to show the result.
 */
async function clone(guild: GuildView) {
  const words = html`Copy <b>${guild.name}</b> (roles, channels, bots, automod + recent messages) into a new private server.`
  if (!(await confirmModal('Clone server?', words, 'Clone'))) return
  const answer = await attempt(() =>
    api<{ guild?: GuildView }>('POST', path`/api/guilds/${guild.id}/clone`, { withMessages: true }),
  )
  if (!answer) return
  // The clone exists by now, so a failed refresh is swallowed: the person still hears that it
  // worked, though the rail may show it later.
  await refreshGuilds().catch(() => {})
  toast(html`🐑 Cloned → <b>${answer.guild?.name ?? 'new server'}</b>`)
}

/** For the founder: another member becomes the host, and pays for it. */
async function sellBack(guild: GuildView) {
  // The price has to be known before the first question, since both dialogs quote it. If it can't
  // be fetched, nothing is asked.
  const answer = await attempt(() =>
    api<{ debt?: number; amount?: number }>('GET', path`/api/guilds/${guild.id}/hosting`),
  )
  if (!answer) return
  // A missing debt or amount counts as 0. A debt of 1200 and an amount of 300 give 1500, written
  // with the separators of the person's locale.
  const price = `💎${((answer.debt ?? 0) + (answer.amount ?? 0)).toLocaleString()}`
  const ask = `Sell ${guild.name} to a member for ${price} (debt + a month)? Enter their username:`
  // A cancelled dialog and a name of nothing but spaces both end up falsy here and stop the sale.
  const to = (await inputModal('Sell back hosting', ask))?.trim()
  if (!to) return
  const words = html`Transfer host of <b>${guild.name}</b> to <b>${to}</b> for <b>${price}</b>?`
  if (!(await confirmModal('Confirm sell-back?', words, 'Sell it'))) return
  // Only the username is sent. The price in the dialogs is what was read a moment earlier, and it
  // is not part of the request.
  if (!(await attempt(() => api('POST', path`/api/guilds/${guild.id}/sellback`, { to })))) return
  await refreshGuilds().catch(() => {})
  toast(html`💰 Sold back — new host <b>${to}</b>`)
}

/**
 * The same steps as sellBack without the price: ask for a name, confirm with that name shown,
 * post, refresh.
 */
async function handBack(guild: GuildView) {
  const ask = `Hand ${guild.name} to a member FREE (debt forgiven)? Enter their username:`
  const to = (await inputModal('Grace hand-back', ask))?.trim()
  if (!to) return
  const words = html`Give host of <b>${guild.name}</b> to <b>${to}</b>, fees waived?`
  if (!(await confirmModal('Confirm hand-back?', words, 'Hand back'))) return
  if (!(await attempt(() => api('POST', path`/api/guilds/${guild.id}/handback`, { to })))) return
  await refreshGuilds().catch(() => {})
  toast(html`🤝 Handed back to <b>${to}</b>`)
}

/**
 * The direction comes from the raidLock that the guild had when its menu was drawn: a locked guild
 * is released, an unlocked one is locked.
 */
async function toggleLockdown({ id, name, raidLock }: GuildView) {
  const words = html`Lock <b>${name}</b> NOW?<br>Posting locks to mods · joins pause.`
  // Only locking asks first. With raidLock set the condition is false at once, so lifting goes
  // straight to the request.
  if (!raidLock && !(await confirmModal('🚨 RAID PANIC?', words, 'LOCK IT DOWN'))) return
  const change = raidLock ? { off: true } : { level: 3 }
  const answer = await attempt(() =>
    api<Pick<GuildView, 'raidLock' | 'raidLevel'>>('POST', path`/api/guilds/${id}/raidlock`, change),
  )
  if (!answer) return
  const { raidLock: locked, raidLevel } = answer
  // The answer is written into the state before the refresh, so the new lock is kept even if that
  // refresh fails. The guild is replaced by a copy and the others stay the same objects.
  S.guilds = S.guilds.map((own) => (own.id === id ? { ...own, raidLock: locked, raidLevel } : own))
  // Chosen by the raidLock that the server answered with, not by what was asked for.
  toast(locked ? '🚨 LOCKDOWN at level 3 — mods only' : '✅ Lockdown lifted')
  await refreshGuilds().catch(() => {})
}

const SOUNDS = ['default', 'blip', 'chime', 'deep', 'silent'] as const
/**
 * Makes a label of a value: 'chime' becomes 'Chime'. The value itself stays in small letters.
 */
const capital = (word: string) => word.charAt(0).toUpperCase() + word.slice(1)

async function chooseSound({ id, name }: GuildView) {
  const options = SOUNDS.map((value) => ({ label: capital(value), value }))
  const sound = await choiceModal(`Notification sound — ${name}`, options)
  if (!sound) return
  // 'default' is not passed on as a name. The menu shows that word again whenever guildSound gives
  // back nothing.
  setGuildSound(id, sound === 'default' ? '' : sound)
  toast(html`🔔 <b>${name}</b> sound → <b>${sound}</b>`)
}

/** Opens a screen that speaks of the open guild. */
const inside =
  (guild: GuildView, name: string, ...details: string[]) =>
  async () => {
    // Awaited first, because screens such as the settings are opened without an id and depend on
    // which guild is open.
    await openGuild(guild.id)
    openScreen(name, ...details)
  }

/** A look of one's own on the rail; an empty one gives way to the guild's. */
async function dress({ id, name }: GuildView, part: 'color' | 'img') {
  // A guild that was never dressed has no entry in custom, hence the optional step; the picker
  // then starts without a current look.
  const current = railPrefs().custom[id]?.[part]
  // Each picker is loaded only when it is wanted, so opening the menu does not bring in either of
  // them.
  const chosen = await (part === 'color'
    ? (await import('./look-pickers.ts')).colorModal(`Rail color — ${name}`, current)
    : (await import('./picture-picker.ts')).pictureModal(`Rail picture — ${name}`, current))
  // Only null means that the person backed out. An empty choice must get past this line, as it is
  // the way to drop one's own look.
  if (chosen === null) return
  // A color is taken as it comes; a picture has to pass isAddress, or the entry is blanked
  // instead.
  const fits = part === 'color' || isAddress(chosen)
  changeRail(({ custom }) => {
    // The old entry is spread first, so a new color leaves the chosen picture in place, and the
    // other way round.
    custom[id] = { ...custom[id], [part]: fits ? chosen : '' }
  })
}

/**
 * Preferences and rights are read once, as the menu opens, and fix its labels and entries. An
 * entry whose condition fails is left in the list as false, which offer is handed along with the
 * rest.
 */
export function guildCtx(x: number, y: number, guild: GuildView) {
  const { fav, hidden } = railPrefs()
  const { id } = guild
  const isHidden = hidden.includes(id)
  const hide = () => {
    // isHidden was read before this change, so the message after it tells the opposite of the old
    // state.
    changeRail((prefs) => (prefs.hidden = toggled(prefs.hidden, id)))
    toast(isHidden ? 'Server shown' : 'Server hidden — right-click the rail to bring it back')
  }
  offer(x, y, [
    {
      icon: '⭐',
      label: fav.includes(id) ? 'Unfavorite' : 'Favorite (pin to top)',
      // Toggles the prefs that changeRail hands over at the click, not the fav list that was read
      // for the label.
      fn: () => changeRail((prefs) => (prefs.fav = toggled(prefs.fav, id))),
    },
    { icon: isHidden ? '👁️' : '🙈', label: isHidden ? 'Unhide server' : 'Hide server', fn: hide },
    { icon: '🎨', label: 'Change color…', fn: () => dress(guild, 'color') },
    { icon: '🖼️', label: 'Change picture…', fn: () => dress(guild, 'img') },
    { sep: true },
    guildCan(guild, 'MANAGE_GUILD') && { icon: '⚙️', label: 'Server Settings', fn: inside(guild, 'server-settings') },
    guildCan(guild, 'MANAGE_ROLES') && { icon: '🛡️', label: 'Roles…', fn: inside(guild, 'roles') },
    guildCan(guild, 'MANAGE_MESSAGES') && { icon: '🚩', label: 'Moderation…', fn: inside(guild, 'moderation') },
    guildCan(guild, 'MANAGE_CHANNELS') && {
      icon: '➕',
      label: 'Create channel…',
      fn: inside(guild, 'channel-create', 'CHAT'),
    },
    !!S.user?.founder && { icon: '💎', label: 'Sell back hosting…', fn: () => sellBack(guild) },
    !!S.user?.founder && { icon: '🎁', label: 'Hand back free (waive)…', fn: () => handBack(guild) },
    guildCan(guild, 'MANAGE_MESSAGES') && {
      icon: icon('warning'),
      label: guild.raidLock ? 'Stand down (lift raid lock)' : 'RAID PANIC (lockdown now)',
      danger: !guild.raidLock,
      fn: () => toggleLockdown(guild),
    },
    {
      icon: '🔔',
      label: `Notification sound… (now: ${guildSound(id) || 'default'})`,
      fn: () => chooseSound(guild),
    },
    (guild.ownerId === S.user?.id || !!S.user?.founder) && {
      icon: '📋',
      label: 'Clone server…',
      fn: () => clone(guild),
    },
    { icon: icon(Drama), label: 'My server profile…', fn: () => openScreen('server-profile', id) },
    { icon: '🛡️', label: 'Safety Center…', fn: () => openScreen('safety-center', id) },
    { icon: '📨', label: 'Copy Invite Link', fn: inside(guild, 'invite') },
    { icon: '🆔', label: 'Copy ID', fn: () => copyText(id, 'Server ID copied') },
    { icon: '✅', label: 'Mark Server Read', fn: readGuild(guild) },
    { sep: true },
    { icon: '🚪', label: 'Leave Server', danger: true, fn: () => leaveGuild(guild) },
  ])
}
