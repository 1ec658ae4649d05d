/** Which badges one wears and which title one bears, changed on one's own profile. */
import { html, nothing } from 'lit-html'
import { toast } from '../page/notices.ts'
import { ent, S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { saveSelf } from '../people/own.ts'
import { perkOf } from '../people/perks.ts'
import { badgeGlyph, badgeName } from '../people/wearing.ts'

/**
 * Folds open an editor on one's own profile for the badges that are worn and the title. Ticks and
 * text are not followed while they change: save reads them from the page and sends them in one go.
 * What can be ticked comes from the user's perks, what is ticked at first from their record.
 */
let isOpen = false
export const closeShowcase = () => {
  isOpen = false
}

function toggle() {
  isOpen = !isOpen
  repaint()
}

/**
 * Either of the two perks is enough for the title field to be drawn.
 */
const mayTitle = () => ent().includes('title_flair') || ent().includes('title_flair2')

async function save({ currentTarget }: Event) {
  const box = document.querySelector('#prof-show-shop')
  // Undefined when the field is not drawn, which is not the same as a blank title; save tells the
  // two apart below.
  const title = box?.querySelector<HTMLInputElement>('#prof-title-edit')?.value.trim()
  const badges = [...(box?.querySelectorAll<HTMLInputElement>('[name=badge]:checked') ?? [])].map(({ value }) => value)
  // The badges go as the whole list, so with none ticked an empty one is sent. A blank title is
  // sent as blank, while without the field the title is left out of the change altogether.
  if (await saveSelf({ badges, ...(title !== undefined && { title }) }, currentTarget)) toast('✨ Showcase saved')
}

const editor = () => {
  // The user's perks include other kinds than badges, so each is looked up; one that perkOf does
  // not know is left out.
  const owned = ent().filter((id) => perkOf(id)?.kind === 'badge')
  const { badges = [], title } = S.user ?? {}
  return html`
    <div id="prof-show-shop" class="editor card">
      <small>Badges you earned — tick to wear (server keeps only owned ones).</small>
      ${owned.length ? nothing : html`<small>No badges yet — earn them from quests, events and the 💎 Shop.</small>`}
      <div class="ticks">${owned.map((id) => html`<label class="choice"><input type="checkbox" name="badge" value=${id} ?checked=${badges.includes(id)}><span>${badgeGlyph(id)} ${badgeName(id)}</span></label>`)}</div>
      ${
        mayTitle()
          ? html`<label class="field"><span>Title (Custom Title perk).</span><input id="prof-title-edit" maxlength="120" placeholder="⚔️ Guild Master" autocomplete="off" .defaultValue=${title ?? ''}></label>`
          : html`<small>Titles unlock with the Custom Title perk in the 💎 Shop.</small>`
      }
      <button type="button" class="main small" @click=${save}>Save showcase</button>
    </div>`
}

export const showcaseButton = () =>
  html`<button type="button" class="small" id="prof-show-edit" aria-expanded=${isOpen} @click=${toggle}>${isOpen ? 'Done' : 'Edit showcase'}</button>`
export const showcaseEditor = () => (isOpen ? editor() : nothing)
