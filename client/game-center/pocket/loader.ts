/** A small emulator package: it plays the tiny games of one simple machine, by the page's contract for packages. */
import { html, nothing, render } from 'lit-html'
import { fromBase64, toBase64 } from '../../page/base64.ts'
import { emulator, type Slot } from '../contract.ts'
import { controls } from './controls.ts'
import { look } from './look.ts'
import { cheat, Fault, frame, HEIGHT, type Machine, powerOn, resume, stateOf, WIDTH } from './machine.ts'

const SIXTIETH = 1_000 / 60
/** How much of a point's light is left a frame after it went out: what blinks reads as steady. */
const GLOW = 0.55

const bytesOf = async (url: string) => {
  const answer = await fetch(url)
  // fetch resolves for a 404 as well, and an error page must not be run as a game.
  if (!answer.ok) throw new Error(`The answer was ${answer.status}.`)
  return new Uint8Array(await answer.arrayBuffer())
}

/** The last save of each game stays on the device. */
function kept(key: string, state?: Uint8Array) {
  // With a state it saves first; either way it answers with what is stored. When storage refuses,
  // the given state or an empty one comes back, and `load` takes an empty one for nothing saved.
  try {
    if (state) localStorage.setItem(key, toBase64(state))
    return fromBase64(localStorage.getItem(key) ?? '')
  } catch {
    return state ?? new Uint8Array()
  }
}

/** The machine's one tone. */
function speaker() {
  // An oscillator can be started only once, so it runs as long as the game does and only its
  // loudness goes up and down.
  const audio = new AudioContext()
  const loudness = new GainNode(audio, { gain: 0 })
  const tone = new OscillatorNode(audio, { type: 'triangle', frequency: 523 })
  tone.connect(loudness).connect(audio.destination)
  tone.start()
  return {
    sound(on: boolean) {
      // Browsers may hold audio back until someone acts on the page, so waking it is tried
      // whenever a tone is due.
      if (on && audio.state === 'suspended') audio.resume()
      // A short glide instead of a jump avoids a click at both ends of the tone.
      loudness.gain.setTargetAtTime(on ? 0.16 : 0, audio.currentTime, 0.008)
    },
    close: () => audio.close(),
  }
}

/**
 * The function it returns remembers the light of each point, and every call fades it one step.
 */
function painter(canvas: HTMLCanvasElement, accent: string, background: string) {
  const pen = canvas.getContext('2d')
  const light = new Float32Array(WIDTH * HEIGHT)
  const colours = pen?.createLinearGradient(0, 0, 0, HEIGHT)
  colours?.addColorStop(0, '#eef1ff')
  colours?.addColorStop(0.8, '#c3c9ff')
  colours?.addColorStop(1, accent)
  return ({ screen }: Machine) => {
    if (!pen || !colours) return
    pen.globalAlpha = 1
    pen.fillStyle = background
    pen.fillRect(0, 0, WIDTH, HEIGHT)
    pen.fillStyle = colours
    for (const [at, lit] of screen.entries()) {
      // A point that went out goes 1, 0.55, 0.30, 0.17, 0.09, 0.05 and is skipped from the sixth
      // step on, at 0.03.
      const now = lit ? 1 : (light[at] ?? 0) * GLOW
      light[at] = now
      if (now < 0.05) continue
      pen.globalAlpha = now
      // Points lie row by row: number 130 is column 2 of row 2.
      pen.fillRect(at % WIDTH, Math.floor(at / WIDTH), 1, 1)
    }
  }
}

async function start() {
  const { settings } = emulator()
  const player = document.querySelector<HTMLElement>(settings?.player ?? '#')
  if (!settings || !player || !settings.gameUrl) return
  const { gameUrl, gameName, gameId, cheats, loadStateUrl, accent, background } = settings
  const place = Object.assign(document.createElement('div'), { className: 'pocket', tabIndex: 0 })
  const canvas = Object.assign(document.createElement('canvas'), { width: WIDTH, height: HEIGHT })
  canvas.setAttribute('role', 'img')
  canvas.setAttribute('aria-label', gameName ?? '')
  place.style.background = background
  player.replaceChildren(place)

  const paint = painter(canvas, accent, background)
  // One signal ends everything: it takes the window's listeners off and stops the loop.
  const ended = new AbortController()
  // The cheats switched on in the menu. It begins empty, so an armed cheat does nothing until it
  // is ticked.
  const active = new Set<string>()
  const own = `bm_pocket_${gameId}`
  let machine: Machine | undefined
  let game = new Uint8Array()
  let voice: ReturnType<typeof speaker> | undefined
  // Any text here covers the screen and makes the game rest; emptying it lets the game run.
  let words = `Loading ${gameName}…`
  let told = ''
  let [paused, muted, open] = [false, false, false]

  const change = (work: () => void) => () => {
    work()
    show()
  }
  /** A fault stays on the screen, with a way to begin again. */
  function guarded(work: () => void) {
    try {
      work()
    } catch (error) {
      // Only the machine's own faults become a message; other errors are passed on.
      if (!(error instanceof Fault)) throw error
      words = error.message
    }
    show()
  }

  const restart = () =>
    guarded(() => {
      words = ''
      machine = powerOn(game)
    })
  const save = change(() => {
    if (!machine) return
    const state = stateOf(machine)
    kept(own, state)
    told = 'Saved'
    emulator().saved?.({ state })
  })
  // `resume` checks a save before it writes anything, so a refused one leaves the machine as it
  // was. The message is cleared last, so loading a good save also leads out of a fault.
  const load = () =>
    guarded(() => {
      const state = kept(own)
      told = state.length ? 'Loaded' : 'Nothing saved yet'
      if (!state.length || !machine) return
      resume(machine, state)
      words = ''
    })
  const pause = change(() => (paused = !paused))
  const mute = change(() => (muted = !muted))
  const menu = change(() => (open = !open))
  // The slots that are no keys of the machine; the controls hand these over once per press, not on
  // repeats.
  const functions: Readonly<Record<Slot, () => void>> = { 24: save, 25: load, 26: mute, 28: pause }
  const input = controls(settings, (slot) => functions[slot]?.())

  const switches = () =>
    cheats.map(([description, code]) => {
      // `delete` answers false when the code wasn't there, and only then is it added. Switching
      // off stops the writing but doesn't restore the old value.
      const turn = change(() => active.delete(code) || active.add(code))
      return html`<label><input type="checkbox" class="switch" .checked=${active.has(code)} @change=${turn}>${description}</label>`
    })
  const menuPart = () => html`
    <div class="menu" role="dialog" aria-label="Menu">
      <h3>${gameName}</h3>
      <p>Arrow keys steer, Z is A and Enter is Start. A gamepad works as well.</p>
      <h3>Cheats</h3>
      ${cheats.length ? switches() : html`<p>None armed. Arm some in the Cheats panel, then start the game again.</p>`}
      <h3>Game</h3>
      <button type="button" @click=${restart}>Start over</button>
      <button type="button" @click=${() => place.requestFullscreen?.()}>Full screen</button>
      <button type="button" @click=${menu}>Close</button>
    </div>`
  // Draws the bar, menu and messages, not the game. The same canvas element goes in each time, so
  // its picture stays.
  const show = () =>
    render(
      html`
        <style>${look}</style>
        ${canvas}
        <div class="bar">
          <button type="button" aria-expanded=${open} @click=${menu}>Menu <kbd>F1</kbd></button>
          <button type="button" aria-pressed=${paused} @click=${pause}>${paused ? 'Go on' : 'Pause'} <kbd>Space</kbd></button>
          <button type="button" @click=${save}>Save state <kbd>1</kbd></button>
          <button type="button" @click=${load}>Load state <kbd>2</kbd></button>
          <button type="button" aria-pressed=${muted} @click=${mute}>${muted ? 'Sound on' : 'Sound off'} <kbd>3</kbd></button>
          <small role="status">${told}</small>
        </div>
        ${input.pad()}
        ${words ? html`<div class="words"><p>${words}</p>${game.length ? html`<button type="button" @click=${restart}>Start over</button>` : nothing}</div>` : nothing}
        ${open ? menuPart() : nothing}`,
      place,
    )

  function end() {
    ended.abort()
    voice?.close()
    // Forgetting the voice lets `end` run twice without closing the audio twice.
    voice = undefined
  }
  // The page's `pause` ends this game for good, unlike the button in the bar.
  const emulated = { pause: end }

  let last = 0
  function tick(now: number) {
    if (ended.signal.aborted) return
    if (!place.isConnected) return end()
    // Asked for before any work, so the loop outlives a rest or a fault and the game can go on
    // after Start over.
    requestAnimationFrame(tick)
    const rests = paused || open || !!words || !machine || !place.checkVisibility()
    voice?.sound(!rests && !muted && !!machine?.sound)
    if (rests || !machine) {
      // Time spent resting isn't owed afterwards.
      last = now
      return
    }
    // After a pause of the browser's own, the game goes on where it was instead of catching up.
    last = Math.max(last, now - 4 * SIXTIETH)
    // Screens may call a little early, hence the millisecond of grace: from 1000 the next frame is
    // due at 1016.7, and a call at 1016 still counts. Leaving before `down` matters, since that
    // call empties the quick taps and a faster screen would lose them.
    if (last + SIXTIETH > now + 1) return
    const down = input.down()
    try {
      // A late call makes up whole frames, so 50 ms behind means three, and at most four after a
      // long gap. Adding to `last` keeps the remainder for the next call.
      for (; last + SIXTIETH <= now + 1; last += SIXTIETH) {
        // Written before every frame, because the game may have changed the value in the one
        // before.
        for (const code of active) cheat(machine, code)
        frame(machine, down)
      }
    } catch (error) {
      // The text makes the next tick rest, so a broken game doesn't fault again and again.
      words = error instanceof Fault ? error.message : String(error)
      show()
    }
    paint(machine)
  }

  function press(event: KeyboardEvent) {
    if (!place.checkVisibility()) return
    if (event.key === 'F1') {
      event.preventDefault()
      menu()
    } else input.press(event)
  }
  const { signal } = ended
  addEventListener('keydown', press, { signal })
  addEventListener('keyup', input.lift, { signal })
  // A window without focus gets no keyup, and a held key would stay down.
  addEventListener('blur', input.letGo, { signal })

  show()
  try {
    const [rom, state] = await Promise.all([bytesOf(gameUrl), loadStateUrl ? bytesOf(loadStateUrl) : undefined])
    // Another game may have taken the place meanwhile.
    if (!place.isConnected) return end()
    game = rom
    machine = powerOn(game)
    if (state) resume(machine, state)
    words = ''
    voice = speaker()
  } catch (error) {
    words = `The game did not load. ${error instanceof Error ? error.message : ''}`
  }
  show()
  emulator().game = emulated
  place.focus({ preventScroll: true })
  requestAnimationFrame(tick)
}

start()
