/** What the world has ready for calls: sounds, pastimes and regions. */
import type { Store } from '../../common/records/store.ts'
import { api } from '../page/api.ts'
import { fetched } from '../page/fetched.ts'

export const callOffers = fetched(() =>
  api<Pick<Store, 'soundboard' | 'activities' | 'voiceRegions'>>('GET', '/api/meta'),
)
