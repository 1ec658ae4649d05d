/** Links that leave the page. */
import { path } from '../page/api.ts'
import { S } from '../page/state.ts'
import { lsGet } from '../page/storage.ts'

/** The address under which others reach this world. */
export const serverOrigin = () => lsGet('bm_public_url') || S.publicUrl || S.apiBase || location.origin

export const inviteLink = (code: string) => serverOrigin() + path`/invite/${code}`
/** Shown in place of the link; the whole link is what is copied. */
export const inviteShort = (code: string) => `brimlake/invite/${code}`
