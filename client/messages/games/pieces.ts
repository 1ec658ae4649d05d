/** Pieces of the board games: their glyphs, and how each is drawn. */
import { html, nothing } from 'lit-html'
import { Circle, Crown, type IconNode, X } from 'lucide'
import type { ChatGame } from '../../../common/records/game.ts'
import { icon } from '../../page/icons.ts'

const MEN: Readonly<Record<string, string>> = { k: '♚', q: '♛', r: '♜', b: '♝', n: '♞', p: '♟' }

/** Both sides of chess share their glyphs: the colour tells them apart. */
export function gamePiece({ kind }: Pick<ChatGame, 'kind'>, piece: string) {
  if (!piece) return ''
  if (kind === 'checkers') return piece === 'b' ? '⚫' : piece === 'w' ? '⚪' : piece === 'B' ? '⬛' : '⬜'
  return MEN[piece.toLowerCase()] ?? ''
}

const disc = (x: number, y: number, r: number) =>
  `M${x} ${y - r}a${r} ${r} 0 1 1 0 ${2 * r} ${r} ${r} 0 1 1 0-${2 * r}z`
const FOOT = 'M5.4 21.6a.9.9 0 0 1-.9-.9v-.7c0-1.2 1-2.1 2.1-2.1h10.8c1.2 0 2.1 1 2.1 2.1v.7a.9.9 0 0 1-.9.9z'

/** One outline for each piece, so that its edge is drawn around the whole of it. */
const drawn = (...parts: string[]): IconNode => [['path', { d: [...parts, FOOT].join('') }]]

const DRAWINGS: Readonly<Record<string, IconNode>> = {
  '♟': drawn(disc(12, 7.3, 3.5), 'M8.5 10.2h7v1.6h-7z', 'M10 11h4c.2 3 1 5.2 2.7 7.5H7.3c1.7-2.3 2.5-4.5 2.7-7.5z'),
  '♜': drawn('M6 3.4h3v1.9h1.7V3.4h2.6v1.9H15V3.4h3v5.3l-2.1 1.9.8 7.9H7.3l.8-7.9L6 8.7z'),
  '♝': drawn(
    disc(12, 3.4, 1.5),
    'M12 4.3c3 2.3 4.6 4.7 4.6 7.1 0 1.7-.9 3-2.3 3.8H9.7c-1.4-.8-2.3-2.1-2.3-3.8 0-2.4 1.6-4.8 4.6-7.1z',
    'M9.3 14.6h5.4c.2 1.4.8 2.7 2 3.9H7.3c1.2-1.2 1.8-2.5 2-3.9z',
    'M14.7 7.3l-2.8 2.8.7.7L15.4 8z',
  ),
  '♞': drawn(
    'M10.6 2.6l1.8 1.6c4.2.6 6.5 4.2 6.5 9.2 0 1.9-.2 3.5-.6 5H7.1c.2-2.8 2.9-4.1 3.6-6.7-1.2.8-2.3 1.1-3.5 1.2l-1.3 1.2c-.5.5-1.2.4-1.6-.1l-1-1.3c-.4-.5-.4-1.1 0-1.6 1.9-2.4 2.4-5 4.7-6.5z',
    'M9.2 6.9a.8.8 0 1 0 0 1.6.8.8 0 1 0 0-1.6z',
  ),
  '♛': drawn(
    ...[disc(4.2, 7.2, 1.5), disc(8.1, 4.7, 1.5), disc(12, 3.7, 1.5), disc(15.9, 4.7, 1.5), disc(19.8, 7.2, 1.5)],
    'M4.3 7.4l3.1 4.6.8-7 2.5 6L12 4l1.3 7 2.5-6 .8 7 3.1-4.6-2.4 11.1H6.7z',
  ),
  '♚': drawn(
    'M11 1.6h2v6h-2z',
    'M9.3 3h5.4v1.9H9.3z',
    'M12 8.5c1.2-1.7 2.7-2.4 4.4-2.4 2.6 0 4.4 1.9 4.4 4.3 0 2.9-2 4.7-3.5 8.1H6.7c-1.5-3.4-3.5-5.2-3.5-8.1 0-2.4 1.8-4.3 4.4-4.3 1.7 0 3.2.7 4.4 2.4z',
  ),
  '⬛': Crown.slice(0, 1),
  '⬜': Crown.slice(0, 1),
}

/** Whose a piece is: the first player's are white in chess and black in checkers. */
export const isFirsts = ({ kind }: Pick<ChatGame, 'kind'>, piece: string) =>
  kind === 'chess' ? piece === piece.toUpperCase() : piece.toLowerCase() === 'b'

const NAMES: Readonly<Record<string, string>> = {
  ...{ '♚': 'king', '♛': 'queen', '♜': 'rook', '♝': 'bishop', '♞': 'knight', '♟': 'pawn' },
  ...{ '⚫': 'man', '⚪': 'man', '⬛': 'king', '⬜': 'king' },
}

const isWhite = (game: Pick<ChatGame, 'kind'>, piece: string) => isFirsts(game, piece) === (game.kind === 'chess')

/** What a piece is called, for those who don't see it. */
export const pieceName = (game: Pick<ChatGame, 'kind'>, piece: string) =>
  piece ? `${isWhite(game, piece) ? 'white' : 'black'} ${NAMES[gamePiece(game, piece)]}` : 'empty'

export const pieceDrawing = (game: Pick<ChatGame, 'kind'>, piece: string) => {
  if (!piece) return nothing
  const drawing = DRAWINGS[gamePiece(game, piece)]
  const kind = game.kind === 'chess' ? 'man' : 'disc'
  return html`<i class="piece ${kind} ${isWhite(game, piece) ? 'white' : 'black'}">${drawing ? icon(drawing) : nothing}</i>`
}

const MARKS = { X, O: Circle }

/** A cross or a ring; in a game of falling discs, a disc that bears it. */
export const markDrawing = (mark: string) =>
  mark === 'X' || mark === 'O' ? html`<i class="mark-${mark}">${icon(MARKS[mark])}</i>` : nothing
