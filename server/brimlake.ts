/** Puts a world together: every subject, floor by floor, on one store. */
import { codes } from './accounts/codes.ts'
import { linked } from './accounts/linked.ts'
import { logIn } from './accounts/log-in.ts'
import { passkeys } from './accounts/passkeys.ts'
import { profile } from './accounts/profile.ts'
import { recovery } from './accounts/recovery.ts'
import { registration } from './accounts/registration.ts'
import { roaming } from './accounts/roaming.ts'
import { steam } from './accounts/steam.ts'
import { takeout } from './accounts/takeout.ts'
import { twoFactor } from './accounts/two-factor.ts'
import { accounts } from './admin/accounts.ts'
import { appeals } from './admin/appeals.ts'
import { apps } from './admin/apps.ts'
import { backups } from './admin/backups.ts'
import { broadcast } from './admin/broadcast.ts'
import { coowners } from './admin/coowners.ts'
import { discipline } from './admin/discipline.ts'
import { erasing } from './admin/erasing.ts'
import { host } from './admin/host.ts'
import { ledger } from './admin/ledger.ts'
import { legends } from './admin/legends.ts'
import { overview } from './admin/overview.ts'
import { reports } from './admin/reports.ts'
import { rules } from './admin/rules.ts'
import { botBuilder } from './bots/builder.ts'
import { customBots } from './bots/custom-bots.ts'
import { customCommands } from './bots/custom-commands.ts'
import { botDirectory } from './bots/directory.ts'
import { dripSteps } from './bots/drip.ts'
import { feeds } from './bots/feeds.ts'
import { artBattles } from './bots/games/art-battles.ts'
import { chatGames } from './bots/games/chat-games.ts'
import { stakes } from './bots/games/stakes.ts'
import { triviaNight } from './bots/games/trivia-night.ts'
import { giveaways } from './bots/giveaways.ts'
import { guildBots } from './bots/guild-bots.ts'
import { helper } from './bots/helper.ts'
import { botInstalling } from './bots/installing.ts'
import { modmail } from './bots/modmail.ts'
import { plugins } from './bots/plugins.ts'
import { posters } from './bots/posters.ts'
import { questions } from './bots/questions.ts'
import { reminders } from './bots/reminders.ts'
import { storyChannels } from './bots/story.ts'
import { xp } from './bots/xp.ts'
import { bootBackup } from './core/backups.ts'
import { health } from './core/health.ts'
import { managedStorage } from './core/managed-storage.ts'
import { pages } from './core/pages.ts'
import type { Settings } from './core/settings.ts'
import { makeWorld, type World } from './core/world.ts'
import { bounties } from './economy/bounties.ts'
import { bundles } from './economy/bundles.ts'
import { charity } from './economy/charity.ts'
import { crafting } from './economy/crafting.ts'
import { dyes } from './economy/dyes.ts'
import { flows } from './economy/flows.ts'
import { gifts } from './economy/gifts.ts'
import { guildQuests } from './economy/guild-quests.ts'
import { ideaPerks } from './economy/idea-perks.ts'
import { ideas } from './economy/ideas.ts'
import { lottie } from './economy/lottie.ts'
import { lottieGallery } from './economy/lottie-gallery.ts'
import { perks } from './economy/perks.ts'
import { pets } from './economy/pets.ts'
import { predictions } from './economy/predictions.ts'
import { proposals } from './economy/proposals.ts'
import { raffles } from './economy/raffles.ts'
import { rooms } from './economy/rooms.ts'
import { seasons } from './economy/seasons.ts'
import { showcase } from './economy/showcase.ts'
import { studio } from './economy/studio.ts'
import { trades } from './economy/trades.ts'
import { treasury } from './economy/treasury.ts'
import { trials } from './economy/trials.ts'
import { vault } from './economy/vault.ts'
import { accountSync } from './federation/account-sync.ts'
import { accountCopies } from './federation/copies.ts'
import { downloadAudit } from './federation/downloads/audit.ts'
import { downloads } from './federation/downloads/downloads.ts'
import { agents } from './federation/fleet/agents.ts'
import { fleetHealth } from './federation/fleet/health.ts'
import { lending as fleetLending } from './federation/fleet/lending.ts'
import { fleetStaff } from './federation/fleet/staff.ts'
import { followQueue } from './federation/follow-queue.ts'
import { peerInbox } from './federation/inbox.ts'
import { peerOutbox } from './federation/outbox.ts'
import { pairing } from './federation/pairing.ts'
import { publishing } from './federation/publishing.ts'
import { migrateTickets } from './federation/tickets.ts'
import { clientPacks } from './federation/updates/client-packs.ts'
import { peerUpdates } from './federation/updates/peer-updates.ts'
import { automod } from './guilds/automod.ts'
import { billing } from './guilds/billing.ts'
import { categories } from './guilds/categories.ts'
import { channels } from './guilds/channels.ts'
import { creating } from './guilds/creating.ts'
import { desk } from './guilds/desk.ts'
import { discovery } from './guilds/discovery.ts'
import { donations } from './guilds/donations.ts'
import { emojis } from './guilds/emojis.ts'
import { events } from './guilds/events.ts'
import { forum } from './guilds/forum.ts'
import { invites } from './guilds/invites.ts'
import { joining } from './guilds/joining.ts'
import { leaving } from './guilds/leaving.ts'
import { levels } from './guilds/levels.ts'
import { moderation } from './guilds/moderation.ts'
import { nicknames } from './guilds/nicknames.ts'
import { permissionAudit } from './guilds/permissions.ts'
import { questRoles } from './guilds/quest-roles.ts'
import { raidShield } from './guilds/raid.ts'
import { roleShop } from './guilds/role-shop.ts'
import { roles } from './guilds/roles.ts'
import { selling } from './guilds/selling.ts'
import { guildSettings } from './guilds/settings.ts'
import { soundpacks } from './guilds/soundpacks.ts'
import { statistics } from './guilds/statistics.ts'
import { takeover } from './guilds/takeover.ts'
import { tenure } from './guilds/tenure.ts'
import { guildList } from './guilds/view.ts'
import { guildWebhooks } from './guilds/webhooks.ts'
import { welcome } from './guilds/welcome.ts'
import { assistant } from './messages/assistant.ts'
import { assistantArt } from './messages/assistant-art.ts'
import { bridges } from './messages/bridges.ts'
import { deleting } from './messages/deleting.ts'
import { dms } from './messages/dms.ts'
import { editing } from './messages/editing.ts'
import { feed } from './messages/feed.ts'
import { followUps } from './messages/follow-ups.ts'
import { friends } from './messages/friends.ts'
import { gifs } from './messages/gifs.ts'
import { greetings } from './messages/greetings.ts'
import { history } from './messages/history.ts'
import { mediaWorker } from './messages/media/worker.ts'
import { notices } from './messages/notices.ts'
import { playback } from './messages/playback.ts'
import { polls } from './messages/polls.ts'
import { posting } from './messages/posting.ts'
import { presence } from './messages/presence.ts'
import { publicProfiles } from './messages/profile.ts'
import { quietThreads } from './messages/quiet-threads.ts'
import { reactions } from './messages/reactions.ts'
import { scheduled } from './messages/scheduled.ts'
import { messageSearch } from './messages/search.ts'
import { stickerPacks } from './messages/sticker-packs.ts'
import { synced } from './messages/synced.ts'
import { themes } from './messages/themes.ts'
import { translation } from './messages/translation.ts'
import { uploads } from './messages/uploads.ts'
import { webhooks } from './messages/webhooks.ts'
import { ascendants } from './people/ascendants.ts'
import { boot } from './people/boot.ts'
import { push } from './people/push.ts'
import { search } from './people/search.ts'
import { sessions } from './people/sessions.ts'
import { statuses } from './people/statuses.ts'
import { homebrew } from './retro/homebrew.ts'
import { lending } from './retro/lending.ts'
import { romShop } from './retro/rom-shop.ts'
import { roms } from './retro/roms.ts'
import { cloudSaves } from './retro/saves.ts'
import { starters } from './retro/starters.ts'
import { jukebox } from './voice/jukebox.ts'
import { mediaServer } from './voice/media-server.ts'
import { voiceModeration } from './voice/moderation.ts'
import { relays } from './voice/relays.ts'
import { voiceRooms } from './voice/rooms.ts'
import { voiceSignals } from './voice/signals.ts'
import { arcade } from './wallet/arcade.ts'
import { claims } from './wallet/claims.ts'
import { earning } from './wallet/earning.ts'
import { household } from './wallet/household.ts'
import { walletLock } from './wallet/lock.ts'
import { referrals } from './wallet/referrals.ts'

/**
 * What isn't in this list doesn't take part. Without `xp`, for one, nobody would gain levels by
 * writing, and its routes would not exist. So a new subject needs both its import and a place
 * here. The inner lists only arrange the lines: spreading makes one flat list, in which `boot`
 * comes fourth, right after `health`. Subjects are called in this order, so routes and listeners
 * are registered in it as well; whoever moves an entry should look at what its neighbours register
 * for the same path or event.
 */
const subjects: readonly ((world: World) => void)[] = [
  ...[managedStorage, pages, health],
  ...[boot, sessions, statuses, ascendants, search, push],
  ...[walletLock, household, earning, claims, referrals, arcade],
  ...[levels, permissionAudit, guildList, creating, channels, categories, forum, guildSettings, leaving, roles],
  ...[invites, joining, discovery, welcome, questRoles, guildWebhooks, events, takeover],
  ...[moderation, raidShield, automod, desk],
  ...[emojis, soundpacks, nicknames, roleShop, donations, statistics, tenure, billing, selling],
  ...[registration, logIn, twoFactor, codes, recovery, passkeys, roaming, profile, steam, linked, takeout],
  ...[
    presence,
    feed,
    posting,
    scheduled,
    history,
    webhooks,
    editing,
    deleting,
    reactions,
    polls,
    quietThreads,
    followUps,
    bridges,
    greetings,
  ],
  ...[
    messageSearch,
    dms,
    friends,
    publicProfiles,
    synced,
    stickerPacks,
    themes,
    uploads,
    playback,
    mediaWorker,
    notices,
  ],
  ...[translation, assistant, gifs, assistantArt],
  ...[voiceRooms, voiceSignals, voiceModeration, mediaServer, relays, jukebox],
  ...[perks, bundles, vault, showcase, gifts, trades, crafting, dyes, pets, rooms, ideas, ideaPerks],
  ...[lottie, lottieGallery, studio, proposals],
  ...[seasons, trials, guildQuests, bounties, raffles, predictions, treasury, charity, flows],
  ...[botDirectory, botInstalling, helper, guildBots, reminders, customCommands, customBots, botBuilder],
  ...[chatGames, stakes, triviaNight, artBattles, storyChannels],
  ...[plugins, posters, xp, modmail, feeds, questions, dripSteps, giveaways],
  ...[lending, roms, starters, romShop, cloudSaves, homebrew],
  ...[pairing, peerInbox, peerOutbox, accountSync, accountCopies, migrateTickets, publishing, followQueue],
  ...[fleetLending, agents, fleetStaff, fleetHealth, downloads, downloadAudit, clientPacks, peerUpdates],
  ...[backups, host],
  ...[discipline, erasing, reports, appeals, ledger, rules],
  ...[overview, accounts, broadcast, apps, coowners, legends],
]

/** Opens a world: it has its store and does its work, and answers once it is told to `listen`. */
export async function openWorld(settings: Settings): Promise<World> {
  // The world has to be there first, as it is the one thing that each subject is given. At this
  // point it has its settings but has not been told to load, so nothing should yet count on what
  // was saved.
  const world = makeWorld(settings)
  // Subjects sign up here and do their work later. `xp` shows the pattern: it registers its routes
  // and a listener for posted messages, and reads `world.store` only inside them. A subject that
  // read the store right here would do so before loading. Nothing is awaited in this loop, so a
  // subject must have signed up by the time it returns; the next would not wait for a promise. One
  // that throws ends the opening, and neither the loading nor the backup is reached.
  for (const subject of subjects) subject(world)
  // Loading follows the sign-up, so handlers should reach for `world.store` at the time they run
  // and not hold on to a part of it from before. Fields that subjects add to the store, such as
  // `xp` and `trivia`, are optional in its type: a store may come without them. That is why their
  // readers fall back to an empty record, and a new field needs the same care.
  world.load()
  // Placed between loading and the announcement: the world has been told to load, and listeners
  // for "loaded" have not yet had a chance to change anything. Because it is awaited, the
  // announcement holds until the backup step is done. If that step fails, the failure goes to
  // whoever called `openWorld`; "loaded" is then not announced and no world is returned.
  await bootBackup(world)
  // The moment for subjects to do what needs saved data, which they can't do while signing up. A
  // listener has to be registered in the loop above to hear this; one added after `openWorld`
  // returns has missed it. The event carries nothing, since a subject has known its world from the
  // start.
  world.announce('loaded', {})
  // Handed over only now, so a caller who awaits it and then lets it listen takes no request
  // before the loading, the backup step and the announcement have had their turn.
  return world
}
