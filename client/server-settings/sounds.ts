/** The server's own sounds, which its members play in calls. */
import { html } from 'lit-html'
import type { GuildView, SoundPack } from '../../common/records/guild.ts'
import { uploadFetch } from '../media/upload.ts'
import { U } from '../page/address.ts'
import { path } from '../page/api.ts'
import { attempt, toast } from '../page/notices.ts'
import { adding, ask, changed, drop, empty, entry, field, line, part, refill, removing, typed } from './section.ts'

/**
 * 1,048,576 bytes is 1,024 × 1,024. The check below uses a strict comparison, so a file of exactly
 * this size is still accepted.
 */
const LARGEST = 1_048_576

async function add(event: Event) {
  // Read before the first await, because the browser sets an event's currentTarget to null once
  // its dispatch is over. The later call to ask therefore gets a fresh object around this saved
  // value, not the event.
  const { currentTarget } = event
  const own = field('ss-snd-file')
  // A missing field, a field that is no input, or one without a file list all fall back to an
  // empty array, which leaves file undefined for the check below.
  const [file] = (own instanceof HTMLInputElement && own.files) || []
  const name = typed('ss-snd-name')
  if (!file || !name) return toast('Name + audio file required')
  if (file.size > LARGEST) return toast('⚠️ Keep sounds under 1 MB')
  // The upload has to come first, since the sound's record carries the address that it returns.
  const sent = await attempt(() => uploadFetch(file), currentTarget)
  if (!sent) return
  const sound = { name, sound: sent.url, glyph: '🔊' }
  if (!(await ask({ currentTarget }, 'POST', 'soundpacks', sound))) return
  // Reached only when both requests succeeded, so a failure leaves the typed name and the chosen
  // file in place for another try.
  empty('ss-snd-name', 'ss-snd-file')
  await changed('🔊 Sound added to the pack')
}

type Sound = SoundPack['sounds'][number]

const row = ({ id, name, url, glyph }: Sound) => {
  const remove = async (event: Event) => {
    const words = html`<b>${name}</b> leaves the soundboard.`
    if (await drop(event, path`soundpacks/${id}`, 'Delete sound?', words)) await refill()
  }
  // play() returns a promise that rejects when the browser cannot or may not play the sound.
  // Returning it, not just calling it, lets attempt see that failure.
  const test = ({ currentTarget }: Event) => attempt(() => new Audio(U(url)).play(), currentTarget)
  return entry(
    html`${glyph || '🔊'} <b>${name}</b>`,
    html`<button type="button" class="small" @click=${test}>Test</button>`,
    removing(name, remove),
  )
}

export const pane = ({ soundpacks = [] }: GuildView) => {
  // Sounds of all packs end up in one list, in pack order. A row no longer knows its pack, so
  // deletion names the sound by its own id alone.
  const sounds = soundpacks.flatMap((pack) => pack.sounds)
  return part(
    'Sounds',
    html`
      ${adding(
        'snd-add',
        '➕ Sound',
        add,
        line('snd-name', 'Sound name', '', { most: 30 }),
        html`<label class="field"><span>Audio file</span><input type="file" id="ss-snd-file" accept="audio/*"></label>`,
      )}
      <ul id="ss-sounds">${sounds.length ? sounds.map(row) : html`<li class="hint">No custom sounds — upload short clips above.</li>`}</ul>`,
  )
}
