/** Arranging the rail by hand: guilds are dragged into an order, onto one another and into folders. */
import { toast } from '../page/notices.ts'
import { S } from '../page/state.ts'
import { paintNow } from '../page/views.ts'
import { changeRail, type RailPrefs, railGuilds } from './rail-prefs.ts'

const GUILD = 'text/rail-guild'
const FOLDER = 'text/rail-folder'
/** A press that ends a drag opens nothing. */
const AFTER_DRAG = 400
let dragged = 0

export const endsDrag = () => Date.now() - dragged < AFTER_DRAG

export const dragFrom = (what: { guild: string } | { folder: string }) => (event: DragEvent) => {
  dragged = Date.now()
  if ('guild' in what) event.dataTransfer?.setData(GUILD, what.guild)
  else event.dataTransfer?.setData(FOLDER, what.folder)
}

const initial = (id: string) => S.guilds.find((guild) => guild.id === id)?.name[0]?.toUpperCase()

const newId = () => `f_${Date.now().toString(36)}${Math.random().toString(36).slice(2, 5)}`

/** Two guilds make a folder; one dropped on a guild of a folder joins it. */
function group(prefs: RailPrefs, guild: string, target: string) {
  const folder = prefs.folders.find(({ ids }) => ids.includes(target))
  if (folder) Object.assign(folder, { ids: [...folder.ids, guild], open: true })
  else {
    const [first, second] = [initial(guild), initial(target)]
    const name = first && second ? first + second : 'Group'
    prefs.folders.push({ id: newId(), name, color: '', ids: [target, guild], open: true })
  }
}

/** Takes the guild out of the order, which names all of them then, and puts it in again at that place. */
function place(prefs: RailPrefs, guild: string, at: (others: readonly string[]) => number) {
  const others = [...new Set([...prefs.order, ...S.guilds.map(({ id }) => id)])].filter((id) => id !== guild)
  prefs.order = others.toSpliced(at(others), 0, guild)
}

/** Puts the guild before the first one whose middle lies below the pointer. */
function reorder(prefs: RailPrefs, guild: string, { clientY }: DragEvent) {
  const buttons = [...document.querySelectorAll<HTMLElement>('#guild-list > [data-guild-id]')]
  const below = buttons.find((button) => {
    const { top, height } = button.getBoundingClientRect()
    return top + height / 2 > clientY
  })
  const before = below?.dataset.guildId
  if (before === guild) return
  place(prefs, guild, (others) => (before ? others.indexOf(before) : others.length))
}

/** The same by key: Alt and an arrow take it past its neighbour. */
export const moveByKey = (guild: string) => (event: KeyboardEvent) => {
  const by = event.altKey && { ArrowUp: -1, ArrowDown: 1 }[event.key]
  if (!by) return
  event.preventDefault()
  const { others: shown } = railGuilds()
  const at = shown.findIndex(({ id }) => id === guild)
  const neighbour = at < 0 ? undefined : shown[at + by]
  if (!neighbour) return
  changeRail((prefs) => place(prefs, guild, (others) => others.indexOf(neighbour.id) + (by > 0 ? 1 : 0)))
  paintNow()
  if (event.target instanceof HTMLElement) event.target.focus()
}

export function railDrop(event: DragEvent, target: { guild?: string; folder?: string }) {
  event.preventDefault()
  event.stopPropagation()
  unmarkDrop(event)
  stopScroll()
  const guild = event.dataTransfer?.getData(GUILD)
  if (event.dataTransfer?.getData(FOLDER) && !target.folder)
    return toast('📁 Drag servers into a folder, or right-click the folder itself to move it')
  if (!guild) return
  changeRail((prefs) => {
    for (const folder of prefs.folders) folder.ids = folder.ids.filter((id) => id !== guild)
    const folder = prefs.folders.find(({ id }) => id === target.folder)
    if (folder) Object.assign(folder, { ids: [...folder.ids, guild], open: true })
    else if (target.guild && target.guild !== guild) group(prefs, guild, target.guild)
    else if (!target.guild) reorder(prefs, guild, event)
  })
  if (target.guild !== guild) toast('🗂️ Rail updated')
}

const DROP = 'drop-here'

export function markDrop(event: DragEvent) {
  event.preventDefault()
  if (event.currentTarget instanceof Element) event.currentTarget.classList.add(DROP)
}

export const unmarkDrop = ({ currentTarget }: DragEvent) =>
  currentTarget instanceof Element && currentTarget.classList.remove(DROP)

const NEAR_EDGE = 70
const STEP = 14
let scrolling = 0

export function stopScroll() {
  cancelAnimationFrame(scrolling)
  scrolling = 0
}

/** Near the ends of the rail, whatever is dragged brings more of it into view. */
export function overRail(event: DragEvent) {
  event.preventDefault()
  const { currentTarget: rail, clientY } = event
  if (!(rail instanceof Element)) return
  const { top, bottom } = rail.getBoundingClientRect()
  const by = clientY < top + NEAR_EDGE ? -STEP : clientY > bottom - NEAR_EDGE ? STEP : 0
  stopScroll()
  const scroll = () => {
    rail.scrollTop += by
    scrolling = requestAnimationFrame(scroll)
  }
  if (by) scroll()
}
