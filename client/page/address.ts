/** Addresses from data, made safe to stand in the page. */
import { safeAddress } from './safe-address.ts'
import { S } from './state.ts'

export { safeAddress }

export const U = (url: string | null | undefined) => safeAddress(url, S.apiBase)

/** An address as a style's value, whatever signs it holds. */
export const cssUrl = (address: string) => `url("${address.replace(/["\\\s]/g, encodeURIComponent)}")`
