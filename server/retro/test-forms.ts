/** Games for a test: bytes of its own making, sent as the Game Center's page sends them. */
import type { Member, openTestWorld } from '../test-world.ts'

type TestWorld = Awaited<ReturnType<typeof openTestWorld>>

export const bytes = (size: number, fill = 7) => new Uint8Array(size).fill(fill)

interface Given {
  to?: string
  content?: Uint8Array<ArrayBuffer>
  name?: string
  sys?: string
  slot?: number
}

/** Sends a file with what is said about it. */
export async function share(
  { address }: Pick<TestWorld, 'address'>,
  { token }: Pick<Member, 'token'>,
  file: string,
  { to = '/api/roms', content = bytes(40), ...given }: Given = {},
) {
  const form = new FormData()
  for (const [name, value] of Object.entries(given)) form.append(name, String(value))
  if (file) form.append('rom', new Blob([content]), file)
  const answer = await fetch(address + to, {
    method: 'POST',
    headers: { authorization: `Bearer ${token}` },
    body: form,
  })
  // biome-ignore lint/suspicious/noExplicitAny: tests say what they expect of an answer, and that checks it
  const body: any = await answer.json()
  return { status: answer.status, ...body }
}
