/** The first steps, for someone who has no server, no conversation and no picture yet. */
import type { GuildView } from '../../common/records/guild.ts'
import { when } from '../page/announce.ts'
import { api } from '../page/api.ts'
import { choiceModal } from '../page/dialogs.ts'
import { attempt } from '../page/notices.ts'
import { openScreen } from '../page/screens.ts'
import { S } from '../page/state.ts'
import { lsGet, lsSet } from '../page/storage.ts'
import { enterGuild } from '../places/open.ts'

/**
 * Milliseconds between the places being known and the offer, in which the person may already start
 * something; `offer` looks again afterwards.
 */
const LATER = 2_500

async function sayHi() {
  const answer = await attempt(() => api<{ guild: GuildView }>('POST', '/api/guilds/join/voduro'))
  if (answer) await enterGuild(answer.guild)
}

/**
 * Checked twice: before the timer is set, and again in `offer`, since a guild, a conversation or a
 * picture may have arrived during the wait.
 */
const isNew = () => !!S.user && !S.guilds.length && !S.dms.length && !S.user.avatar && !lsGet('bm_check1')

async function offer() {
  // Whoever is busy is asked the next time.
  if (!isNew() || document.querySelector('dialog[open]')) return
  // Written before the choice is shown, so closing it without a pick counts as well. The early
  // return above leaves the mark unset, which keeps the offer open for a later start.
  lsSet('bm_check1', '1')
  const step = await choiceModal('👋 Welcome to Brimlake — 3 quick steps', [
    { label: `${S.user?.avatarColor ? '✅' : '1️⃣'} Set your avatar`, value: () => openScreen('settings', 'profile') },
    { label: '2️⃣ Join Brimlake HQ', value: () => openScreen('discovery') },
    { label: '3️⃣ Say hi in #welcome', value: sayHi },
  ])
  // The pick is itself a function and runs here; a dialog closed without one leaves nothing to
  // call.
  await step?.()
}

export const followFirstSteps = () => when('placesKnown', () => isNew() && setTimeout(offer, LATER))
