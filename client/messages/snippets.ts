/** Texts that someone writes often, sent by their name. */
import { html } from 'lit-html'
import { toast } from '../page/notices.ts'
import { ent } from '../page/state.ts'
import { syncedMap } from '../page/synced-map.ts'
import { clearComposer } from './drafts.ts'

const LONGEST = 500

const snippets = syncedMap(
  'bm_snips',
  '/api/snippets',
  'snippets',
  '⚠️ Custom CSS/snippets not syncing to this world — will retry silently',
)

export const getSnips = snippets.read
export const pullSnips = snippets.pull

export function dropSnippet(name: string) {
  // Copies everything but that name into a new object, so the map that was read is not altered. An
  // unknown name writes the same entries back.
  const { [name]: _gone, ...others } = getSnips()
  snippets.write(others)
}

/** Answers whether it was kept, and says so. */
export function addSnippet(name: string, text: string) {
  // Names are kept in one form: " Good  Morning " becomes "good-morning".
  const [own, words] = [name.trim().toLowerCase().replace(/\s+/g, '-'), text.trim()]
  const cap = ent().includes('snip_plus') ? 100 : 30
  const all = getSnips()
  // Replacing a snippet that exists is allowed even at the cap, because the number doesn't grow.
  const isFull = !Object.hasOwn(all, own) && Object.keys(all).length >= cap
  const problem = !own || !words ? 'Name + text required' : isFull ? `Snippet cap reached (${cap})` : ''
  if (!problem) snippets.write({ ...all, [own]: words.slice(0, LONGEST) })
  toast(problem || '📝 Snippet saved')
  return !problem
}

function list() {
  clearComposer()
  const names = Object.keys(getSnips())
  if (!names.length) return toast('No snippets — add some in Settings → Keys')
  toast(html`📝 Snippets: ${names.map((name, i) => html`${i ? ' · ' : ''}<b>/snip ${name}</b>`)}`)
}

/** Takes a typed text that asks for a snippet, and sends that one. */
export function handleSnipCommand(typed: string, send: (text: string) => unknown) {
  // Takes "/snip" and "/snips" alike, with or without a name. "/snippet" doesn't match, as a space
  // or the end must follow.
  const found = /^\/snips?(?:\s+(.*))?$/.exec(typed)
  if (!found) return false
  const name = (found[1] ?? '').trim().toLowerCase()
  const all = getSnips()
  if (!name) list()
  else if (!Object.hasOwn(all, name)) toast(`No snippet “${name}” — /snips to list`)
  else {
    // Emptied here because sendMessage, for one, clears the composer only when it is called
    // without a text.
    clearComposer()
    send(all[name] ?? '')
  }
  // True means that the text was a command, even if the name was unknown and nothing was sent.
  return true
}
