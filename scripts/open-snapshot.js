// Opens an encrypted snapshot: BACKUP_PASSPHRASE=… node scripts/open-snapshot.js db-….enc writes db-….json beside it.
import { createDecipheriv, scryptSync } from 'node:crypto'
import { readFileSync, writeFileSync } from 'node:fs'

const [, , file = ''] = process.argv
const passphrase = process.env.BACKUP_PASSPHRASE
if (!passphrase || !file.endsWith('.enc')) {
  console.error('Usage: BACKUP_PASSPHRASE=… node scripts/open-snapshot.js db-….enc')
  process.exit(1)
}

const snapshot = readFileSync(file)
// The same salt, vector and tag as in server/core/backups.ts.
const key = scryptSync(passphrase, 'quorin-lanterns', 32)
const decipher = createDecipheriv('aes-256-gcm', key, snapshot.subarray(0, 12)).setAuthTag(snapshot.subarray(12, 28))
try {
  const opened = Buffer.concat([decipher.update(snapshot.subarray(28)), decipher.final()])
  const copy = file.replace(/enc$/, 'json')
  writeFileSync(copy, opened, { mode: 0o600 })
  console.log(`Opened as ${copy}`)
} catch {
  console.error('It does not open: the pass phrase is another one, or the file is damaged.')
  process.exit(1)
}
