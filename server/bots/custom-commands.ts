/** Commands that a guild teaches the helper: `!word`, and what it says then. */
import type { Guild } from '../../common/records/guild.ts'
import type { User } from '../../common/records/user.ts'
import { refuse } from '../core/http.ts'
import { uid } from '../core/ids.ts'
import { fields, flag, raw, text } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { managedGuild } from '../guilds/channels.ts'
import { joinedGuild } from '../guilds/permissions.ts'
import { HELPER } from '../messages/create.ts'
import { isStaff } from '../people/staff.ts'
import { isWithin, scopeOf } from './installing.ts'
import { postAsBot, type Written } from './speaking.ts'

interface CustomCommand {
  id: string
  /** Without the mark before it. */
  trigger: string
  /**
   * Stored as typed, with its placeholders; they are filled in anew at each use, so the member
   * count and the date are current.
   */
  response: string
  /** Where it works; everywhere when empty. */
  channels: string[]
  /** Only for those who run the world. */
  staffOnly: boolean
  /** As what the helper answers. */
  name: string
  /**
   * Set when the command is made; one where it is false is passed over as if it didn't exist.
   */
  enabled: boolean
  by: string
}

declare module '../../common/records/guild.ts' {
  interface Guild {
    customCmds?: CustomCommand[]
  }
}

/**
 * Per guild; the 26th command is refused.
 */
const MOST = 25

/** Writes out what stands for the person, the guild and the day. */
export function filled(guild: Guild, author: User, answer: string) {
  // The keys are in lower case, as the look-up below needs them.
  const values: Readonly<Record<string, string>> = {
    user: `<@${author.id}>`,
    username: author.username || 'friend',
    server: guild.name || 'this server',
    members: String(guild.members.length),
    date: new Date().toLocaleDateString(),
  }
  // The cut comes before the filling, so the result can be longer than 1,000 signs. Capitals in a
  // placeholder don't matter: in a guild of 7, '{User}, we are {MEMBERS}' becomes the author's
  // mention and ', we are 7'. It is a single pass, so a guild named '{user}' is written out just
  // like that.
  return answer
    .slice(0, 1_000)
    .replace(/\{(user|username|server|members|date)\}/gi, (typed, name: string) => values[name.toLowerCase()] ?? typed)
}

export function runCustomCmds({ world, guild, message, author, text: typed }: Written) {
  // The mark has to be the very first sign: '!Rules please' gives 'rules', while 'see !rules'
  // gives an empty word. That finds no command, since none is stored with an empty trigger.
  const [, word = ''] = /^!(\S+)/.exec(typed.toLowerCase()) ?? []
  const command = guild.customCmds?.find(({ enabled, trigger }) => enabled && trigger === word)
  if (!command || author.bot || !isWithin(command.channels, message.channelId)) return false
  // No refusal is posted; false leaves the message to whatever the caller tries next.
  if (command.staffOnly && !isStaff(world, author.id)) return false
  const words = filled(guild, author, command.response)
  postAsBot(world, HELPER, message.channelId, words, message.id, command.name || `!${word}`)
  return true
}

export function customCommands(world: World) {
  const { http } = world

  // Who made a command and the name it answers under are left out of the list.
  http.get('/api/guilds/:id/commands', ({ me, params }) => ({
    commands: (joinedGuild(world, me, params.id).customCmds ?? []).map(({ by, name, ...command }) => command),
  }))

  http.post('/api/guilds/:id/commands', ({ me, params, body }) => {
    const guild = managedGuild(world, me, params.id)
    const given = fields(body)
    const { customCmds: all = [] } = guild
    if (all.length >= MOST) refuse(422, `command cap reached (${MOST})`)
    // Whatever is not a plain letter, digit, underscore or hyphen goes, the mark and spaces
    // included: '!Hello World' is stored as 'helloworld'. The cut to 20 comes last, so dropped
    // signs don't count.
    const trigger = raw(given.trigger, 200)
      .toLowerCase()
      .replace(/[^a-z0-9_-]/g, '')
      .slice(0, 20)
    const response = text(given.response, 500)
    if (!trigger || !response) refuse(400, 'trigger (letters/numbers) + response required')
    // Compared in the cleaned form, so '!Rules' clashes with 'rules'. A second command of the same
    // trigger would never be reached, because the search stops at the first.
    if (all.some((own) => own.trigger === trigger)) refuse(409, 'that trigger already exists here')
    const command: CustomCommand = {
      ...{ id: uid('cc'), trigger, response, channels: scopeOf(guild, given.channels, 20) },
      ...{ staffOnly: flag(given.staffOnly), name: text(given.name, 40) || `!${trigger}`, enabled: true, by: me.id },
    }
    guild.customCmds = [...all, command]
    world.save()
    return { ok: true, command: { id: command.id, trigger } }
  })

  http.delete('/api/guilds/:id/commands/:cid', ({ me, params }) => {
    // The right is tested first; an unknown id then changes nothing and is still answered with ok.
    const guild = managedGuild(world, me, params.id)
    guild.customCmds = guild.customCmds?.filter(({ id }) => id !== params.cid)
    world.save()
    return { ok: true }
  })
}
