/** Companions grow with what their owner writes in guilds. */
import { MOST_XP, PET_KINDS, petLevel } from '../../common/pets.ts'
import { userById } from '../core/look-ups.ts'
import type { World } from '../core/world.ts'

function petAward(world: World, userId: string) {
  const pet = userById(world, userId)?.pet
  if (!pet) return
  pet.xp = Math.min(MOST_XP, (pet.xp ?? 0) + 1)
  const level = petLevel(pet)
  world.save()
  // lv remembers the last level announced, so the messages that follow within the same level stay
  // quiet.
  if (level <= (pet.lv ?? 0)) return
  pet.lv = level
  const note = `your ${PET_KINDS[pet.kind] ?? '🐾'} buddy hit level ${level}!`
  world.emit(`user:${userId}`, 'gift', { from: 'Pet', amount: 0, note })
}

export function pets(world: World) {
  // Messages outside a guild earn nothing; the others are worth one xp each, until MOST_XP is
  // reached.
  world.when('messagePosted', ({ message, guild }) => guild && petAward(world, message.authorId))
}
