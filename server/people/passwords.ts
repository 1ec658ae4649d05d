/** Passwords: kept only as bcrypt hashes, which are made and compared beside the event loop. */
import bcrypt from 'bcrypt'
import { credentialOf } from '../core/look-ups.ts'
import { add } from '../core/records.ts'
import type { World } from '../core/world.ts'

const COST = 8

export const hashPassword = (password: string) => bcrypt.hash(password, COST)

/** False as well for an account that has no password. */
export async function passwordFits(world: World, userId: string, password: string) {
  const credential = credentialOf(world, userId)
  return !!credential && bcrypt.compare(password, credential.hash)
}

export function setPassword(world: World, userId: string, hash: string) {
  const credential = credentialOf(world, userId)
  if (credential) credential.hash = hash
  else add(world.store.credentials, { userId, hash })
  world.save()
}
