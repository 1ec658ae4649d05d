/** A server of one's own from a template, or someone else's by their invite. */
import { html, nothing } from 'lit-html'
import type { ChannelType, GuildView } from '../../common/records/guild.ts'
import { api, path } from '../page/api.ts'
import { closeButton, closeDialog, dialog } from '../page/dialogs.ts'
import { fetched } from '../page/fetched.ts'
import { icon } from '../page/icons.ts'
import { attempt, toast } from '../page/notices.ts'
import { repaint } from '../page/views.ts'
import { TYPE_GLYPHS } from '../places/glyphs.ts'
import { enterGuild } from '../places/open.ts'

/**
 * Lets someone begin a server from a template or join one by invite, both in a single dialog. The
 * looks of the templates are fixed here, while channel counts and previews are loaded when the
 * dialog opens and matched to them by id. The chosen template lives in a module variable, which
 * the buttons set and the form's submission reads. Creating and joining both end by closing the
 * dialog and entering the guild that the server answered with.
 */
const TEMPLATE_META = [
  { id: 'blank', icon: '🛠️', name: 'Create My Own', desc: 'A blank canvas' },
  { id: 'gaming', icon: '🎮', name: 'Gaming', desc: 'Squad up' },
  { id: 'friends', icon: '💛', name: 'Friends', desc: 'Your people' },
  { id: 'study', icon: '📚', name: 'Study Group', desc: 'Lock in together' },
  { id: 'club', icon: '🏫', name: 'School Club', desc: 'Run your community' },
  { id: 'esports', icon: '🏆', name: 'Esports Team', desc: 'Run your team' },
  { id: 'art', icon: '🎨', name: 'Art Studio', desc: 'Share creations' },
  { id: 'music', icon: '🎵', name: 'Music Crew', desc: 'Jam together' },
] as const

interface Summary {
  id: string
  channels: number
  preview: { name: string; type: ChannelType; category: string }[]
}

/**
 * Unwraps the answer, so that the value read in template is the array itself.
 */
const summaries = fetched(async () => (await api<{ templates: Summary[] }>('GET', '/api/templates')).templates)

let selTemplate: string = 'blank'

/**
 * Makes the click handler for one template. The choice is a plain variable, so nothing would show
 * it without the repaint.
 */
const choose = (id: string) => () => {
  selTemplate = id
  repaint()
}

const preview = ({ preview: channels }: Summary) => html`
  <ul class="well preview">
    ${channels.map(({ name, type, category }) => html`<li>${icon(TYPE_GLYPHS[type] ?? 'channel')}${name}<small class="given">${category}</small></li>`)}
  </ul>`

const template = ({ id, icon: emoji, name, desc }: (typeof TEMPLATE_META)[number]) => {
  // Nothing is found until the summaries have arrived, or if they lack this id. The row then shows
  // its description alone, without a channel count or preview, and can still be chosen.
  const summary = summaries.value?.find((own) => own.id === id)
  const chosen = id === selTemplate
  return html`
    <button type="button" class="row template" aria-pressed=${chosen} @click=${choose(id)}>
      <i>${emoji}</i>
      <span><b>${name}</b><small>${desc}${summary ? ` · ${summary.channels} channels` : ''}</small></span>
      ${icon(chosen ? 'check' : 'next')}
    </button>
    ${chosen && summary?.preview.length ? preview(summary) : nothing}`
}

async function goTo(guild: GuildView) {
  closeDialog('guild-modal')
  await enterGuild(guild)
}

async function create(data: FormData) {
  // A missing name and one of only spaces both become "My Server"; "  Den " is sent as "Den".
  const name = String(data.get('name') ?? '').trim() || 'My Server'
  // The template comes from the variable and not from the form data, because the template buttons
  // are no form fields with a value.
  const { guild } = await api<{ guild: GuildView }>('POST', '/api/guilds', { name, template: selTemplate })
  await goTo(guild)
  toast(
    html`🎉 <b>${guild.name}</b> created + listed in 🧭 Discovery! Share invite <b>${guild.invite}</b> — uncheck Discovery in ⚙️ to opt out`,
  )
}

/** People paste whole links as well: the code is their last part. */
const codeOf = (typed: string) => typed.trim().replace(/\/+$/, '').split('/').at(-1)?.split(/[?#]/)[0] ?? ''

async function join({ target }: Event) {
  // Looked up by its id and not taken from the event, since this runs both from the button and
  // from the Enter key in the field.
  const field = document.querySelector<HTMLInputElement>('#join-code')
  const code = codeOf(field?.value ?? '')
  // With nothing usable typed, no request is made and the cursor goes back to the field.
  if (!code) return field?.focus()
  const answer = await attempt(() => api<{ guild: GuildView }>('POST', path`/api/guilds/join/${code}`), target)
  // Only a join that brought an answer closes the dialog; otherwise it stays open with the code
  // still in it.
  if (answer) await goTo(answer.guild)
}

function joinByKey(event: KeyboardEvent) {
  if (event.key !== 'Enter') return
  // Enter in a form's field would otherwise submit the form, which here means creating a new
  // server instead of joining one.
  event.preventDefault()
  join(event)
}

const content = () => html`
  <h2>Create Your Server</h2>
  <p class="hint">Your server is where you and your friends hang out. Make yours and start talking — people around the world can join with your invite code or via Discovery.</p>
  <label class="field"><span>Server name</span><input id="new-guild-name" name="name" placeholder="My awesome server" maxlength="40" autocomplete="off"></label>
  <div id="template-list">${TEMPLATE_META.map(template)}</div>
  <button id="tpl-create" class="main wide">Create Server →</button>
  <hr>
  <label class="field"><span>Have an invite already?</span>
    <input id="join-code" placeholder="Invite code (try voduro)" autocomplete="off" @keydown=${joinByKey}></label>
  <footer>${closeButton('guild-modal')}<button type="button" id="join-guild" @click=${join}>Join a Server</button></footer>`

export function openNewGuild() {
  // The variable outlives the dialog, so without this the choice from the last time would still be
  // selected.
  selTemplate = 'blank'
  summaries.load()
  return dialog('guild-modal', content, create)
}
