/** Navigation: the rail, the sidebar of the open guild or of the conversations, and who belongs there. */
import { lastXY } from '../page/menu.ts'
import { onPress } from '../page/press.ts'
import { screen } from '../page/screens.ts'
import { hear } from '../page/socket.ts'
import { S } from '../page/state.ts'
import { view } from '../page/views.ts'
import { openDmWith } from '../places/open.ts'
import { guildView } from './guild-view.ts'
import { chatHead, tabs, updateDocTitle } from './header.ts'
import { dmPeople, home } from './home.ts'
import { memberList, roster } from './members.ts'
import { personCtx } from './person-menu.ts'
import { rail } from './rail.ts'

async function newDm() {
  const { userPicker } = await import('../people/user-picker.ts')
  const people = await userPicker('New DM — pick people')
  if (people.length) await openDmWith(...people)
}

const side = () => (S.activeGuild ? guildView(S.activeGuild) : home())

export function startNavigation() {
  view('#guild-rail', rail)
  view('#side-content', side)
  view('#chan-tabs', tabs)
  view('#chat-head', chatHead)
  view('#member-list', () => (S.activeGuild ? memberList() : dmPeople()))
  view('#presence-list', roster)
  screen('new-dm', async () => newDm)
  onPress('[data-prof]', ({ dataset }) => personCtx(lastXY.x, lastXY.y, dataset.prof ?? ''))
  // The counts are changed by listeners of this event that came before.
  hear('message_create', updateDocTitle)
  addEventListener('focus', updateDocTitle)
}
