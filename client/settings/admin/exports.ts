/** Accounts and bans as tables for other programs. */
import { html } from 'lit-html'
import { toast } from '../../page/notices.ts'
import { saveFile } from '../../page/save-file.ts'
import { allBans } from './bans.ts'
import { press } from './controls.ts'
import { accountsCalled } from './people.ts'

/**
 * Each cell is quoted, so commas and line breaks within it do not split the table. A quote inside
 * is doubled: `a "b"` becomes `"a ""b"""`. Null and undefined give an empty cell, while 0 and
 * false are written out.
 */
const cell = (value: unknown) => `"${String(value ?? '').replaceAll('"', '""')}"`

/**
 * Has no notion of headings: callers pass them as the first row. Rows are parted by line breaks,
 * with none after the last.
 */
export const csv = (rows: readonly (readonly unknown[])[]) => rows.map((row) => row.map(cell).join(',')).join('\n')

const csvDl = (name: string, rows: readonly (readonly unknown[])[]) =>
  saveFile(new Blob([csv(rows)], { type: 'text/csv' }), name)

/**
 * The values have to stand in the same order as the headings, since only their position ties them
 * together. The empty name asks for accounts without narrowing them down.
 */
async function saveUsers() {
  const users = await accountsCalled('')
  csvDl('brimlake-users.csv', [
    ['id', 'username', 'disc', 'bot', 'diamonds', 'strikes', 'banned', 'createdAt'],
    ...users.map((own) => [
      ...[own.id, own.username, own.discriminator, own.bot, own.diamonds, own.strikes, own.banned, own.createdAt],
    ]),
  ])
  toast('📥 Users CSV downloaded')
}

/**
 * Asks for the bans afresh, so the file does not depend on what the pane last showed.
 */
async function saveBans() {
  const bans = await allBans()
  csvDl('brimlake-bans.csv', [
    ['userId', 'username', 'reason', 'by', 'at', 'expiresAt'],
    ...bans.map(({ userId, username, reason, by, at, expiresAt }) => [userId, username, reason, by, at, expiresAt]),
  ])
  toast('📥 Bans CSV downloaded')
}

export const exports = () => html`
  <div class="line">${press('Users CSV', saveUsers, { id: 'export-users' })}${press('Bans CSV', saveBans, { id: 'export-bans' })}</div>
  <small>The users file holds the first 100 accounts.</small>`
