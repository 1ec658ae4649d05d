/** Having the world change a message. */
import { api, path } from '../page/api.ts'
import { attempt } from '../page/notices.ts'
import type { ClientMessage } from '../page/state.ts'
import { changeMessage } from './held.ts'

/** Answers the message as it is now, and shows it; nothing when the world refused. */
export async function change(id: string, what: string, how?: object) {
  const answer = await attempt(() => api<{ message: ClientMessage }>('POST', path`/api/messages/${id}/${what}`, how))
  if (answer) changeMessage(answer.message)
  return answer?.message
}
