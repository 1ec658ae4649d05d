/** The other one of two friends. */
import type { Friendship } from '../../common/records/message.ts'
import { S } from '../page/state.ts'

export const otherOf = ({ userId, friendId }: Friendship) => (userId === S.user?.id ? friendId : userId)

/**
 * Undefined when no entry in S.friends pairs this person with the one who is signed in.
 */
export const friendship = (userId: string) => S.friends.find((own) => otherOf(own) === userId)
