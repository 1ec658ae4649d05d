/** A channel's opening film: shown when the channel is first opened after the page has loaded. */
import { html } from 'lit-html'
import type { GuildChannel } from '../../common/records/guild.ts'
import { U } from '../page/address.ts'
import { closeButton, closeDialog, dialog } from '../page/dialogs.ts'
import { label } from '../page/words.ts'

const ID = 'intro-modal'
const LONGEST = 12_000

const seen = new Set<string>()

function soundOn() {
  const film = document.querySelector<HTMLVideoElement>(`#${ID} video`)
  if (!film) return
  // The film starts muted because browsers tend to block autoplay with sound; a click is what
  // permits it.
  film.muted = false
  film.play().catch(() => {})
}

export async function playIntro({ id, name, intro = '' }: GuildChannel) {
  if (!/\.(mp4|webm)/i.test(intro) || seen.has(id)) return
  // Marked before it is shown, so a film that was skipped or failed doesn't come back.
  seen.add(id)
  const close = () => closeDialog(ID)
  const content = () => html`
    <h2>#${name}</h2>
    <video src=${U(intro)} .muted=${true} autoplay playsinline @ended=${close} @error=${close}></video>
    <footer>
      <button type="button" class="quiet" @click=${soundOn}>${label('🔊 Sound on')}</button>
      ${closeButton(ID, 'Skip')}
    </footer>`
  // A longer film is cut off after 12 seconds.
  const timer = setTimeout(close, LONGEST)
  await dialog(ID, content)
  // A timer left running could close the next channel's film, whose dialog has the same id.
  clearTimeout(timer)
}
