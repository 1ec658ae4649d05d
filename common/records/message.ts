/** Messages, and the direct conversations that hold them beside the guilds' channels. */

export interface Attachment {
  url: string
  name: string
  size: number
  mime: string
}

export interface Reaction {
  emoji: string
  userIds: string[]
}

export interface Message {
  id: string
  /** A guild channel or a direct conversation. */
  channelId: string
  authorId: string
  content: string
  createdAt: string
  editedAt: string | null
  replyTo: string | null
  threadParent: string | null
  attachments: Attachment[]
  embeds: object[]
  reactions: Reaction[]
  pinned: boolean
  poll: object | null
  /** Written by someone in quarantine: only moderators and the author read it. */
  quar?: boolean
}

export interface DmChannel {
  id: string
  name: string | null
  isGroup: boolean
  memberIds: string[]
  pinnedIds: string[]
  createdAt: string
}

export interface Friendship {
  id: string
  /** Who asked. */
  userId: string
  friendId: string
  status: 'pending' | 'accepted'
  note?: string
}
