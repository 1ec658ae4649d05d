/** What someone plays, with whom, and where else they are found. */
import { html } from 'lit-html'
import type { ProfileText, SelfUser } from '../../common/records/user.ts'
import { fieldsOf, written } from '../page/fields.ts'
import { toast } from '../page/notices.ts'
import { saveSelf } from '../people/own.ts'

/**
 * A prefix of its own, apart from the "set" of the other settings forms, keeps the ids of these
 * fields from meeting theirs.
 */
const { line } = fieldsOf('set-g')

/**
 * One table both draws the inputs and gathers them. The field is at once the input's name, the key
 * that is saved and the property read from the user, so a new row here needs no change in save or
 * gamerForm.
 */
const TEXTS: readonly (readonly [field: ProfileText, words: string, most: number, hint?: string])[] = [
  ['mainGame', 'Main game', 40],
  ['gameRank', 'Rank', 40],
  ['favMap', 'Fav map/mode', 40],
  ['team', 'Team', 60],
  ['sens', 'Sens', 24],
  ['dpi', 'DPI', 24],
  ['keybinds', 'Keybinds', 200],
  ['crosshair', 'Crosshair code', 120],
  ['cpu', 'CPU', 60],
  ['gpu', 'GPU', 60],
  ['ram', 'RAM', 32],
  ['monitor', 'Monitor', 60],
  ['peripherals', 'Peripherals', 200],
  ['compTeam', 'Comp team', 60],
  ['compRole', 'Comp role', 40],
  ['compAch', 'Achievements', 300],
  ['compPBs', 'Speedrun PBs', 300],
  ['compAvail', 'Availability', 200],
  ['location', 'Location', 60, 'coarse only'],
  ['mood', 'Mood', 12, 'emoji'],
  ['learning', 'Learning', 80],
]

/**
 * Here the input's name and the saved field differ: "playing" is stored as `shelfPlaying`. The
 * first is used to read the form, the second to save and to fill in the present value.
 */
const SHELVES = [
  ['playing', 'shelfPlaying', 'Playing now', 200],
  ['backlog', 'shelfBacklog', 'Backlog', 200],
  ['wishlist', 'shelfWishlist', 'Wishlist', 200],
  ['reviews', 'shelfReviews', 'Mini reviews', 300],
] as const

/**
 * The input's name comes first, then the key within `platforms`. What is typed at "tw2" is saved
 * as `twitter`, the key the gamer card looks for.
 */
const PLACES = [
  ['tw', 'tw', 'Twitch URL'],
  ['yt', 'yt', 'YouTube URL'],
  ['tw2', 'twitter', 'Twitter URL'],
  ['tt', 'tiktok', 'TikTok URL'],
  ['steam', 'steam', 'Steam URL'],
] as const

/**
 * Turns "EN, Es" into "en" and "es". It undoes the join with which gamerForm fills these fields.
 */
const listed = (typed: string) => typed.split(',').map((entry) => entry.trim().toLowerCase())

async function save({ currentTarget }: Event) {
  // The button must stand inside a form element, which gamerForm does not draw itself. Without
  // one, nothing is saved.
  if (!(currentTarget instanceof HTMLButtonElement) || !currentTarget.form) return
  const data = new FormData(currentTarget.form)
  const own = (name: string) => written(data, name)
  // The whole card is sent at each save, unchanged fields included, and `platforms` goes as one
  // object with all of its keys, the empty ones too.
  const saved = await saveSelf(
    {
      ...Object.fromEntries(TEXTS.map(([field]) => [field, own(field)])),
      ...Object.fromEntries(SHELVES.map(([name, field]) => [field, own(name)])),
      birthday: own('birthday'),
      langs: listed(own('langs')),
      lfg: listed(own('lfg')),
      platforms: Object.fromEntries(PLACES.map(([name, key]) => [key, own(name)])),
    },
    currentTarget,
  )
  if (saved) toast('🎮 Gamer card saved')
}

/**
 * Birthday, languages and "looking for" stand outside the tables. Whoever renames one must do so
 * both here and in save, as the names are all that ties them together.
 */
export const gamerForm = (user: SelfUser) => html`
  <div class="two">
    ${TEXTS.map(([field, words, most, hint]) => line(field, words, user[field], { most, hint }))}
    ${line('birthday', 'Birthday', user.birthday, { most: 5, hint: 'MM-DD' })}
    ${line('langs', 'Languages', user.langs.join(', '), { hint: 'e.g. en, es, ja' })}
    ${line('lfg', 'Looking for', user.lfg.join(', '), { hint: 'e.g. ranked, casual' })}
    ${SHELVES.map(([name, field, words, most]) => line(name, words, user[field], { most }))}
    ${PLACES.map(([name, key, words]) => line(name, words, user.platforms[key], { most: 120, hint: 'https://…' }))}
  </div>
  <button type="button" class="main" id="save-gamer-card" @click=${save}>Save gamer card</button>`
