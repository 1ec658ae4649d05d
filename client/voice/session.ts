/** Being in a call: the way in, what keeps it alive, and the way out, after which nothing of it is left running. */
import { html } from 'lit-html'
import { announce } from '../page/announce.ts'
import { api } from '../page/api.ts'
import { confirmModal } from '../page/dialogs.ts'
import { tfmt } from '../page/format.ts'
import { toast } from '../page/notices.ts'
import { tell } from '../page/socket.ts'
import { S } from '../page/state.ts'
import { lsGet, lsSet } from '../page/storage.ts'
import { repaint } from '../page/views.ts'
import { nameOf } from '../people/users.ts'
import { haptic } from '../places/alerts.ts'
import { participants, voiceStates } from '../places/calls.ts'
import { channelOf, guildOf } from '../places/find.ts'
import { call, callLabel, others, pushMicState, settle, stageChan, takesPart } from './call.ts'
import { connectAll, disconnectAll } from './connecting.ts'
import { voiceLog } from './log.ts'
import { applyMic, BLOCKED, capture, chained, stopMicChain } from './microphone.ts'
import { applyAudioOut } from './output.ts'
import { hasServer } from './provider.ts'
import { prefetchRelay } from './relay.ts'
import { isCardShown, playEndBlip, showCallingCard, startRingback, stopRing } from './rings.ts'
import { stopTalking, watchTalking } from './talking.ts'

const WEEK = 604_800_000
const BEAT = 20_000
/** A world that hasn't listed someone by then won't any more. */
const PATIENCE = 10_000

let heartbeat = 0
/** The join that is under way. Hanging up ends it, wherever it waits. */
let joining: object | null = null
let admit = (_in: boolean) => {}

const inside = (channelId: string) => participants(channelId).filter(({ userId }) => userId !== S.user?.id)

/** Before someone's first join in a while: who is there, and how it will be. */
async function previewed(channelId: string) {
  if (!guildOf(channelId)) return true
  const key = `bm_lobby_${channelId}`
  if (Date.now() - (Number(lsGet(key)) || 0) <= WEEK) return true
  const names = inside(channelId).map(({ userId }) => nameOf(userId))
  const who = names.length
    ? html`🟢 Inside now: <b>${names.join(', ')}</b>`
    : '🔕 Nobody else here yet — they hear a ring when you join'
  const how = `Mic test anytime: Settings → Voice → Echo booth · E2EE ${call.e2ee ? 'ON 🔐' : 'off'} · region ${call.region}`
  const name = channelOf(channelId)?.name ?? 'voice'
  const yes = await confirmModal(`Join #${name}?`, html`${who}<br><small>${how}</small>`, 'Join voice')
  lsSet(key, String(Date.now()))
  return yes
}

const timedOutUntil = () =>
  S.guilds
    .flatMap(({ members }) => members.find(({ userId }) => userId === S.user?.id)?.mutedUntil ?? 0)
    .find((until) => until > Date.now())

/** Tells whoever waits for it whether the world let this person in. */
export const admitted = (isIn: boolean) => admit(isIn)

const admission = () =>
  new Promise<boolean>((done) => {
    const giveUp = () => {
      toast('🚫 cannot join voice')
      done(false)
    }
    const timer = setTimeout(giveUp, PATIENCE)
    admit = (isIn) => {
      clearTimeout(timer)
      done(isIn)
    }
  })

function askIn(channelId: string) {
  const { mute, deaf, camera: video, region, e2ee } = call
  const answer = admission()
  tell('voice_join', { channelId, mute, deaf, video, region, e2ee })
  return answer
}

const beat = () => call.channel && tell('voice_heartbeat', { channelId: call.channel })

async function openMedia(own: object) {
  const stream = await capture().catch(() => null)
  // They hung up while the browser asked for the microphone.
  if (joining !== own) {
    for (const track of stream?.getTracks() ?? []) track.stop()
    return false
  }
  call.localStream = stream && chained(stream)
  if (!stream) {
    toast(BLOCKED)
    call.mute = true
  }
  applyMic()
  return true
}

/** Nobody may be there yet: they hear a ring, and so does this person while they wait. */
function callOthers(channelId: string, isQuiet: boolean) {
  if (others().length) return
  if (!isQuiet) startRingback()
  showCallingCard(callLabel(channelId), () => leaveVoice())
}

async function arrive(channelId: string, own: object) {
  clearInterval(heartbeat)
  heartbeat = window.setInterval(beat, BEAT)
  prefetchRelay()
  watchTalking()
  haptic('join')
  call.lastVoiceAt = Date.now()
  voiceLog('➕ you joined')
  repaint()
  const throughServer = await connectAll()
  if (joining !== own) return
  callOthers(channelId, throughServer)
  if (throughServer) toast(html`🔊 Joined voice via <b>LiveKit SFU</b> — built for crowds`)
  else if (!isCardShown()) toast(`🔊 Joined voice — region ${call.region}${call.e2ee ? ' · 🔐 E2EE on' : ''}`)
}

async function join(channelId: string, own: object) {
  if (!(await previewed(channelId))) return
  const until = timedOutUntil()
  if (until) return toast(`🔇 You are timed out — voice unlocks ${tfmt(until)}`)
  stopRing()
  if (call.channel) leaveVoice(true, true)
  joining = own
  settle(channelId)
  call.left = null
  call.began = Date.now()
  const channel = stageChan()
  if (channel?.region && channel.region !== 'auto') call.region = channel.region
  if (channel?.type === 'stage') call.mute = true
  repaint()
  // Known by the time that it matters.
  hasServer()
  if (!(await openMedia(own))) return
  const isIn = await askIn(channelId)
  if (joining !== own) return
  if (!isIn) return tearDown()
  if (call.deaf) setTimeout(toast, 1_500, '🎧 You are deafened — un-deafen to hear anyone (persists between calls)')
  // The world may have led them on to a room of their own.
  await arrive(call.channel ?? channelId, own)
}

/** Joins a channel's or a conversation's call, and leaves any other for it. */
export async function joinVoice(channelId: string) {
  if (joining) return toast('Joining already — one moment…')
  const own = {}
  joining = own
  try {
    await join(channelId, own)
  } finally {
    if (joining === own) joining = null
  }
}

/** Ends whatever ran for the call. The person's switches stay as they are. */
export function tearDown() {
  joining = null
  admit(false)
  clearInterval(heartbeat)
  stopTalking()
  disconnectAll()
  for (const stream of [call.localStream, call.screenStream])
    for (const track of stream?.getTracks() ?? []) track.stop()
  stopMicChain()
  Object.assign(call, { localStream: null, screenStream: null, channel: null, gid: null, dmid: null })
  Object.assign(call, { listed: false, elsewhere: false })
  announce('callEnded', {})
  pushMicState()
  applyAudioOut()
  repaint()
}

/** Without `tells` the world isn't told; with `quietly` there is no farewell, as when one call follows another. */
export function leaveVoice(tells = true, quietly = false) {
  const { channel } = call
  if (channel && !quietly) {
    playEndBlip()
    toast('📞 Call ended')
  } else stopRing()
  haptic('leave')
  if (channel) {
    voiceLog('➖ you left')
    if (tells) {
      tell('voice_leave', { channelId: channel })
      call.left = channel
    }
    // The page never waits for the world to show them gone.
    voiceStates[channel] = inside(channel)
  }
  tearDown()
}

const SILENT_MINUTES = 10

/** Whoever has been silent for long is moved to the guild's own room for that. */
export async function moveWhenAway() {
  const afk = S.guilds.find(({ id }) => id === call.gid)?.afk
  if (!afk?.channelId || !takesPart() || !call.listed) return
  if (call.deaf || call.screenStream || call.camera) return
  const silent = Date.now() - call.lastVoiceAt
  if (call.channel === afk.channelId || silent <= (afk.minutes || SILENT_MINUTES) * 60_000) return
  await api('POST', '/api/voice/move', { userId: S.user?.id, channelId: afk.channelId })
  toast('😴 Moved you to AFK (silent too long)')
}
