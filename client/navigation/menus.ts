/** The context menus of people and places. Their code comes when one of them first opens. */
import type { GuildChannel, GuildView } from '../../common/records/guild.ts'
import type { DmChannel } from '../../common/records/message.ts'
import { atPointer } from './context-menu.ts'

/**
 * Each opener imports its menu's module when called and hands it the coordinates and the subject;
 * after the first time the module loader returns the same module. The exported Menu functions are
 * called with a subject while a row is drawn and give back its handler, so drawing rows loads none
 * of this.
 */
const person = async (x: number, y: number, id: string) => (await import('./person-menu.ts')).personCtx(x, y, id)
const guild = async (x: number, y: number, own: GuildView) => (await import('./guild-menu.ts')).guildCtx(x, y, own)
const channel = async (x: number, y: number, own: GuildChannel) =>
  (await import('./channel-menu.ts')).channelCtx(x, y, own)
const dm = async (x: number, y: number, own: DmChannel) => (await import('./dm-menu.ts')).dmCtx(x, y, own)
const folder = async (x: number, y: number, id: string) => (await import('./folder-menu.ts')).folderCtx(x, y, id)

/**
 * Subject is inferred from the opener, so channelMenu accepts only a GuildChannel, for instance.
 */
const opens =
  <Subject>(open: (x: number, y: number, subject: Subject) => unknown) =>
  (subject: Subject) =>
    atPointer((x, y) => open(x, y, subject))

/**
 * For callers that already have coordinates and need no event handler.
 */
export const openPersonMenu = person
export const openGuildMenu = guild
/** For a right-click on each of them. */
export const personMenu = opens(person)
export const guildMenu = opens(guild)
export const channelMenu = opens(channel)
export const dmMenu = opens(dm)
export const folderMenu = opens(folder)
