/** Mail: short texts from the world, where its owner named a mail server. */
import { createTransport } from 'nodemailer'
import type { World } from '../core/world.ts'

const PATIENCE = 20_000

/** The mail server to use; null when this world sends no mail. */
export const smtpCfg = ({ settings }: World) => (settings.mail.host ? settings.mail : null)

/** Answers whether the mail server took it. Never fails. */
export async function sendMail(world: World, to: string, subject: string, text: string) {
  const server = smtpCfg(world)
  if (!server) return false
  const { host, port, secure, user, pass } = server
  const transport = createTransport({
    host,
    port,
    secure,
    name: 'brimlake',
    ...(user && { auth: { user, pass } }),
    connectionTimeout: PATIENCE,
    greetingTimeout: PATIENCE,
    socketTimeout: PATIENCE,
  })
  try {
    await transport.sendMail({ from: server.from || user || 'brimlake@localhost', to, subject, text })
    return true
  } catch {
    return false
  } finally {
    transport.close()
  }
}
