/** What the signed-in person may do with a message, as far as the page can tell. */
import { type ClientMessage, S } from '../page/state.ts'
import { guildCan, isStaff } from '../places/rights.ts'

export const isMine = ({ authorId }: ClientMessage) => authorId === S.user?.id

const moderates = () => guildCan(S.activeGuild, 'MANAGE_MESSAGES')

export const canPinMsg = () => isStaff() || !S.activeGuild || moderates()

export const canModMsg = (message: ClientMessage) =>
  isMine(message) || (isStaff(message.authorId) ? isStaff() : isStaff() || (!!S.activeGuild && moderates()))
