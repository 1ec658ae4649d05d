/** Screens that few people open: their code is fetched when they first do. */
type Open = (...details: string[]) => unknown

const screens = new Map<string, () => Promise<Open>>()

export const screen = (name: string, load: () => Promise<Open>) => void screens.set(name, load)

export async function openScreen(name: string, ...details: string[]) {
  const open = await screens.get(name)?.()
  return open?.(...details)
}
