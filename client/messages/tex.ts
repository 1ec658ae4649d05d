/** Formulas: the part of TeX that people type in a chat, drawn with plain elements. */
import { html, type TemplateResult } from 'lit-html'

const SYMBOLS: Readonly<Record<string, string>> = {
  sum: '∑',
  int: '∫',
  prod: '∏',
  infty: '∞',
  pm: '±',
  times: '×',
  div: '÷',
  cdot: '·',
  leq: '≤',
  geq: '≥',
  neq: '≠',
  approx: '≈',
  to: '→',
  rightarrow: '→',
  leftarrow: '←',
  leftrightarrow: '↔',
  hellip: '…',
  cdots: '⋯',
  alpha: 'α',
  beta: 'β',
  gamma: 'γ',
  delta: 'δ',
  epsilon: 'ε',
  zeta: 'ζ',
  eta: 'η',
  theta: 'θ',
  iota: 'ι',
  kappa: 'κ',
  lambda: 'λ',
  mu: 'μ',
  nu: 'ν',
  xi: 'ξ',
  pi: 'π',
  rho: 'ρ',
  sigma: 'σ',
  tau: 'τ',
  upsilon: 'υ',
  phi: 'φ',
  chi: 'χ',
  psi: 'ψ',
  omega: 'ω',
  Gamma: 'Γ',
  Delta: 'Δ',
  Sigma: 'Σ',
  Omega: 'Ω',
  cap: '∩',
  cup: '∪',
  in: '∈',
  forall: '∀',
  exists: '∃',
  partial: '∂',
  nabla: '∇',
  deg: '°',
  perp: '⊥',
  angle: '∠',
}

type Piece = string | TemplateResult

const PIECE = /\\[a-z]+|\\\\|\\.|[\s\S]/giu
/** Deeper than anyone writes: what lies below is shown flat. */
const DEEPEST = 20

/** Reads the pieces, whose next one is the last of the list, up to the brace that closes the group, or to the end. */
function read(pieces: string[], depth: number): Piece[] {
  const shown: Piece[] = []
  while (pieces.length) {
    const piece = pieces.pop() ?? ''
    if (piece === '}') break
    shown.push(one(piece, pieces, depth))
  }
  return shown
}

/** What follows a command: a group in braces, or the next piece alone. */
function argument(pieces: string[], depth: number): Piece[] {
  while (pieces.at(-1)?.trim() === '') pieces.pop()
  const next = pieces.pop() ?? ''
  if (next === '{') return depth < DEEPEST ? read(pieces, depth + 1) : []
  return [one(next, pieces, depth + 1)]
}

function one(piece: string, pieces: string[], depth: number): Piece {
  if (depth > DEEPEST) return piece
  if (piece === '{') return html`${read(pieces, depth + 1)}`
  if (piece === '^') return html`<sup>${argument(pieces, depth)}</sup>`
  if (piece === '_') return html`<sub>${argument(pieces, depth)}</sub>`
  if (!piece.startsWith('\\')) return piece
  const name = piece.slice(1)
  if (name === '\\') return html`<br>`
  if (name === 'left' || name === 'right') return ''
  if (name === 'text') return html`${argument(pieces, depth)}`
  if (name === 'sqrt') return html`√<span class="root">${argument(pieces, depth)}</span>`
  if (name === 'frac')
    return html`<span class="fraction"><span>${argument(pieces, depth)}</span><span>${argument(pieces, depth)}</span></span>`
  return Object.hasOwn(SYMBOLS, name) ? (SYMBOLS[name] ?? '') : name
}

export const tex = (formula: string, block: boolean) => {
  const shown = read((formula.match(PIECE) ?? []).reverse(), 0)
  return block ? html`<div class="formula">${shown}</div>` : html`<span class="formula">${shown}</span>`
}
