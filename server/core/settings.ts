/** What the owner sets for a world: flags first, then the environment, then the defaults. Read once, at start. */
import { randomBytes } from 'node:crypto'
import { mkdirSync, readFileSync, writeFileSync } from 'node:fs'
import { join, resolve } from 'node:path'

// Written in by the build; the sources by themselves have none.
declare const CLIENT_BUILD: string | undefined

export interface Settings {
  port: number
  host: string
  /** How many people online at once the world is made for. */
  worldCap: number
  /** Signs the session tokens. */
  secret: string
  /** Holds the data, uploads, plug-ins and public files, unless set apart. */
  appRoot: string
  /** Holds the server program, and with it the token secret, the push keys and the backups. */
  serverFolder: string
  dataFile: string
  uploadDir: string
  pluginsDir: string
  publicDir: string
  /** What an account without an upload tier may send, in megabytes. */
  maxUploadMb: number
  /** The console tells how each lighter copy of a video went. */
  mediaDebug: boolean
  /** Seconds of play that earn one payment. */
  arcadeBlockS: number
  /** Open the world's address in the system's browser once it listens. */
  open: boolean
  /** The world's address for everyone, without a slash at its end; empty when unknown. */
  publicUrl: string
  /** The worlds that pages offer, and that people may bring their accounts over from. */
  defaultWorlds: readonly string[]
  /** Worlds of the owner's on this machine or its network: nothing else there is called for anyone. */
  privateWorlds: readonly string[]
  updateToken: string
  backupPassphrase: string
  backupPushUrl: string
  demoPassword: string
  /** Path of the phone push service's account file. */
  fcmServiceJson: string
  founderName: string
  /** The media server for large calls, and what signs people in there; without one, pages connect to each other. */
  livekitUrl: string
  livekitKey: string
  livekitSecret: string
  /** The owner's relay for calls between people who can't reach one another; it needs all three. */
  ownRelay: { urls: readonly string[]; username: string; credential: string }
  /** What lent relays know people of this world by; without one they are not used. */
  fleetTurnSecret: string
  /** The public key that lenders may let the operators in with; without one, a file beside the program is read. */
  fleetPubkey: string
  /** Services that write, know and draw on request, without a key. Pages ask for the pictures themselves. */
  textService: string
  answerService: string
  imageService: string
  imageModel: string
  /** Services that draw and that find GIFs, each with keys of the owner's: without one it is never asked. */
  geminiService: string
  geminiKeys: readonly string[]
  /** Tried in their order. */
  geminiImageModels: readonly string[]
  giphyService: string
  giphyKey: string
  tenorService: string
  tenorKey: string
  /** The homebrew database that the Game Center searches, and where its authors' files lie. */
  homebrewService: string
  homebrewFiles: string
  mail: MailSettings
  version: string
  clientBuild: string
}

export interface MailSettings {
  /** Empty: this world sends no mail. */
  host: string
  port: number
  user: string
  pass: string
  from: string
  /** TLS from the first byte, instead of after a greeting. */
  secure: boolean
  /** Vouches for the server's certificate in place of the system's authorities. */
  ca?: string
}

/** `--name=value`, or `--name value` unless that value is a flag itself. Only the first counts. */
function flag(argv: readonly string[], name: string) {
  const at = argv.findIndex((word) => word === name || word.startsWith(`${name}=`))
  const word = argv[at]
  if (word === undefined) return undefined
  if (word !== name) return word.slice(name.length + 1)
  const next = argv[at + 1]
  return next?.startsWith('--') ? undefined : next
}

/** Words between commas. */
const list = (text = '') =>
  text
    .split(',')
    .map((word) => word.trim())
    .filter(Boolean)

/** Addresses between commas, each without a slash at its end. */
const addresses = (text?: string) => list(text).map((address) => address.replace(/\/$/, ''))

const IMAGE_MODELS = 'gemini-3.1-flash-image,gemini-2.5-flash-image,gemini-3-pro-image'

/** The whole number that a text begins with. */
const whole = (text: string | undefined, fallback: number) => Number(/^\s*(\d+)/.exec(text ?? '')?.[1]) || fallback

/** The secret is made once and kept: without it, every restart would end all sessions. */
function tokenSecret(folder: string) {
  const file = join(folder, 'data', '.jwt_secret')
  try {
    const kept = readFileSync(file, 'utf8').trim()
    if (kept.length >= 32) return kept
  } catch {}
  const secret = randomBytes(48).toString('hex')
  try {
    mkdirSync(join(folder, 'data'), { recursive: true })
    writeFileSync(file, secret, { mode: 0o600 })
    console.log('[auth] generated instance JWT secret (all sessions re-login once)')
  } catch (error) {
    console.error(`Every start logs everybody out: ${error instanceof Error ? error.message : error}`)
  }
  return secret
}

function versionIn(appRoot: string) {
  for (const file of ['version.json', 'package.json']) {
    try {
      const { version } = JSON.parse(readFileSync(join(appRoot, file), 'utf8'))
      return typeof version === 'string' && version ? version : '1.0.0'
    } catch {}
  }
  return '1.0.0'
}

/** `serverFolder` is where the program lies, which in an ordinary installation is the application's root as well. */
export function readSettings(
  argv: readonly string[],
  env: Record<string, string | undefined>,
  serverFolder: string,
  appRoot = serverFolder,
): Settings {
  const cap = Number.parseInt(env.WORLD_CAP ?? '', 10)
  return {
    port: whole(flag(argv, '--port') ?? env.PORT, 2828),
    host: (flag(argv, '--host') ?? env.HOST) || '0.0.0.0',
    worldCap: Number.isNaN(cap) ? 120 : Math.max(10, cap),
    secret: env.JWT_SECRET || tokenSecret(serverFolder),
    appRoot,
    serverFolder,
    dataFile: resolve(env.DATA_FILE || join(appRoot, 'data', 'db.json')),
    uploadDir: resolve(env.UPLOAD_DIR || join(appRoot, 'uploads')),
    pluginsDir: resolve(env.PLUGINS_DIR || join(appRoot, 'plugins')),
    publicDir: resolve(env.PUBLIC_DIR || join(appRoot, 'public')),
    maxUploadMb: whole(env.MAX_UPLOAD_MB, 25),
    mediaDebug: !!env.BM_MEDIA_DEBUG,
    arcadeBlockS: Math.max(60, whole(env.ARCADE_BLOCK_S, 18_000)),
    open: argv.includes('--open') || env.BRIMLAKE_OPEN === '1',
    publicUrl: (env.PUBLIC_URL ?? '').replace(/\/$/, ''),
    defaultWorlds: addresses(env.DEFAULT_SERVERS),
    privateWorlds: addresses(env.PRIVATE_WORLDS),
    updateToken: env.UPDATE_TOKEN ?? '',
    backupPassphrase: env.BACKUP_PASSPHRASE ?? '',
    backupPushUrl: env.BACKUP_PUSH_URL ?? '',
    demoPassword: env.DEMO_PASSWORD ?? '',
    fcmServiceJson: env.FCM_SERVICE_JSON ?? '',
    founderName: env.FOUNDER_NAME ?? '',
    livekitUrl: env.LIVEKIT_URL ?? '',
    livekitKey: env.LIVEKIT_KEY ?? '',
    livekitSecret: env.LIVEKIT_SECRET ?? '',
    ownRelay: {
      urls: list(env.OPERATOR_TURN_URLS)
        .filter((address) => /^turns?:/.test(address))
        .slice(0, 4),
      username: (env.OPERATOR_TURN_USER ?? '').slice(0, 128),
      credential: (env.OPERATOR_TURN_CRED ?? '').slice(0, 256),
    },
    fleetTurnSecret: (env.FLEET_TURN_SECRET ?? '').trim(),
    fleetPubkey: (env.FLEET_PUBKEY ?? '').trim(),
    textService: (env.TEXT_SERVICE || 'https://text.pollinations.ai').replace(/\/$/, ''),
    answerService: (env.ANSWER_SERVICE || 'https://api.duckduckgo.com').replace(/\/$/, ''),
    imageService: (env.IMAGE_SERVICE || 'https://image.pollinations.ai').replace(/\/$/, ''),
    imageModel: env.IMAGE_MODEL || 'flux',
    geminiService: (env.GEMINI_SERVICE || 'https://generativelanguage.googleapis.com').replace(/\/$/, ''),
    geminiKeys: list(env.GEMINI_KEYS),
    geminiImageModels: list(env.GEMINI_IMAGE_MODELS || IMAGE_MODELS),
    giphyService: (env.GIPHY_SERVICE || 'https://api.giphy.com').replace(/\/$/, ''),
    giphyKey: (env.GIPHY_KEY ?? '').trim(),
    tenorService: (env.TENOR_SERVICE || 'https://tenor.googleapis.com').replace(/\/$/, ''),
    tenorKey: (env.TENOR_KEY ?? '').trim(),
    homebrewService: (env.HOMEBREW_SERVICE || 'https://hh3.gbdev.io').replace(/\/$/, ''),
    homebrewFiles: (env.HOMEBREW_FILES || 'https://raw.githubusercontent.com').replace(/\/$/, ''),
    mail: {
      host: (env.SMTP_HOST ?? '').trim(),
      port: whole(env.SMTP_PORT, 587),
      user: env.SMTP_USER ?? '',
      pass: env.SMTP_PASS ?? '',
      from: env.SMTP_FROM ?? '',
      secure: env.SMTP_SECURE === '1',
    },
    version: versionIn(appRoot),
    clientBuild: typeof CLIENT_BUILD === 'string' ? CLIENT_BUILD : 'dev',
  }
}
