/** What the page's lower folders tell the higher ones. */
import { announcer } from '../../common/announcer.ts'

// Each announcer adds its own: declare module '../page/announce.ts' { interface PageEvents { placeOpened: Place } }
// biome-ignore lint/suspicious/noEmptyInterface: filled by declaration merging
export interface PageEvents {}

export const { announce, when } = announcer<PageEvents>((_event, error) => reportError(error))
