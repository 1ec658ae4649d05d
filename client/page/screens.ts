/** Screens that few people open: their code is fetched when they first do. */
import { toast } from './notices.ts'

type Open = (...details: string[]) => unknown

export const screens = new Map<string, () => Promise<Open>>()

export const screen = (name: string, load: () => Promise<Open>) => void screens.set(name, load)

export async function openScreen(name: string, ...details: string[]) {
  const open = await screens
    .get(name)?.()
    .catch(() => {
      toast('⚠️ That could not be loaded — check your connection and try again')
    })
  return open?.(...details)
}
