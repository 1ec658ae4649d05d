/** Which game runs on this computer, told by the names of its programs. */
import { push, type Shell } from './shell.ts'

const PATIENCE = 8_000
const EVERY = 20_000

/** In the order in which they are looked for. */
export const GAME_EXES: Readonly<Record<string, string>> = {
  'eldenring.exe': 'Elden Ring',
  'bg3.exe': 'Baldur’s Gate 3',
  'stardew valley.exe': 'Stardew Valley',
  'fortniteclient-win64-shipping.exe': 'Fortnite',
  'valorant-win64-shipping.exe': 'VALORANT',
  'r5apex.exe': 'Apex Legends',
  'cs2.exe': 'Counter-Strike 2',
  'dota2.exe': 'Dota 2',
  'overwatch.exe': 'Overwatch 2',
  'rocketleague.exe': 'Rocket League',
  'gta5.exe': 'GTA V',
  'rdr2.exe': 'Red Dead Redemption 2',
  'cyberpunk2077.exe': 'Cyberpunk 2077',
  'witcher3.exe': 'The Witcher 3',
  'skyrimse.exe': 'Skyrim',
  'fallout4.exe': 'Fallout 4',
  'civilizationvi.exe': 'Civilization VI',
  'league of legends.exe': 'League of Legends',
  'leagueclient.exe': 'League of Legends',
  'destiny2.exe': 'Destiny 2',
  'pathofexile.exe': 'Path of Exile',
  'poe.exe': 'Path of Exile',
  'diablo iv.exe': 'Diablo IV',
  'wow.exe': 'World of Warcraft',
  'ffxiv_dx11.exe': 'FFXIV',
  'palworld-win64-shipping.exe': 'Palworld',
  'helldivers2.exe': 'HELLDIVERS 2',
  'among us.exe': 'Among Us',
  'minecraft.windows.exe': 'Minecraft',
  'forzahorizon5.exe': 'Forza Horizon 5',
  'mcc-win64-shipping.exe': 'Halo: MCC',
  'sotgame.exe': 'Sea of Thieves',
  'xboxpcapp.exe': 'Xbox',
  'gamebar.exe': 'Xbox Game Bar',
  'dolphin.exe': 'Dolphin (GameCube/Wii)',
  'pcsx2.exe': 'PCSX2 (PS2)',
  'rpcs3.exe': 'RPCS3 (PS3)',
  'cemu.exe': 'Cemu (Wii U)',
  'suyu.exe': 'Suyu (Switch)',
  'sudachi.exe': 'Sudachi (Switch)',
  'retroarch.exe': 'RetroArch',
  'duckstation.exe': 'DuckStation (PS1)',
  'ppsspp.exe': 'PPSSPP (PSP)',
  'mgba.exe': 'mGBA',
  'project64.exe': 'Project64 (N64)',
  'vita3k.exe': 'Vita3K',
  'xemu.exe': 'xemu (Xbox)',
  'flycast.exe': 'Flycast (Dreamcast)',
}

const listOf = ({ runtime }: Shell) =>
  runtime.platform === 'win32'
    ? runtime.run('tasklist', ['/FO', 'CSV', '/NH'], PATIENCE)
    : runtime.run('ps', ['-A', '-o', 'comm='], PATIENCE)

export async function detectGame(shell: Shell) {
  const list = (await listOf(shell).catch(() => '')).toLowerCase()
  return Object.entries(GAME_EXES).find(([program]) => list.includes(program))?.[1] ?? null
}

/** Tells the page once for each change. */
export async function watchGame(shell: Shell) {
  const game = await detectGame(shell)
  if (game === shell.lastGame) return
  shell.lastGame = game
  push(shell.windows.main, 'game-detected', game)
}

export function startGameWatch(shell: Shell) {
  const timer = setInterval(() => watchGame(shell), EVERY)
  shell.runtime.onQuit(() => clearInterval(timer))
}
