/** The page's fixed texts. Other languages have the same ones, in the same order. */
export const ENGLISH: Readonly<Record<string, string>> = {
  ...{ login: 'Log in', register: 'Register', username: 'Username', password: 'Password', email: 'Email' },
  remember: 'Remember me (stay logged in + save login on this device)',
  lockdev: 'Lock this device to my username (blocks other usernames here)',
  ...{ server: 'Server', enter: 'Enter Brimlake →', usecode: '📷 Use login code', passkey: '🔑 Passkey' },
  ...{ forgot: 'Forgot password?', saved: 'SAVED ACCOUNTS', tagline: 'Stay a while.' },
  freeself: 'Free. Open. Self-hosted. Ultra-HD.',
  ...{ search: 'Search or Ctrl+K', message: 'Message…', send: 'Send', attach: 'Attach files', gif: 'GIFs' },
  ...{ emoji: 'Emoji', poll: 'Poll', settings: 'Settings', profile: 'Profile', appearance: 'Appearance' },
  ...{ voice: 'Voice', keys: 'Shortcuts', access: 'Accessibility', security: 'Security', css: 'Custom CSS' },
  ...{ team: 'Team', admin: 'Admin', instances: 'Instances', about: 'About', dms: 'Direct Messages' },
  ...{ friends: 'Friends', discovery: 'Discovery', bots: 'Bots', quests: 'Quests', inbox: 'Inbox' },
  ...{ close: 'Close', cancel: 'Cancel', confirm: 'Confirm', save: 'Save', delete: 'Delete', edit: 'Edit' },
  ...{ copy: 'Copy', join: 'Join', leave: 'Leave', members: 'MEMBERS', channels: 'CHANNELS', online: 'online' },
  logout: 'Log Out',
}
/**
 * Position is the only link between a translated text and its key: `packOf` gives text number i
 * the key `KEYS[i]`, in the order in which `ENGLISH` spells them out. In the Spanish pack the text
 * at index 5, 'Recordarme…', thus lands on `remember`. A key added, moved or dropped in `ENGLISH`
 * needs the same change at the same place in each pack, or later texts shift onto wrong keys.
 * Texts beyond the last key all fall under the empty key.
 */
const KEYS = Object.keys(ENGLISH)

/** A language's texts by their keys. */
export const packOf = (texts: string) =>
  Object.fromEntries(
    texts
      .trim()
      .split(/\s*[|\n]\s*/)
      .map((text, i) => [KEYS[i] ?? '', text]),
  )
