// Makes a CHIP-8 game from its text: one instruction a line, with labels, numbers and `;` comments.

const START = 0x200

/** What each instruction looks like, and its code: x and y are registers, k a byte, n half a byte, a an address. */
const FORMS = Object.entries({
  CLS: '00E0',
  RET: '00EE',
  'JP a': '1aaa',
  'CALL a': '2aaa',
  'SE x k': '3xkk',
  'SNE x k': '4xkk',
  'SE x y': '5xy0',
  'LD x k': '6xkk',
  'ADD x k': '7xkk',
  'LD x y': '8xy0',
  'OR x y': '8xy1',
  'AND x y': '8xy2',
  'XOR x y': '8xy3',
  'ADD x y': '8xy4',
  'SUB x y': '8xy5',
  'SHR x': '8xx6',
  'SUBN x y': '8xy7',
  'SHL x': '8xxE',
  'SNE x y': '9xy0',
  'LD I a': 'Aaaa',
  'JP V0 a': 'Baaa',
  'RND x k': 'Cxkk',
  'DRW x y n': 'Dxyn',
  'SKP x': 'Ex9E',
  'SKNP x': 'ExA1',
  'LD x DT': 'Fx07',
  'LD x K': 'Fx0A',
  'LD DT x': 'Fx15',
  'LD ST x': 'Fx18',
  'ADD I x': 'Fx1E',
  'LD F x': 'Fx29',
  'LD B x': 'Fx33',
  'LD [I] x': 'Fx55',
  'LD x [I]': 'Fx65',
}).map(([form, code]) => ({ form: form.split(' '), code }))

const REGISTER = /^V[0-9A-F]$/
const WORDS = /^(I|\[I\]|DT|ST|K|F|B)$/

const numberOf = (text, labels) => labels.get(text) ?? Number(text.replace(/^%/, '0b'))

/** What one part of an instruction gives to its code, or undefined when it is something else. */
function part(kind, text, labels) {
  if (!'xyakn'.includes(kind) || kind.length > 1) return kind === text ? {} : undefined
  if ('xy'.includes(kind)) return REGISTER.test(text) ? { [kind]: text.slice(1) } : undefined
  if (REGISTER.test(text) || WORDS.test(text)) return undefined
  const width = { a: 3, k: 2, n: 1 }[kind]
  const value = numberOf(text, labels)
  if (!(value >= 0 && value < 16 ** width)) throw new Error(`${text} is no value here`)
  return { [kind]: value.toString(16).padStart(width, '0') }
}

function encode(words, labels) {
  for (const { form, code } of FORMS) {
    if (form.length !== words.length || form[0] !== words[0]) continue
    const values = {}
    const fits = form.slice(1).every((kind, n) => {
      const own = part(kind, words[n + 1], labels)
      return own && Object.assign(values, own)
    })
    if (!fits) continue
    const taken = { a: 0, k: 0 }
    const digits = [...code].map((sign) => (sign in values ? (values[sign][taken[sign]++] ?? values[sign]) : sign))
    return [Number.parseInt(digits.slice(0, 2).join(''), 16), Number.parseInt(digits.slice(2).join(''), 16)]
  }
  throw new Error(`Unknown instruction: ${words.join(' ')}`)
}

export function assemble(text) {
  const labels = new Map()
  const lines = []
  let at = START
  for (const line of text.split('\n')) {
    const [, label, rest] = /^\s*(?:([a-z]+):)?([^;]*)/.exec(line)
    if (label) labels.set(label, at)
    const words = rest.replaceAll(',', ' ').trim().split(/\s+/)
    if (!words[0]) continue
    lines.push(words)
    at += words[0] === 'DB' ? words.length - 1 : 2
  }
  return Uint8Array.from(
    lines.flatMap((words) =>
      words[0] === 'DB' ? words.slice(1).map((word) => numberOf(word, labels)) : encode(words, labels),
    ),
  )
}
