/** Roles as a profile shows them, from the guild that both people are in. */
import { html } from 'lit-html'
import type { Role } from '../../common/records/guild.ts'
import { guildMember, S } from '../page/state.ts'

/** The open guild when they are in it, else the first that both are in. */
export const sharedGuild = (id: string) =>
  [S.activeGuild, ...S.guilds].find((guild) => guild && guildMember(guild.id, id))

export const roleChip = ({ name, color, icon: glyph }: Role) =>
  html`<span><i class="gem" style="--own: ${color || '#99AAB5'}"></i>${glyph} ${name}</span>`
