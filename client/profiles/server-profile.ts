/** How someone looks in one server instead of everywhere. */
import { html } from 'lit-html'
import type { GuildMember } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'
import { closeButton, dialog } from '../page/dialogs.ts'
import { fieldsOf, written } from '../page/fields.ts'
import { toast } from '../page/notices.ts'
import { guildMember, S } from '../page/state.ts'
import { keepMember } from '../places/events.ts'

const { area, line } = fieldsOf('sp')
const PICTURE = 'https://…png'

export async function openServerProfile(guildId: string) {
  // An id that is not among one's servers falls back to the server now open.
  const guild = S.guilds.find(({ id }) => id === guildId) ?? S.activeGuild
  if (!guild) return toast('Open a server first')
  // Read once on opening. The form starts from this record however often it is painted, and later
  // changes to the stored member do not reach it.
  const own = guildMember(guild.id, S.user?.id ?? '')
  if (!own) return toast('Join this server first')
  // The inputs show snick, savatar, sbanner and sbio, the member's values for this server, while
  // their names are the plain nick, avatar, banner and bio that save reads.
  const content = () => html`
    <h2>🎭 My profile in ${guild.name}</h2>
    <p class="hint">Seen instead of your global profile, in this server only. Host-set nick/avatar still win.</p>
    ${line('nick', 'Server nickname', own.snick, { most: 32, hint: S.user?.username })}
    ${line('avatar', 'Server avatar (image URL, blank = global)', own.savatar, { most: 500, hint: PICTURE })}
    ${line('banner', 'Server banner (image URL, blank = global)', own.sbanner, { most: 500, hint: PICTURE })}
    ${area('bio', 'Server bio (200)', own.sbio, { most: 200 })}
    <footer>${closeButton('server-profile-modal', 'Close')}<button class="main">Save server profile</button></footer>`
  // Handed to dialog to run with the form's data. All four values are sent on each save, changed
  // or not, and the member in the answer is what gets stored.
  const save = async (data: FormData) => {
    const change = Object.fromEntries(['nick', 'avatar', 'banner', 'bio'].map((name) => [name, written(data, name)]))
    const where = path`/api/guilds/${guild.id}/members/me/profile`
    const { member } = await api<{ member: GuildMember }>('POST', where, change)
    keepMember(guild.id, member)
  }
  // The toast depends on what dialog resolves to, so closing without a truthy result says nothing.
  if (await dialog('server-profile-modal', content, save)) toast('🎭 Server profile saved')
  return undefined
}
