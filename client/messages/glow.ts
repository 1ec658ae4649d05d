/** The glow that the person's messages are written in: one of those that they own. */
import { html } from 'lit-html'
import { icon } from '../page/icons.ts'
import { ctxMenu } from '../page/menu.ts'
import { toast } from '../page/notices.ts'
import { ent } from '../page/state.ts'
import { lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { perkOf } from '../people/perks.ts'
import { glowing } from '../people/wearing.ts'

const KEY = 'bm_chatfx'
/**
 * Read once from storage; an empty id stands for no effect. An id that isn't owned stays chosen,
 * and counts again as soon as ent() has it.
 */
let chosen = lsGet(KEY) ?? ''

/** Another account on this device may not own it. */
export const ownFx = () => (ent().includes(chosen) ? chosen : null)

const nameOf = (id: string) => perkOf(id)?.name ?? id

/**
 * The empty id switches the glow off. The choice is set before the repaint, so that what is drawn
 * anew sees it.
 */
function setChatFx(id: string) {
  chosen = id
  lsSet(KEY, id)
  repaint()
  toast(id ? html`🖌️ Chat effect on: <b>${nameOf(id)}</b> — everything you send glows` : '🖌️ Chat effect off')
}

export const fxHint = () => {
  const id = ownFx()
  return id ? `Chat effect: ${nameOf(id)} (click to change)` : 'Chat text effect (owned glows)'
}

export async function openFxPicker(x: number, y: number) {
  // The catalogue is loaded only when the picker opens. Just the glows that ent() holds are
  // offered; 'No effect' is there in any case, and a header takes the place of an empty list.
  const { PERKS } = await import('../../common/perks/catalogue.ts')
  const owned = PERKS.filter(({ kind, id }) => kind === 'glow' && ent().includes(id))
  const now = ownFx()
  ctxMenu(x, y, [
    {
      icon: icon('ban'),
      label: now ? `No effect (currently: ${nameOf(now)})` : 'No effect (plain messages)',
      fn: () => setChatFx(''),
    },
    ...(owned.length ? [] : [{ header: 'OWN A GLOW IN THE 💎 SHOP FIRST' }]),
    ...owned.map(({ id, name }) => ({
      icon: html`<b class="sample">${glowing(id, 'Aa')}</b>`,
      label: `${name} — my messages glow`,
      fn: () => setChatFx(id),
    })),
  ])
}
