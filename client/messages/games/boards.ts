/** Games as they stand in a message. */
import { html, nothing, type TemplateResult } from 'lit-html'
import { chessAtk, chessKing, chessSide } from '../../../common/games/chess.ts'
import { winningFour, winningThree } from '../../../common/games/rows.ts'
import { indexOf } from '../../../common/games/squares.ts'
import type { ChatGame, Checkers, Chess, ConnectFour, TicTacToe } from '../../../common/records/game.ts'
import { icon } from '../../page/icons.ts'
import { type ClientMessage, S } from '../../page/state.ts'
import { nameOf } from '../../people/users.ts'
import { markDrawing, pieceDrawing, pieceName } from './pieces.ts'
import { gameTap, isMyMove, markCell, selectedOn, targetsFrom, toMove } from './tapping.ts'

const STEPS: Readonly<Record<string, readonly [right: number, down: number]>> = {
  ArrowLeft: [-1, 0],
  ArrowRight: [1, 0],
  ArrowUp: [0, -1],
  ArrowDown: [0, 1],
}

/** Arrow keys walk over a board, past what can't be pressed. */
const walk = (columns: number) => (event: KeyboardEvent) => {
  const { key, target, currentTarget } = event
  const step = STEPS[key]
  // Other keys pass untouched. For arrows, scrolling and handlers further up are held back.
  if (!step || !(currentTarget instanceof Element) || !(target instanceof HTMLButtonElement)) return
  event.preventDefault()
  event.stopPropagation()
  // The buttons come in page order, row by row, so a place in this list can be turned into column
  // and row: with 8 columns, 17 is column 1 in row 2.
  const cells = [...currentTarget.querySelectorAll('button')]
  const at = cells.indexOf(target)
  let [column, row] = [at % columns, Math.floor(at / columns)]
  // Takes at least one step, then goes on in the same direction while the button there is
  // disabled. Above the first or below the last row there is no button, which ends the loop too.
  do {
    column += step[0]
    row += step[1]
  } while (column >= 0 && column < columns && cells[row * columns + column]?.disabled)
  // The column is checked again because its number would otherwise wrap: column 8 in row 2 gives
  // 24, the first square of row 3. At an edge the focus stays where it is.
  if (column >= 0 && column < columns) cells[row * columns + column]?.focus()
}

const board = (words: string, columns: number, cells: unknown) => html`
  <div class="board" role="group" aria-label=${words} style="--columns: ${columns}" @keydown=${walk(columns)}>${cells}</div>`

const classes = (own: Record<string, boolean>) =>
  Object.keys(own)
    .filter((name) => own[name])
    .join(' ')

/**
 * A cell can be pressed only while it is empty and nobody has won. Arrow keys skip the taken ones
 * because those are disabled.
 */
const threeInRow = ({ board: cells, winner, last }: TicTacToe, id: string) => {
  const won = winningThree(cells)
  const cell = (mark: string, i: number) => html`
    <button type="button" class=${classes({ last: last === i, won: !!won?.some((own) => own === i) })} aria-label="Cell ${i + 1}, ${mark || 'empty'}"
      ?disabled=${!!mark || !!winner} @click=${() => markCell(id, i)}>${markDrawing(mark)}</button>`
  return board('Tic-tac-toe', 3, cells.map(cell))
}

/** The whole column is the button: it takes a mark wherever it is pressed. */
const fourInRow = ({ board: rows, winner, last }: ConnectFour, id: string) => {
  const won = winningFour(rows) ?? []
  // Only the index matters here; the first row is mapped merely to get one button for each column.
  // The seven buttons form a single row, so up and down lead nowhere.
  const column = (_: string, c: number) => {
    const cell = (cells: readonly string[], r: number) => {
      const isWon = won.some(([row, own]) => row === r && own === c)
      return html`<span class=${classes({ last: last?.[0] === r && last[1] === c, won: isWon })}>${markDrawing(cells[c] ?? '')}</span>`
    }
    // An empty cell becomes an empty list, which flatMap drops. The label thus names only the
    // marks, from top to bottom, such as "X O".
    const marks = rows.flatMap((cells) => cells[c] || []).join(' ')
    return html`
      <button type="button" aria-label="Column ${c + 1}, ${marks || 'empty'}" ?disabled=${!!winner} @click=${() => markCell(id, c)}>
        ${icon('down')}${rows.map(cell)}
      </button>`
  }
  return board('Connect four', 7, (rows[0] ?? []).map(column))
}

/** The king that is attacked. */
function checkedKing({ board: rows, turn }: Chess) {
  const white = chessSide(turn) === 'w'
  const king = chessKing(rows, white)
  // Asks whether the other side attacks the king of the player to move. Without a king on the
  // board, or without an attack, no square is marked.
  return king && chessAtk(rows, ...king, !white) ? indexOf(king) : undefined
}

export const gameBoardHtml = (game: Chess | Checkers, id: string) => {
  const { kind, board: rows, winner, last } = game
  const from = selectedOn(id)
  // Targets are worked out only when a square is selected and the move is one's own, so a
  // selection left over from before shows none.
  const targets = from === undefined || !isMyMove(game) ? [] : targetsFrom(game, from)
  const moved = last?.map(indexOf) ?? []
  const checked = kind === 'chess' ? checkedKing(game) : undefined
  const chained = kind === 'checkers' && game.chain ? indexOf(game.chain) : undefined
  // The Tab key reaches one square, arrows the others.
  const entry = from ?? moved[1] ?? (kind === 'chess' ? 52 : 17)
  const square = (piece: string, row: number, column: number) => {
    // Squares are numbered row by row from the top left, and the selection, the targets and the
    // last move are compared by that number. Row 6, column 4 gives 52.
    const index = row * 8 + column
    const look = {
      dark: (row + column) % 2 === 1,
      selected: from === index,
      last: moved.includes(index),
      target: targets.includes(index),
      checked: checked === index,
      chained: chained === index,
    }
    // Rows count from the top but are named from the bottom: row 6, column 4 is read out as "e2".
    // Parts that don't apply are false and are filtered out below.
    const words = [
      `${'abcdefgh'[column]}${8 - row}`,
      pieceName(game, piece),
      look.target && 'can go here',
      look.checked && 'in check',
    ]
    // Only a winner disables the squares. While it is the other player's turn they can still be
    // reached and read, and a press is passed on to gameTap.
    return html`
      <button type="button" class=${classes(look)} data-square=${index} tabindex=${index === entry ? 0 : -1} aria-pressed=${look.selected}
        aria-label=${words.filter(Boolean).join(', ')} ?disabled=${!!winner} @click=${() => gameTap(id, index)}>${pieceDrawing(game, piece)}</button>`
  }
  const squares = rows.map((cells, row) => cells.map((piece, column) => square(piece, row, column)))
  return board(kind === 'chess' ? 'Chess' : 'Checkers', 8, squares)
}

/** What the player whose turn it is plays with. */
const sign = (game: ChatGame) => {
  // An even turn belongs to the first player, who has X in the two row games, the white pieces in
  // chess and "b" in checkers.
  const isFirst = game.turn % 2 === 0
  if (game.kind === 'ttt' || game.kind === 'c4') return markDrawing(isFirst ? 'X' : 'O')
  return pieceDrawing(game, game.kind === 'chess' ? (isFirst ? 'P' : 'p') : isFirst ? 'b' : 'w')
}

const turnLine = (game: ChatGame) => {
  const { kind, turn, bet } = game
  // Notes that don't apply stay false or undefined and are filtered out before the rest is joined
  // with dots.
  const notes = [
    kind === 'chess' && (turn % 2 ? 'black' : 'white'),
    kind === 'checkers' && game.chain && 'jump again!',
    kind === 'chess' && game.promoted && '♛ promotion auto-queens',
  ]
  return html`
    <header>
      ${sign(game)}<span><b>${nameOf(toMove(game), S.guildId)}</b> to move</span>
      <small>${notes.filter(Boolean).join(' · ')}</small>
      ${bet ? html`<small class="bet">💎${bet.toLocaleString()} bet</small>` : nothing}
    </header>`
}

function boardOf(game: ChatGame, id: string): TemplateResult {
  if (game.kind === 'ttt') return threeInRow(game, id)
  // Two kinds are left after the check for "c4", chess and checkers, and they share one board of
  // eight columns.
  return game.kind === 'c4' ? fourInRow(game, id) : gameBoardHtml(game, id)
}

/**
 * A message without a game gives nothing. Once there is a winner the line about the turn goes,
 * while the board stays with its buttons disabled.
 */
export const gameHtml = ({ id, game }: ClientMessage) =>
  game
    ? html`
      <div class="card game ${game.kind} ${isMyMove(game) ? 'mine' : ''}">
        ${game.winner ? nothing : turnLine(game)}
        ${boardOf(game, id)}
      </div>`
    : nothing
