/** Puts a world together: every subject, floor by floor, on one store. */
import { codes } from './accounts/codes.ts'
import { logIn } from './accounts/log-in.ts'
import { passkeys } from './accounts/passkeys.ts'
import { profile } from './accounts/profile.ts'
import { recovery } from './accounts/recovery.ts'
import { registration } from './accounts/registration.ts'
import { roaming } from './accounts/roaming.ts'
import { twoFactor } from './accounts/two-factor.ts'
import { backups } from './admin/backups.ts'
import { host } from './admin/host.ts'
import { health } from './core/health.ts'
import { pages } from './core/pages.ts'
import type { Settings } from './core/settings.ts'
import { makeWorld, type World } from './core/world.ts'
import { levels } from './guilds/levels.ts'
import { permissionAudit } from './guilds/permissions.ts'
import { feed } from './messages/feed.ts'
import { presence } from './messages/presence.ts'
import { boot } from './people/boot.ts'
import { search } from './people/search.ts'
import { sessions } from './people/sessions.ts'

const subjects: readonly ((world: World) => void)[] = [
  ...[pages, health],
  ...[boot, sessions, search],
  ...[levels, permissionAudit],
  ...[registration, logIn, twoFactor, codes, recovery, passkeys, roaming, profile],
  ...[presence, feed],
  ...[backups, host],
]

/** Opens a world: it has its store and does its work, and answers once it is told to `listen`. */
export async function openWorld(settings: Settings): Promise<World> {
  const world = makeWorld(settings)
  for (const subject of subjects) subject(world)
  world.load()
  world.announce('loaded', {})
  return world
}
