/** A row above the call's controls, for sounds or for pastimes. */
import { html, nothing } from 'lit-html'
import { callOffers } from './offers.ts'
import { pastimeRow } from './pastimes.ts'
import { openSoundboard, soundRow } from './soundboard.ts'

/**
 * Keeps which of two rows is open, so opening one closes the other and a second press closes it.
 * Each opening starts the loading of what its row shows. toggleRow leaves the repaint to its
 * caller.
 */
type Row = 'sound' | 'activity'

let open: Row | '' = ''

export const isRowOpen = (row: Row) => open === row

export function toggleRow(row: Row) {
  open = open === row ? '' : row
  if (open === 'sound') openSoundboard()
  if (open === 'activity') callOffers.load()
}

export const funRow = () =>
  open
    ? html`<div id="fun-row" role="group" aria-label=${open === 'sound' ? 'Soundboard' : 'Activities'}>${open === 'sound' ? soundRow() : pastimeRow()}</div>`
    : nothing
