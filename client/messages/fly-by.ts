/** Dragons: the sender's own animation flies over the page when a message speaks of one. */
import { S } from '../page/state.ts'
import { themeDef } from '../page/theme.ts'
import { lottieUrl, playLottieBurst } from '../people/lottie.ts'

export function flyOnSend(content: string) {
  const url = lottieUrl(S.user ?? {})
  const isDragons = themeDef(S.settings.theme ?? 'dark').genre === 'Dragon' || /🐉|dragon|drake/iu.test(content)
  if (url && isDragons) playLottieBurst(url, 2_600).catch(() => {})
}
