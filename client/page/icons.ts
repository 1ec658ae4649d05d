/** Drawings: line icons by name, and the mark. */
import { html, nothing, svg } from 'lit-html'
import {
  ArrowRight,
  AtSign,
  Check,
  ChevronDown,
  CircleAlert,
  Clapperboard,
  CloudOff,
  Copy,
  CopyPlus,
  Download,
  Ellipsis,
  Eye,
  EyeOff,
  Fingerprint,
  Globe,
  HatGlasses,
  Headphones,
  Info,
  KeyRound,
  LifeBuoy,
  Lock,
  LogOut,
  Mail,
  Menu,
  MessageSquare,
  Monitor,
  Moon,
  Pencil,
  Pin,
  Plus,
  QrCode,
  RefreshCw,
  Search,
  ShieldCheck,
  SlidersHorizontal,
  Smartphone,
  Trash2,
  TriangleAlert,
  User,
  UserPlus,
  Users,
  Waves,
  X,
} from 'lucide'

const drawings = {
  accounts: Users,
  add: Plus,
  alert: CircleAlert,
  at: AtSign,
  back: LifeBuoy,
  chat: MessageSquare,
  check: Check,
  close: X,
  copy: Copy,
  copyAccount: CopyPlus,
  device: Monitor,
  down: ChevronDown,
  download: Download,
  edit: Pencil,
  fingerprint: Fingerprint,
  go: ArrowRight,
  headphones: Headphones,
  hidden: EyeOff,
  id: Info,
  incognito: HatGlasses,
  invite: UserPlus,
  key: KeyRound,
  lock: Lock,
  logOut: LogOut,
  mail: Mail,
  menu: Menu,
  more: Ellipsis,
  night: Moon,
  offline: CloudOff,
  phone: Smartphone,
  pin: Pin,
  qr: QrCode,
  remove: Trash2,
  retry: RefreshCw,
  search: Search,
  SlidersHorizontal,
  Clapperboard,
  clips: Clapperboard,
  settings: SlidersHorizontal,
  shield: ShieldCheck,
  user: User,
  visible: Eye,
  warning: TriangleAlert,
  water: Waves,
  world: Globe,
}

export type IconName = keyof typeof drawings

const SVG = 'http://www.w3.org/2000/svg'
let sheet: SVGElement | undefined

/** Every drawing stands once in the page; icons point at it. */
function draw(name: IconName) {
  if (!sheet) {
    sheet = document.createElementNS(SVG, 'svg')
    sheet.setAttribute('hidden', '')
    document.body.append(sheet)
  }
  const symbol = document.createElementNS(SVG, 'symbol')
  symbol.id = `i-${name}`
  symbol.setAttribute('viewBox', '0 0 24 24')
  for (const [tag, attributes] of drawings[name]) {
    const shape = document.createElementNS(SVG, tag)
    for (const [key, value] of Object.entries(attributes)) shape.setAttribute(key, String(value))
    symbol.append(shape)
  }
  sheet.append(symbol)
}

const drawn = new Set<IconName>()

export function icon(name: IconName) {
  if (!drawn.has(name)) {
    drawn.add(name)
    draw(name)
  }
  return html`<svg class="ico" aria-hidden="true"><use href="#i-${name}"></use></svg>`
}

/** A drawn control keeps its words for those who don't see it, and shows them to the pointer. */
export const iconButton = (name: IconName, words: string, run?: (event: Event) => void, pressed?: boolean) => html`
  <button type="button" class="icon-button" aria-label=${words} data-tip=${words} aria-pressed=${pressed ?? nothing} @click=${run}>
    ${icon(name)}
  </button>`

/** The bolt whose lower half breaks into level slices, like its light on water. */
export const mark = (size = 28) => {
  const bolt =
    'M22.6 1.6 7 20.4c-1 1.2-.2 3 1.4 3h7.2L12.6 40h8.8l9.9-14.3c.9-1.3 0-3-1.6-3h-6.9l4.4-18.9c.4-2-3-3.6-4.6-2.2Z'
  const slices = [30, 33.4, 36.8]
  return html`<svg class="mark" viewBox="0 0 40 44" width=${size} height=${size * 1.1} aria-hidden="true">
    <defs>
      <linearGradient id="mark-light" x2="0" y2="1">
        <stop offset="0" stop-color="var(--text)"></stop>
        <stop offset=".5" stop-color="var(--accent-ink)"></stop>
        <stop offset="1" stop-color="var(--accent2-ink)"></stop>
      </linearGradient>
      <mask id="mark-slices">
        <rect width="40" height="44" fill="#fff"></rect>
        ${slices.map((y) => svg`<rect y=${y} width="40" height="1.3" fill="#000"></rect>`)}
      </mask>
    </defs>
    <path d=${bolt} fill="url(#mark-light)" mask="url(#mark-slices)"></path>
  </svg>`
}
