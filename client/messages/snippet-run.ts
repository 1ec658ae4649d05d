/** Runs a script that someone posted, on request: in a frame of its own that reaches nothing of this page. */
import { html, render } from 'lit-html'

type Kind = 'log' | 'ret' | 'err' | 'note'
interface Line {
  kind: Kind
  text: string
}

const LONGEST = 4_000
const MOST_LINES = 50

/** What runs inside the frame: it hands every word that the script says to this page. */
const stage = (run: string, code: string) => `<script>
  const tell = (type, text) => parent.postMessage({ sbx: ${JSON.stringify(run)}, type, text: String(text).slice(0, 2000) }, '*')
  console.log = (...words) => tell('log', words.join(' '))
  console.error = (...words) => tell('log', 'ERROR: ' + words.join(' '))
  onerror = (message) => tell('err', message)
  try {
    const value = (0, eval)(${JSON.stringify(code).replace(/</g, '\\u003c')})
    if (value !== undefined) tell('ret', value)
  } catch (error) {
    tell('err', (error && error.stack) || error)
  }
  tell('done', '')
</script>`

/** Paints into the element what the script says, until it is done or took too long. */
export function runSnippet(code: string, output: HTMLElement) {
  const run = `sbx${Math.random().toString(36).slice(2, 10)}`
  const frame = document.createElement('iframe')
  const lines: Line[] = []
  const paint = (waiting = '') => {
    const shown = lines.slice(-MOST_LINES).map(({ kind, text }) => html`<div class=${kind}>${text}</div>`)
    render(shown.length ? shown : waiting || 'no output', output)
  }
  const listen = ({ source, data }: MessageEvent) => {
    if (source !== frame.contentWindow || data?.sbx !== run) return
    if (data.type === 'done') return finish()
    const text = String(data.text)
    lines.push({
      kind: data.type === 'ret' || data.type === 'err' ? data.type : 'log',
      text: data.type === 'ret' ? `=> ${text}` : text,
    })
    paint()
  }
  const finish = (note = '') => {
    clearTimeout(timer)
    removeEventListener('message', listen)
    if (note) lines.push({ kind: 'note', text: note })
    paint()
    frame.remove()
  }
  const timer = setTimeout(() => finish('(stopped after 4s — infinite loop?)'), LONGEST)
  addEventListener('message', listen)
  output.hidden = false
  paint('running…')
  frame.hidden = true
  frame.setAttribute('sandbox', 'allow-scripts')
  frame.srcdoc = stage(run, code)
  document.body.append(frame)
}
