/** Making servers, inviting people and shaping channels. Each screen's code comes when it is first opened. */
import { screen } from '../page/screens.ts'
import { followModeration } from './moderated.ts'

/**
 * Each entry hands over a name and a loader. A loader resolves to the opening function itself,
 * uncalled, so the arguments for opening can be supplied after the import has finished.
 */
export function startServerSettings() {
  screen('new-guild', async () => (await import('./new-guild.ts')).openNewGuild)
  screen('invite', async () => (await import('./invites.ts')).openInvite)
  screen('roles', async () => (await import('./roles.ts')).openRoles)
  // Shares its module with the screen above. A module is evaluated once, so whichever of the two
  // opens second finds the code loaded and the module's state as the first left it.
  screen('member-roles', async () => (await import('./roles.ts')).openMemberRoles)
  screen('server-settings', async () => (await import('./dialog.ts')).openServerSettings)
  screen('moderation', async () => (await import('./moderation.ts')).openModeration)
  screen('moderate', async () => (await import('./moderate.ts')).openModModal)
  screen('channel-create', async () => (await import('./channel-form.ts')).openChannelCreate)
  screen('channel-edit', async () => (await import('./channel-form.ts')).openChannelEdit)
  screen('welcome-gate', async () => (await import('./welcome-gate.ts')).openWelcomeGate)
  screen('bots', async () => (await import('./bot-directory.ts')).openBots)
  screen('webhooks', async () => (await import('./webhooks.ts')).openWebhooks)
  screen('bridges', async () => (await import('./bridges.ts')).openBridges)
  screen('modmail', async () => (await import('./modmail.ts')).openModmail)
  // Comes from a static import and runs at once, without waiting for a moderation screen to be
  // opened.
  followModeration()
}
