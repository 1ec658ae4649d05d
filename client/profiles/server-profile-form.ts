/** The names, pictures and words that someone gives themselves in one of their servers. */
import { html, nothing } from 'lit-html'
import { keyed } from 'lit-html/directives/keyed.js'
import type { GuildMember } from '../../common/records/guild.ts'
import { uploadFetch } from '../media/upload.ts'
import { api, path } from '../page/api.ts'
import { fieldsOf, written } from '../page/fields.ts'
import { attempt, toast, wordsOf } from '../page/notices.ts'
import { guildMember, S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { keepMember } from '../places/events.ts'
import { fileButton } from './upload-button.ts'

const { area, line } = fieldsOf('set')

type Shown = Pick<GuildMember, 'nick' | 'avatar' | 'bio' | 'pronouns' | 'status'>

/**
 * Id of the server being edited. It is empty until the form is first painted with at least one
 * server, and save does nothing while it is empty.
 */
let chosen = ''
/** A picture that is sent with the rest, and how this page shows it until then. */
let picked: { file: File; url: string } | undefined

/**
 * Looked up anew on each call, so it follows both a change of server and a member record replaced
 * by keepMember.
 */
const own = () => guildMember(chosen, S.user?.id ?? '')

function drop() {
  // An object URL keeps the file's data alive until it is revoked, so it is released before the
  // only reference to it is lost.
  if (picked) URL.revokeObjectURL(picked.url)
  picked = undefined
  repaint()
}

/**
 * The picked picture was meant for the server chosen before, so it is dropped along with the
 * switch. The repaint in drop then shows the new server's fields.
 */
function choose({ target }: Event) {
  if (target instanceof HTMLSelectElement) chosen = target.value
  drop()
}

function pick(file: File) {
  // Releases the preview of an earlier pick before picked is overwritten.
  drop()
  picked = { file, url: URL.createObjectURL(file) }
  toast('🖼️ Image picked — hit Save server profile to upload + apply')
}

/** Other pages learn of it at their next look. */
async function change(shown: Shown) {
  const where = path`/api/guilds/${chosen}/members/@me`
  const { member } = await api<{ member: Shown }>('PATCH', where, shown)
  const before = own()
  // The answer is laid over the stored record, so properties it leaves out keep their values. With
  // no record for this server there is nothing to update and the answer is not stored.
  if (before) keepMember(chosen, { ...before, ...member })
}

/**
 * Rewords the failure for the person at the form. picked is left alone here, which is why the same
 * file can be sent again with the next save.
 */
async function upload(file: File) {
  try {
    return (await uploadFetch(file)).url
  } catch (error) {
    throw new Error(`Upload failed (${wordsOf(error) || 'network'}) — your file is still picked, try Save again`)
  }
}

async function save({ currentTarget: button }: Event) {
  // The values are read from the form that the button belongs to, so without a form or a chosen
  // server there is nothing to send.
  if (!(button instanceof HTMLButtonElement) || !button.form || !chosen) return
  const data = new FormData(button.form)
  // The fields are named with the sp- prefix, so at('nick') reads sp-nick.
  const at = (name: string) => written(data, `sp-${name}`)
  await attempt(async () => {
    // A picked file wins over an address typed into the avatar field. It is uploaded first,
    // because the change needs the address that the upload returns.
    const avatar = picked ? await upload(picked.file) : at('avatar')
    await change({ nick: at('nick'), pronouns: at('pronouns'), bio: at('bio'), status: at('status'), avatar })
    // Comes only after upload and change have both succeeded; a failure in either skips it and
    // keeps the pick.
    drop()
    toast('✅ Server profile saved')
  }, button)
}

async function clear({ currentTarget }: Event) {
  await attempt(async () => {
    await change({ nick: '', avatar: '', bio: '', pronouns: '' })
    repaint()
    toast('Server profile cleared')
  }, currentTarget)
}

const fields = ({ nick, pronouns, bio, status, avatar }: Shown) => html`
  <div class="two">
    ${line('sp-nick', 'Nickname', nick, { most: 32, hint: 'blank = username' })}
    ${line('sp-pronouns', 'Pronouns', pronouns, { most: 40, hint: 'blank = global' })}
  </div>
  ${area('sp-bio', 'Server bio', bio, { most: 500, hint: 'blank = global bio' })}
  ${line('sp-status', 'Server status', status, { most: 128, hint: 'blank = global status' })}
  ${line('sp-avatar', 'Server avatar', avatar, { most: 500, hint: 'or paste image URL' })}`

export const serverProfileForm = () => {
  if (!S.guilds.length)
    return html`<select id="set-sp-guild" aria-label="Server"><option value="">No servers</option></select>`
  // Falls back to the first server when there is no member record for the chosen one. That covers
  // the first paint, when chosen is empty, as well as a server that has since been left.
  if (!own()) chosen = S.guilds[0]?.id ?? ''
  const member = own() ?? {}
  // keyed builds new inputs whenever chosen changes. Otherwise lit would reuse the old elements,
  // and text typed for one server could stay standing in the fields of the next.
  return html`
    <label class="field"><span>Server</span>
      <select id="set-sp-guild" @change=${choose}>
        ${S.guilds.map(({ id, name }) => html`<option value=${id} ?selected=${id === chosen}>${name}</option>`)}
      </select>
    </label>
    ${keyed(chosen, fields(member))}
    <div class="line">
      ${fileButton('set-sp-avatar-file', 'Upload', pick)}
      ${picked ? html`<img id="set-sp-avatar-preview" src=${picked.url} alt="Picked picture">` : nothing}
    </div>
    <div class="line">
      <button type="button" class="main" id="save-server-profile" @click=${save}>Save server profile</button>
      <button type="button" class="quiet" id="set-sp-clear" @click=${clear}>Clear</button>
    </div>`
}
