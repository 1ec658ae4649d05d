/** A translation that goes along with what someone writes, for those who read another language. */
import { withoutLinks } from '../../common/translation.ts'
import { toast, wordsOf } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { translationOf } from './translate.ts'

declare module '../page/state.ts' {
  interface ClientSettings {
    /** A translation goes with what the person writes, into this language; English when absent. */
    sendTrans?: boolean
    sendTransLang?: string
  }
}

let isWarned = false

/** Who may not translate is told so once. */
function warn(error: unknown) {
  const words = wordsOf(error)
  if (isWarned || !/Shop|Upgrades|Tier/.test(words)) return
  isWarned = true
  toast(`🌐 ${words}`)
}

/** The text with its translation below it. Without one it goes as it is. */
export async function withTranslation(content: string) {
  const { sendTrans, sendTransLang = 'English' } = S.settings
  const words = withoutLinks(content)
  if (!sendTrans || !words || content.startsWith('/')) return content
  try {
    const translation = await translationOf(words.slice(0, 1_000), sendTransLang)
    return translation && translation !== words ? `${content}\n🌐 ${translation.slice(0, 1_500)}` : content
  } catch (error) {
    warn(error)
    return content
  }
}
