/** Tells the founder at once when a co-owner proposes someone. */
import { toast } from '../../page/notices.ts'
import { hear } from '../../page/socket.ts'

export const followProposals = () =>
  hear('coowner_request', ({ requestedBy, username }) =>
    toast(`👑 ${requestedBy || 'A co-owner'} wants ${username || 'someone'} as co-owner — approve in Settings → Team`),
  )
