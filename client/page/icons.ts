/** Drawings: line icons by name, and the mark. Each stands once in the page; what shows it only points there. */
import { html, nothing } from 'lit-html'
import {
  ArrowRight,
  ArrowUp,
  AtSign,
  Ban,
  Bell,
  BellOff,
  Bot,
  Calendar,
  Camera,
  ChartNoAxesColumn,
  Check,
  ChevronDown,
  ChevronRight,
  CircleAlert,
  CircleCheck,
  Clapperboard,
  CloudOff,
  Compass,
  Copy,
  CopyPlus,
  Crown,
  Download,
  Ellipsis,
  Eye,
  EyeOff,
  Fingerprint,
  Flag,
  Folder,
  Gamepad2,
  Gem,
  Gift,
  Globe,
  Hash,
  HatGlasses,
  Headphones,
  House,
  type IconNode,
  IdCard,
  Image,
  Inbox,
  Info,
  KeyRound,
  LifeBuoy,
  Link,
  Lock,
  LockOpen,
  LogOut,
  Mail,
  Megaphone,
  Menu,
  MessageSquare,
  Mic,
  Monitor,
  Moon,
  Music,
  Palette,
  PenLine,
  Phone,
  Pin,
  Plus,
  QrCode,
  RadioTower,
  RefreshCw,
  Reply,
  Search,
  Settings2,
  Share,
  ShieldCheck,
  Smartphone,
  Smile,
  SmilePlus,
  Sparkles,
  Star,
  Tag,
  Timer,
  Trash2,
  TriangleAlert,
  Upload,
  User,
  UserPlus,
  Users,
  Volume2,
  VolumeX,
  Waves,
  X,
  Zap,
} from 'lucide'

/**
 * `satisfies` checks that each value is a lucide drawing, yet keeps the exact keys, from which
 * `IconName` is made. A plain type annotation would widen them to `string`, and misspelt names
 * would pass.
 */
const drawings = {
  accounts: Users,
  add: Plus,
  alert: CircleAlert,
  announce: Megaphone,
  at: AtSign,
  back: LifeBuoy,
  ban: Ban,
  bolt: Zap,
  bot: Bot,
  calendar: Calendar,
  camera: Camera,
  channel: Hash,
  chat: MessageSquare,
  check: Check,
  clip: Clapperboard,
  close: X,
  copy: Copy,
  copyAccount: CopyPlus,
  crown: Crown,
  device: Monitor,
  discover: Compass,
  diamond: Gem,
  done: CircleCheck,
  down: ChevronDown,
  download: Download,
  edit: PenLine,
  fingerprint: Fingerprint,
  flag: Flag,
  folder: Folder,
  game: Gamepad2,
  gift: Gift,
  go: ArrowRight,
  headphones: Headphones,
  hidden: EyeOff,
  home: House,
  id: IdCard,
  image: Image,
  inbox: Inbox,
  incognito: HatGlasses,
  info: Info,
  invite: UserPlus,
  key: KeyRound,
  link: Link,
  lock: Lock,
  logOut: LogOut,
  look: Palette,
  mail: Mail,
  menu: Menu,
  mic: Mic,
  more: Ellipsis,
  music: Music,
  muted: BellOff,
  next: ChevronRight,
  night: Moon,
  notify: Bell,
  offline: CloudOff,
  phone: Smartphone,
  phoneCall: Phone,
  pin: Pin,
  poll: ChartNoAxesColumn,
  qr: QrCode,
  remove: Trash2,
  react: SmilePlus,
  reply: Reply,
  retry: RefreshCw,
  search: Search,
  send: ArrowUp,
  settings: Settings2,
  share: Share,
  shield: ShieldCheck,
  silent: VolumeX,
  smile: Smile,
  sound: Volume2,
  sparkles: Sparkles,
  stage: RadioTower,
  star: Star,
  tag: Tag,
  timer: Timer,
  unlock: LockOpen,
  upload: Upload,
  user: User,
  visible: Eye,
  warning: TriangleAlert,
  water: Waves,
  world: Globe,
} satisfies Record<string, IconNode>

export type IconName = keyof typeof drawings
/** A shared drawing by its name. A screen that loads later hands over its own, imported from lucide. */
export type Drawing = IconName | IconNode

const SVG = 'http://www.w3.org/2000/svg'

/**
 * The same nested form as lucide's own nodes, so that its drawings and the handmade gradient both
 * go through `shape`.
 */
type Shapes = readonly [tag: string, attributes: Record<string, string | number | undefined>, inside?: Shapes][]

/**
 * Builds an element and, by calling itself, all that stands inside it. The SVG namespace is
 * needed: `createElement` would make unknown HTML elements, which draw nothing.
 */
function shape(...[tag, attributes, inside = []]: Shapes[number]): Element {
  const element = document.createElementNS(SVG, tag)
  for (const [name, value] of Object.entries(attributes)) element.setAttribute(name, String(value))
  element.append(...inside.map((each) => shape(...each)))
  return element
}

/** The brim light, for strokes of drawings. */
const brim: Shapes[number] = [
  'linearGradient',
  { id: 'brim', gradientUnits: 'userSpaceOnUse', x1: 3, x2: 21 },
  [
    ['stop', { 'stop-color': 'var(--accent-ink)' }],
    ['stop', { offset: 1, 'stop-color': 'var(--accent2-ink)' }],
  ],
]

let sheet: Element | undefined

/** Where all drawings stand. It takes no room, but has to be rendered for its colours to work. */
const drawingSheet = () => {
  // A sheet that was taken out of the page counts as lost. Its ids then point nowhere, so `known`
  // is emptied along with it, and each drawing is added again when it is next asked for.
  if (sheet?.isConnected) return sheet
  known.clear()
  sheet = shape('svg', { width: 0, height: 0, style: 'position:absolute', 'aria-hidden': 'true' }, [brim])
  document.body.append(sheet)
  return sheet
}

/**
 * Keyed by the lucide array itself, not by a name: a screen that hands over a drawing already used
 * by name gets the same symbol.
 */
const known = new Map<IconNode, string>()

/**
 * Answers the id of a drawing's symbol and adds the symbol on first use. Ids count up with the
 * map: the first drawing becomes `i0`, the second `i1`, and asking for the first again gives `i0`
 * without a new symbol.
 */
function place(drawing: IconNode) {
  // This has to come before the look into `known`, since a fresh sheet empties that map; an id
  // read earlier could belong to the lost sheet.
  const to = drawingSheet()
  const id = known.get(drawing) ?? `i${known.size}`
  if (!known.has(drawing)) to.append(shape('symbol', { id, viewBox: '0 0 24 24' }, drawing))
  known.set(drawing, id)
  return id
}

/**
 * Rendering has a side effect here: the symbol is put into the sheet before the template that
 * points to it is made, so `document.body` has to exist by then.
 */
export const icon = (drawing: Drawing) => html`
  <svg class="ico" aria-hidden="true"><use href="#${place(typeof drawing === 'string' ? drawings[drawing] : drawing)}"></use></svg>`

/** A drawn control keeps its words for those who don't see it, and shows them to the pointer. */
export const iconButton = (drawing: Drawing, words: string, run?: (event: Event) => void, pressed?: boolean) => html`
  <button type="button" class="icon-button" aria-label=${words} data-tip=${words} aria-pressed=${pressed ?? nothing} @click=${run}>
    ${icon(drawing)}
  </button>`

/** The mark of the house. */
export const mark = () => html`<i class="mark" aria-hidden="true"></i>`
