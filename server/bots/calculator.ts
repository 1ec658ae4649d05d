/** Arithmetic as people type it: read by these rules, and never run as code. */

const LONGEST = 100

/** A number, or a sign. A zero before another digit makes none. */
const TOKEN = /\s*(?:((?!0\d)(?:\d+\.?\d*|\.\d+))|(\*\*|[-+*/%()]))/y

function tokensOf(text: string) {
  const tokens: string[] = []
  TOKEN.lastIndex = 0
  while (TOKEN.lastIndex < text.length) {
    const [, number, sign] = TOKEN.exec(text) ?? []
    const token = number ?? sign
    if (token === undefined) return undefined
    tokens.push(token)
  }
  return tokens
}

const SUMS: Readonly<Record<string, (a: number, b: number) => number>> = {
  '+': (a, b) => a + b,
  '-': (a, b) => a - b,
}
const PRODUCTS: typeof SUMS = {
  '*': (a, b) => a * b,
  '/': (a, b) => a / b,
  '%': (a, b) => a % b,
}

/** What the tokens come to. Where they make no sense, that is not a number. */
function worth(tokens: string[]) {
  const takes = (token: string) => tokens[0] === token && !!tokens.shift()

  const chain = (signs: typeof SUMS, part: () => number) => () => {
    let value = part()
    for (;;) {
      const join = signs[tokens[0] ?? '']
      if (!join) return value
      tokens.shift()
      value = join(value, part())
    }
  }

  function single(): number {
    if (!takes('(')) return Number(/^[\d.]/.test(tokens[0] ?? '') ? tokens.shift() : Number.NaN)
    const value = sum()
    return takes(')') ? value : Number.NaN
  }
  function signed(): number {
    if (takes('-')) return -signed()
    return takes('+') ? signed() : single()
  }
  /** What a power is taken of has no sign of its own: nobody agrees on what it would belong to. */
  function power(): number {
    const hasSign = tokens[0] === '-' || tokens[0] === '+'
    const value = signed()
    if (!takes('**')) return value
    return hasSign ? Number.NaN : value ** power()
  }
  const sum = chain(SUMS, chain(PRODUCTS, power))

  const value = sum()
  return tokens.length ? Number.NaN : value
}

/** The value, with ten decimals at most, or nothing for what has none. */
export function calcExpr(text: string) {
  const tokens = tokensOf(text.slice(0, LONGEST).trim())
  const value = tokens?.length ? worth(tokens) : Number.NaN
  return Number.isFinite(value) ? String(Number(value.toFixed(10))) : null
}
