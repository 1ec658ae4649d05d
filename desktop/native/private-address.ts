/** Addresses of this computer and of home networks: there, plain http will do. */
import { isIPv4 } from 'node:net'

export function isPrivateHost(hostname: string) {
  if (hostname === 'localhost') return true
  if (!isIPv4(hostname)) return false
  const [first, second = 0] = hostname.split('.').map(Number)
  return (
    first === 127 || first === 10 || (first === 192 && second === 168) || (first === 172 && second >= 16 && second < 32)
  )
}

/** Encrypted, or on the way to a home network. */
export function isSafeWay(url: string) {
  if (!URL.canParse(url)) return false
  const { protocol, hostname } = new URL(url)
  return protocol === 'https:' || (protocol === 'http:' && isPrivateHost(hostname))
}
