/** Switches that this device remembers. */
import { html } from 'lit-html'
import { toast } from '../page/notices.ts'
import { changeSettings } from '../page/settings.ts'
import { S } from '../page/state.ts'
import { lsGet, lsSet } from '../page/storage.ts'
import { splitEmoji } from '../page/words.ts'

const drawn = (id: string, words: string, on: boolean, turn: (on: boolean) => void) => html`
  <label class="choice"><input type="checkbox" class="switch" id=${id} .checked=${on}
    @change=${({ target }: Event) => turn(target instanceof HTMLInputElement && target.checked)}>${splitEmoji(words)[1]}</label>`

/** One with a key of its own in the browser's storage; on at first, unless said otherwise. */
export const keptSwitch = (
  key: string,
  id: string,
  words: string,
  [on, off]: readonly [string, string] | readonly [] = [],
  atFirst = '1',
) =>
  drawn(id, words, (lsGet(key) ?? atFirst) === '1', (isOn) => {
    lsSet(key, isOn ? '1' : '0')
    const told = isOn ? on : off
    if (told) toast(told)
  })

export const settingSwitch = (id: string, words: string, field: 'motion' | 'contrast') =>
  drawn(id, words, !!S.settings[field], (on) => changeSettings({ [field]: on }))
