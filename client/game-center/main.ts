/** The Game Center: a page of its own around one game. */
import '../page/start.ts'
import { when } from '../page/announce.ts'
import { fill } from '../page/fields.ts'
import { S } from '../page/state.ts'
import { applyTheme } from '../page/theme.ts'
import { paintNow, view } from '../page/views.ts'
import { paintCheats } from './cheats.ts'
import { startEarning } from './earning.ts'
import { frame } from './frame.ts'
import './game-center.css'
import { nameFrom, startIntake } from './intake.ts'
import { loadCommunity, loadMyPicks } from './library.ts'
import { loadShop } from './market.ts'
import { loadSaves, savesContinueHint, takeSaves } from './saves.ts'
import { startGame } from './session.ts'
import { loadStarterList } from './shelf.ts'
import { paintStaffRoms } from './shelf-staff.ts'
import { startSnake } from './snake.ts'
import { readStanding } from './standing.ts'
import { chooseSystem } from './status.ts'
import { CORE_OF } from './systems.ts'
import { given, token } from './world.ts'

/**
 * Milliseconds between following a link and starting its game.
 */
const LINK_WAITS = 600
const REFRESH = 30_000

/** What a link asks for. */
function followLink() {
  // A system that `CORE_OF` lacks is passed over, and the game in the link still starts. A link
  // with a system alone just selects it.
  const sys = given.get('sys') ?? ''
  const rom = given.get('rom')
  if (sys in CORE_OF) chooseSystem(sys)
  if (!rom) return
  fill('romurl', rom)
  setTimeout(() => startGame(rom, nameFrom(rom, 'shared-rom')), LINK_WAITS)
}

/**
 * Zero lets the first focus with a session through.
 */
let refreshed = 0

/** Other people share and sell meanwhile, and the person may have logged in next door. */
async function refresh() {
  if (!token() || Date.now() - refreshed < REFRESH) return
  // Set before the first wait, so a second focus during the requests doesn't send them all again.
  refreshed = Date.now()
  S.token = token()
  // Read ahead of the lists, because its answer decides whether the starter list is loaded again.
  const told = await readStanding()
  await Promise.all([loadCommunity(), loadSaves(), loadMyPicks(), loadShop(), told && loadStarterList()])
}

applyTheme(S.settings.theme ?? 'dark')
// The frame has to be painted before `followLink` runs, which fills a field that the frame brings.
view('#room', frame)
paintNow()
followLink()
startSnake()
startEarning()
loadStarterList()
startIntake()
readStanding().then(paintStaffRoms)
// Without a session these wait: `refresh` loads them at a later focus, once there is a token.
if (token()) {
  loadCommunity()
  loadSaves()
  loadMyPicks()
  loadShop()
}
paintCheats()
addEventListener('focus', refresh)
takeSaves()
when('gameBegan', savesContinueHint)
