/** What a server is called, and how it presents itself. */
import { html } from 'lit-html'
import { api, path } from '../page/api.ts'
import { closeButton, dialog } from '../page/dialogs.ts'
import { toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { refreshGuilds } from '../places/lists.ts'

export function openServerSettings() {
  const guild = S.activeGuild
  if (!guild) return
  const content = () => html`
    <h2>Server settings</h2>
    <label class="field"><span>Server name</span><input id="ss-name" name="name" maxlength="40" autocomplete="off" .defaultValue=${guild.name}></label>
    <label class="field"><span>Icon emoji (e.g. ⚡)</span><input id="ss-icon" name="icon" maxlength="8" autocomplete="off" .defaultValue=${guild.icon}></label>
    <label class="field"><span>Description</span><textarea id="ss-desc" name="description" rows="3" maxlength="300" .defaultValue=${guild.description}></textarea></label>
    <label class="choice"><input type="checkbox" class="switch" id="ss-discover" name="discoverable" ?checked=${guild.discoverable}>Discovery</label>
    <footer>${closeButton('server-modal')}<button class="main">Save</button></footer>`
  return dialog('server-modal', content, async (data) => {
    await api('PATCH', path`/api/guilds/${guild.id}`, {
      ...Object.fromEntries(data),
      discoverable: data.has('discoverable'),
    })
    await refreshGuilds().catch(() => {})
    toast('Saved')
  })
}
