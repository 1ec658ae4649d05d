/** Marks under long sound, each of which jumps to its moment. */
import { html, render } from 'lit-html'
import { chaptersOf } from './figures.ts'

/**
 * Draws one button for each second that chaptersOf marks into the .chapters box of the sound's own
 * .attach. A length that is still NaN, or Infinity, draws nothing.
 */
export function showChapters(audio: HTMLAudioElement) {
  const box = audio.closest('.attach')?.querySelector<HTMLElement>('.chapters')
  if (!box || !Number.isFinite(audio.duration)) return
  const mark = (seconds: number) => {
    const jump = () => {
      audio.currentTime = seconds
      audio.play().catch(() => {})
    }
    // 125 seconds read 2:05.
    const time = `${Math.floor(seconds / 60)}:${String(seconds % 60).padStart(2, '0')}`
    return html`<button type="button" class="small" @click=${jump}> ${time}</button>`
  }
  render(html`<small>📑 Chapters:</small>${chaptersOf(audio.duration).map(mark)}`, box)
}
