/** The mesh: one connection between each two participants, agreed on through the world's gateway. */

import { html } from 'lit-html'
import { guildLevel } from '../../common/levels.ts'
import type { VoiceSignal } from '../../common/records/voice.ts'
import { announce } from '../page/announce.ts'
import { api } from '../page/api.ts'
import { toast } from '../page/notices.ts'
import { tell } from '../page/socket.ts'
import { S } from '../page/state.ts'
import { repaint } from '../page/views.ts'
import { nameOf } from '../people/users.ts'
import { guildOf } from '../places/find.ts'
import { isStaff } from '../places/rights.ts'
import { call, type Peer, type RemoteMedia, stageChan, stateOf } from './call.ts'
import { audioKbps, pathKind } from './figures.ts'
import { debugLog, voiceLog } from './log.ts'
import { applyAudioOut } from './output.ts'
import { iceServers, prefetchRelay, relay } from './relay.ts'

declare module '../page/announce.ts' {
  interface PageEvents {
    /** Someone draws on the whiteboard or on a shared screen. */
    drawnInCall: VoiceSignal & { from: string }
  }
}

const DRAWINGS = ['annotate', 'wb', 'wb-cursor']
const LOOK_EVERY = 2_000
const RESTART_AFTER = 8_000
const GIVE_UP_AFTER = 25_000

const send = (kind: string, target: string, more: object) =>
  call.channel && tell('signal', { channelId: call.channel, kind, target, ...more })

/** Says which stream is a screen, before it arrives: nobody takes it for a camera then. */
export function tellScreen() {
  const { screenStream } = call
  send('screen-meta', '', { screenId: screenStream?.id ?? null, on: !!screenStream })
}

/** Whatever is done with one connection happens in turn. */
function inTurn(peer: Peer, work: () => Promise<unknown>) {
  peer.turn = peer.turn.then(work).catch(debugLog)
}

const guildAudioKbps = () => audioKbps(guildLevel(guildOf(call.channel)), stageChan()?.bitrate)

export async function tuneAudio({ pc }: Peer) {
  const sender = pc.getSenders().find(({ track }) => track?.kind === 'audio')
  if (!sender) return
  const sent = sender.getParameters()
  const [first = {}, ...rest] = sent.encodings ?? []
  await sender
    .setParameters({ ...sent, encodings: [{ ...first, maxBitrate: guildAudioKbps() * 1_000 }, ...rest] })
    .catch(() => {})
}

/** How the last connection found its way, for those who look after the world. */
export const lastPath = { kind: '', ms: 0 }

interface Candidate {
  candidateType?: string
  address?: string
  ip?: string
}

/** The pair of addresses that a connection uses, with how long its answers take. */
export async function pathOf(pc: RTCPeerConnection) {
  const stats: RTCStatsReport = await pc.getStats()
  let found: { local?: Candidate; remote?: Candidate; rtt?: number } = {}
  for (const report of stats.values()) {
    if (report.type !== 'candidate-pair' || !(report.nominated || report.selected)) continue
    found = {
      local: stats.get(report.localCandidateId),
      remote: stats.get(report.remoteCandidateId),
      rtt: report.currentRoundTripTime,
    }
  }
  return { stats, ...found }
}

export async function voicePathReport({ pc, since }: Peer, ok: boolean) {
  const ms = Date.now() - since
  const { local } = await pathOf(pc)
  const kind = pathKind(local?.candidateType, local?.address ?? local?.ip)
  const box = kind === 'relay' ? (relay()?.box ?? kind) : kind
  api('POST', '/api/voice/path', { box, ok, ms }).catch(() => {})
  Object.assign(lastPath, { kind, ms })
  repaint()
}

function tellUnreachable(id: string, { pc }: Peer) {
  const { connectionState, iceConnectionState } = pc
  voiceLog(`❌ peer ${nameOf(id)} unreachable (${connectionState}/${iceConnectionState})`)
  toast(
    isStaff()
      ? html`📶 Couldn't reach <b>${nameOf(id)}</b> (${connectionState}) — strict NAT needs a TURN relay (none online). Stats tell the full story.`
      : html`📶 Couldn't reach <b>${nameOf(id)}</b> — connection failed. Ask a founder to check it.`,
  )
}

/** When both would speak at once, the one with the lower id gives way and answers. */
const givesWay = (id: string) => (S.user?.id ?? '') < id

function restart(id: string, peer: Peer) {
  peer.pc.restartIce()
  if (!givesWay(id)) renegotiatePeer(id)
}

/** Sees a new connection through: one more try when it takes long, and a word when it fails. */
function watch(id: string, peer: Peer) {
  let restarted = false
  const look = () => {
    const took = Date.now() - peer.since
    const isUp = peer.pc.connectionState === 'connected'
    if (call.peers.get(id) !== peer) return clearInterval(timer)
    if (isUp || took > GIVE_UP_AFTER) {
      clearInterval(timer)
      voicePathReport(peer, isUp).catch(debugLog)
      if (!isUp) tellUnreachable(id, peer)
    } else if (took > RESTART_AFTER && !restarted) {
      restarted = true
      restart(id, peer)
    }
  }
  const timer = setInterval(look, LOOK_EVERY)
}

const mediaOf = (id: string): RemoteMedia => {
  const known = call.remote.get(id) ?? { camera: null, screens: new Map() }
  call.remote.set(id, known)
  return known
}

function addScreen(id: string, stream: MediaStream) {
  const { screens } = mediaOf(id)
  screens.set(stream.id, stream)
  for (const track of stream.getVideoTracks())
    track.addEventListener('ended', () => {
      screens.delete(stream.id)
      changed()
    })
}

function changed() {
  applyAudioOut()
  repaint()
}

/** The first stream of someone is their microphone and camera, unless they said that it is a screen. */
function receive(id: string, stream: MediaStream | undefined) {
  if (!stream) return
  const media = mediaOf(id)
  if (call.screenIds.get(id) === stream.id) {
    if (media.screens.has(stream.id)) return
    addScreen(id, stream)
    toast(html`📺 <b>${nameOf(id)}</b> is sharing their screen — double-click the tile to watch fullscreen`)
  } else if (media.camera && media.camera !== stream) addScreen(id, stream)
  else media.camera = stream
  changed()
}

export function makePeer(id: string): Peer {
  const known = call.peers.get(id)
  if (known) return known
  const config = { iceServers: iceServers() }
  prefetchRelay()
  const pc = new RTCPeerConnection(config)
  const peer: Peer = { pc, since: Date.now(), turn: Promise.resolve(), early: [], again: false }
  for (const stream of [call.localStream, call.screenStream])
    for (const track of stream?.getTracks() ?? []) if (stream) pc.addTrack(track, stream)
  pc.addEventListener('icecandidate', ({ candidate }) => {
    if (candidate?.candidate) send('ice', id, { candidate: candidate.toJSON() })
  })
  pc.addEventListener('track', ({ streams: [stream] }) => receive(id, stream))
  // It was up, and the way is gone: another one may be open.
  pc.addEventListener('connectionstatechange', () => pc.connectionState === 'failed' && restart(id, peer))
  call.peers.set(id, peer)
  tuneAudio(peer)
  watch(id, peer)
  return peer
}

export function closePeer(id: string) {
  call.peers.get(id)?.pc.close()
  call.peers.delete(id)
  call.remote.delete(id)
  call.screenIds.delete(id)
}

/** Before they have said hello, nobody's news are for this page: its own hello begins everything anew. */
let hasSaidHello = false

export function closePeers() {
  hasSaidHello = false
  for (const id of call.peers.keys()) closePeer(id)
  call.remote.clear()
  call.screenIds.clear()
}

async function offer(id: string, peer: Peer) {
  const { pc } = peer
  peer.again = pc.signalingState !== 'stable'
  if (peer.again) return
  // Whoever has no microphone still wants to hear.
  const asksForSound = pc.getTransceivers().some(({ receiver }) => receiver.track.kind === 'audio')
  if (!asksForSound) pc.addTransceiver('audio', { direction: 'recvonly' })
  await pc.setLocalDescription()
  send('offer', id, { sdp: pc.localDescription?.toJSON() })
}

/** Agrees anew on what a connection carries. */
export function renegotiatePeer(id: string) {
  const peer = call.peers.get(id)
  if (peer) inTurn(peer, () => offer(id, peer))
}

async function agree(id: string, peer: Peer, sdp: RTCSessionDescriptionInit) {
  const { pc } = peer
  await pc.setRemoteDescription(sdp)
  for (const candidate of peer.early.splice(0)) await pc.addIceCandidate(candidate).catch(debugLog)
  if (sdp.type === 'offer') {
    await pc.setLocalDescription()
    send('answer', id, { sdp: pc.localDescription?.toJSON() })
  }
  if (peer.again) await offer(id, peer)
}

async function takeOffer(id: string, peer: Peer, sdp: RTCSessionDescriptionInit) {
  const crossed = peer.pc.signalingState !== 'stable'
  if (crossed && !givesWay(id)) return
  // What the own offer was about still has to be said.
  peer.again ||= crossed
  await agree(id, peer, sdp)
}

async function addCandidate({ pc, early }: Peer, candidate: RTCIceCandidateInit) {
  if (pc.remoteDescription) await pc.addIceCandidate(candidate)
  else early.push(candidate)
}

function noteScreen(id: string, { on, screenId }: VoiceSignal) {
  if (on && typeof screenId === 'string') call.screenIds.set(id, screenId)
  else {
    call.screenIds.delete(id)
    call.remote.get(id)?.screens.clear()
  }
  changed()
}

const isRecord = (value: unknown): value is object => typeof value === 'object' && value !== null

function described(sdp: unknown, type: 'offer' | 'answer'): RTCSessionDescriptionInit | undefined {
  if (isRecord(sdp) && 'sdp' in sdp && typeof sdp.sdp === 'string') return { type, sdp: sdp.sdp }
}

/** Whoever is inside makes the offers; someone new only says hello. */
export function sayHello() {
  hasSaidHello = true
  send('hello', '', { sdp: null })
  if (call.screenStream) tellScreen()
}

const isLetIn = (userId: string | undefined) => {
  const state = stateOf(userId)
  return !!state && !state.lobbyWait
}

export function onSignal(signal: VoiceSignal & { from: string }) {
  const { channelId, from, kind, target, sdp, candidate } = signal
  if (!call.channel || channelId !== call.channel || from === S.user?.id) return
  if (!isLetIn(from) || !isLetIn(S.user?.id)) return
  if (DRAWINGS.includes(kind)) return announce('drawnInCall', signal)
  if (!hasSaidHello) return
  if (kind === 'screen-meta') return noteScreen(from, signal)
  if (kind === 'hello') {
    // They begin anew, so what connected them before is of no use.
    closePeer(from)
    if (call.screenStream) tellScreen()
    makePeer(from)
    return renegotiatePeer(from)
  }
  if (target !== S.user?.id) return
  const offered = kind === 'offer' && described(sdp, 'offer')
  if (offered) {
    const peer = makePeer(from)
    return inTurn(peer, () => takeOffer(from, peer, offered))
  }
  const peer = call.peers.get(from)
  if (!peer) return
  const answered = kind === 'answer' && described(sdp, 'answer')
  if (answered) inTurn(peer, () => agree(from, peer, answered))
  if (kind === 'ice' && isRecord(candidate)) inTurn(peer, () => addCandidate(peer, candidate))
}

/** Puts a track into every connection, in the place of the one that it follows or as a new one. */
export function sendTrack(track: MediaStreamTrack, stream: MediaStream, before?: MediaStreamTrack) {
  call.room?.send(track, stream, before)
  for (const [id, peer] of call.peers) {
    const sender = before && peer.pc.getSenders().find((own) => own.track === before)
    if (sender) sender.replaceTrack(track).catch(() => renegotiatePeer(id))
    else {
      peer.pc.addTrack(track, stream)
      renegotiatePeer(id)
    }
    tuneAudio(peer)
  }
}

export function dropTracks(tracks: readonly MediaStreamTrack[]) {
  call.room?.drop(tracks)
  for (const { pc } of call.peers.values())
    for (const sender of pc.getSenders()) if (sender.track && tracks.includes(sender.track)) pc.removeTrack(sender)
}
