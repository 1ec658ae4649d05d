/** Worlds that the person may want to join: named by a DNS record, and found on the local network. */
import { resolveTxt } from 'node:dns/promises'
import { connect } from 'node:net'
import { networkInterfaces } from 'node:os'
import { setTimeout as sleep } from 'node:timers/promises'
import { push, type Shell } from './shell.ts'

const DNS_PATIENCE = 3_500
const MOST_NAMED = 5
const WORLD_PORT = 2828
const KNOCK = 450
const GROUP = 64

/** The addresses among the words of text records. */
export const worldsIn = (records: readonly (readonly string[])[]) =>
  records
    .flat()
    .join(' ')
    .split(/\s+/)
    .filter((word) => /^https?:\/\//i.test(word))
    .map((word) => word.replace(/\/$/, ''))
    .slice(0, MOST_NAMED)

async function namedWorlds({ settings }: Shell) {
  if (!settings.discoveryName) return []
  const late = sleep(DNS_PATIENCE, [], { ref: false })
  return worldsIn(await Promise.race([resolveTxt(settings.discoveryName), late]).catch(() => []))
}

/** The first three numbers of every network that this machine is in. */
function ownNetworks() {
  const addresses = Object.values(networkInterfaces()).flatMap((own) => own ?? [])
  const outer = addresses.filter(({ family, internal }) => family === 'IPv4' && !internal)
  const parts = outer.map(({ address }) => address.split('.'))
  const usable = parts.filter((numbers) => numbers.length === 4 && numbers[0] !== '169')
  return [...new Set(usable.map((numbers) => numbers.slice(0, 3).join('.')))]
}

const answers = (host: string, port: number) =>
  new Promise<boolean>((tell) => {
    const socket = connect({ host, port })
    const end = (isThere: boolean) => () => {
      socket.destroy()
      tell(isThere)
    }
    socket.setTimeout(KNOCK, end(false))
    socket.once('connect', end(true)).once('error', end(false))
  })

/** All hosts are tried at once, but the first group of them that holds a world is enough, and so is the first network. */
export async function scanLan(networks = ownNetworks(), port = WORLD_PORT) {
  for (const network of networks) {
    const knocks = Array.from({ length: 254 }, async (_, at) => {
      const host = `${network}.${at + 1}`
      return (await answers(host, port)) ? `http://${host}:${port}` : ''
    })
    for (let at = 0; at < knocks.length; at += GROUP) {
      const found = (await Promise.all(knocks.slice(at, at + GROUP))).filter(Boolean)
      if (found.length) return found
    }
  }
  return []
}

/** Told to the page once. */
export async function publishWorldServers(shell: Shell) {
  const worlds = [...new Set([...(await namedWorlds(shell)), ...(await scanLan().catch(() => []))])]
  if (worlds.length) push(shell.windows.main, 'world-servers', worlds)
}
