/** Whether this world has a media server for large calls, and whether the person wants to use it. */
import { api } from '../page/api.ts'
import { S } from '../page/state.ts'
import { lsGet, lsSet } from '../page/storage.ts'
import { call } from './call.ts'

/** By the world's address. */
const known = new Map<string, boolean>()

export const prefersServer = () => lsGet('bm_livekit') !== '0'
export const preferServer = (on: boolean) => lsSet('bm_livekit', on ? '1' : '0')

/** Undefined until the world was asked. */
export const knownServer = () => known.get(S.apiBase)

export async function hasServer() {
  const world = S.apiBase
  if (!known.has(world)) {
    const health = await api<{ voice?: { provider?: string } }>('GET', '/api/health').catch(() => undefined)
    if (health) known.set(world, health.voice?.provider === 'livekit')
  }
  return known.get(world) ?? false
}

/** What is encrypted from end to end never goes through it. */
export const wantsServer = async () => !call.e2ee && prefersServer() && (await hasServer()) && !call.e2ee
