/** What the world itself has to tell someone, wherever they are: in a conversation, on their devices, and by mail. */
import { userById } from '../core/look-ups.ts'
import { remove } from '../core/records.ts'
import type { World } from '../core/world.ts'
import { sendMail } from '../people/mail.ts'
import { pushTo } from '../people/push.ts'
import { HELPER, say } from './create.ts'
import { ensureDm } from './dms.ts'

function tellPerson(world: World, userId: string, subject: string, text: string) {
  const user = userById(world, userId)
  if (!user || user.bot) return
  const dm = ensureDm(world, userId, HELPER)
  // Whoever had closed the conversation sees it again.
  remove(world.store.dmHides, (hidden) => hidden.dmId === dm.id)
  say(world, dm.id, text)
  pushTo(world, userId, subject, text, 'dm')
  if (user.email) void sendMail(world, user.email, subject, text)
}

export function notices(world: World) {
  world.when('hostTold', ({ userIds, subject, text }) => {
    for (const userId of userIds) tellPerson(world, userId, subject, text)
  })
}
