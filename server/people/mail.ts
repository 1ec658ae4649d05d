/** Mail: short texts from the world, where its owner named a mail server. */
import { createTransport } from 'nodemailer'
import type { MailSettings } from '../core/settings.ts'
import { memory, type World } from '../core/world.ts'

const PATIENCE = 20_000

/** The mail server to use; null when this world sends no mail. */
export const smtpCfg = ({ settings }: World) => (settings.mail.host ? settings.mail : null)

/** Why the last letter was refused: a mail server that stays away is recorded once. */
const trouble = memory(() => ({ last: '' }))

function refused(world: World, { host, port }: MailSettings, error: unknown) {
  const why = error instanceof Error ? error.message : String(error)
  if (trouble(world).last !== why) world.srvErr('mail', `${host}:${port} took no letter: ${why}`)
  trouble(world).last = why
  return false
}

/** Answers whether the mail server took it, at the latest when patience ends. Never fails. */
export async function sendMail(world: World, to: string, subject: string, text: string) {
  const server = smtpCfg(world)
  if (!server) return false
  const { host, port, secure, user, pass, from, ca } = server
  const transport = createTransport({
    host,
    port,
    secure,
    name: 'brimlake',
    ...(user && { auth: { user, pass } }),
    ...(ca && { tls: { ca } }),
  })
  const letter = {
    from: from || user || 'brimlake@localhost',
    // Taken whole: read as a list, an address with a comma in it would be somebody else's as well.
    to: { name: '', address: to },
    subject,
    text,
    signal: AbortSignal.timeout(PATIENCE),
  }
  return transport.sendMail(letter).then(
    () => {
      trouble(world).last = ''
      return true
    },
    (error) => refused(world, server, error),
  )
}
