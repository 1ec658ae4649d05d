/** Further words to newcomers, over their first hours: which, and when. */
import { refuse } from '../core/http.ts'
import { uid } from '../core/ids.ts'
import { fields, text } from '../core/read.ts'
import type { World } from '../core/world.ts'
import { guildFor, joinedGuild } from '../guilds/permissions.ts'

/**
 * Goes by the entitlements of the person who adds the step, not by the guild.
 */
const capOf = (entitlements: readonly string[]) => (entitlements.includes('drip_plus') ? 12 : 5)

/** Hours, which may be broken; one where none are given. */
function hoursIn(value: unknown) {
  // Objects, arrays and null count as no number, since Number would turn [5] into 5. Zero and
  // unreadable text become 1 as well. So '2.5' stays 2.5, 0.2 and -3 rise to 1, and 100 falls to
  // 72.
  const hours = Number(typeof value === 'object' ? Number.NaN : value) || 1
  return Math.min(72, Math.max(1, hours))
}

export function dripSteps(world: World) {
  const { http } = world
  const refusal = 'owner or staff only'

  http.get('/api/guilds/:id/drip', ({ me, params }) => ({
    drip: joinedGuild(world, me, params.id).onboarding?.drip ?? [],
  }))

  http.post('/api/guilds/:id/drip', ({ me, params, body }) => {
    const guild = guildFor(world, me, params.id, 'MANAGE_GUILD', refusal)
    const given = fields(body)
    // A guild without onboarding gets a record that is switched off, so adding a step doesn't turn
    // onboarding on.
    const onboarding = guild.onboarding ?? { enabled: false, questions: [], defaults: [] }
    const [{ drip = [] }, cap] = [onboarding, capOf(me.entitlements)]
    if (drip.length >= cap) refuse(422, `drip cap reached (${cap})`)
    const words = text(given.text, 200) || refuse(400, 'text required')
    const step = { id: uid('dr'), text: words, delayH: hoursIn(given.delayH) }
    // The spread keeps the questions, defaults and other settings as they were; steps stay in the
    // order they were added.
    guild.onboarding = { ...onboarding, drip: [...drip, step] }
    world.save()
    return { ok: true, drip: guild.onboarding.drip }
  })

  http.delete('/api/guilds/:id/drip/:did', ({ me, params }) => {
    const { onboarding } = guildFor(world, me, params.id, 'MANAGE_GUILD', refusal)
    if (onboarding?.drip) onboarding.drip = onboarding.drip.filter(({ id }) => id !== params.did)
    world.save()
    return { ok: true }
  })
}
