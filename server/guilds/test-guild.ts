/** A guild for a test: its owner, a member, someone outside it, and one of the world's staff, who is outside it too. */
import type { Permission } from '../../common/permissions.ts'
import { guildById } from '../core/look-ups.ts'
import { type Member, openTestWorld } from '../test-world.ts'

export async function openTestGuild(template = 'blank') {
  const world = await openTestWorld()
  // The first person in a world is its founder.
  const staff = await world.member('staff')
  const [owner, member, outsider] = await Promise.all(['owner', 'member', 'outsider'].map(world.member))
  if (!owner || !member || !outsider) throw new Error('Somebody is missing')
  const { body } = await owner.post('/api/guilds', { name: 'Den', template })
  const { id, invite }: { id: string; invite: string } = body.guild
  const path = `/api/guilds/${id}`
  await member.post(`/api/guilds/join/${invite}`)

  return {
    ...{ world, staff, owner, member, outsider, id, invite, path },
    /** What the store holds of the guild now. */
    get record() {
      return guildById(world, id) ?? raise('The guild is gone')
    },
    /** Gives someone one new role with these permissions, and no other. */
    async empower({ id: userId }: Member, ...perms: Permission[]): Promise<string> {
      const { role } = (await owner.post(`${path}/roles`, { name: perms.join(' '), perms })).body
      await owner.post(`${path}/members/${userId}/roles`, { roles: [role.id] })
      return role.id
    },
  }
}

function raise(words: string): never {
  throw new Error(words)
}
