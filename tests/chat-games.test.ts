/** Games in messages: one person challenges another, and both play on the boards. */
import { expect, inject, test } from 'vitest'
import { type Member, openTestWorld } from '../server/test-world.ts'
import { openPage } from './browser.ts'

/**
 * Gives each test its own world with two members and the first text channel. The returned sit
 * function opens one page per member, so two calls put both players at the same conversation with
 * separate sessions.
 */
async function openTable() {
  const world = await openTestWorld({ publicDir: `${inject('installation')}/public` })
  const [ann, bo] = [await world.member('ann'), await world.member('bo')]
  const channel = world.store.guilds[0]?.channels.find(({ type }) => type === 'text')
  if (!channel) throw new Error('There is nowhere to play')
  const sit = async ({ token }: Member, options = {}) => {
    const page = await openPage(options)
    page.setDefaultTimeout(15_000)
    // An init script runs ahead of the page's own scripts, so the token is already stored at the
    // first load and the page opens signed in. Setting it after goto would come too late for that
    // load.
    await page.addInitScript((own) => localStorage.setItem('brimlake_token', own), token)
    await page.goto(`${world.address}/#c=${channel.id}`)
    // The composer is the sign that the channel itself is open, not just the page around it.
    await page.locator('#composer textarea').waitFor()
    return page
  }
  return { world, ann, bo, channel, sit }
}

const phone = { viewport: { width: 390, height: 844 }, hasTouch: true, isMobile: true }

test('a challenge for diamonds is played by keyboard and by thumb', async () => {
  const { world, ann, bo, sit } = await openTable()
  const [desk, thumb] = [await sit(ann), await sit(bo, phone)]
  await desk.locator('#member-list').getByText('bo', { exact: true }).click({ button: 'right' })
  await desk.getByRole('menuitem', { name: 'Challenge…' }).click()
  await desk.getByRole('button', { name: 'Chess' }).click()
  await desk.locator('#input-field').fill('5')
  await desk.locator('#input-ok').click()
  await desk.getByRole('button', { name: 'Wager' }).click()

  const [white, black] = [desk.locator('.game'), thumb.locator('.game')]
  // Ann made the challenge and plays white, so she moves first. The tap on a black pawn before her
  // move must bring only a toast and leave the turn with her.
  await black.getByText('ann to move').waitFor()
  await black.getByRole('button', { name: 'e7, black pawn' }).tap()
  await thumb.locator('.toast', { hasText: 'Their move' }).waitFor()

  // The Tab key reaches the pawn before the king, arrows go on from there.
  await white.getByRole('button', { name: 'e2, white pawn' }).focus()
  // Focus starts on e2. ArrowRight goes to f2, Enter picks that pawn up, ArrowUp goes to f3 and
  // Enter sets it down. Together with e7-e5, g2-g4 and d8-h4 further on, this is the shortest
  // checkmate there is, and black wins it.
  for (const key of ['ArrowRight', 'Enter', 'ArrowUp', 'Enter']) await desk.keyboard.press(key)
  await black.getByText('bo to move').waitFor()
  // Eight squares share a phone 390 wide, which is at most 48.75 each. More than 44 therefore
  // leaves less than 38 for everything beside the board.
  const box = await black.locator('.board button').first().boundingBox()
  expect(box?.width).toBeGreaterThan(44)

  // Names match by part, so 'e7' finds 'e7, black pawn' as well as the same square once it is
  // empty. Both helpers can thus name squares without knowing what stands on them.
  const tap = async (from: string, to: string) => {
    await black.getByRole('button', { name: from }).tap()
    await black.getByRole('button', { name: to }).tap()
  }
  const click = async (from: string, to: string) => {
    await white.getByRole('button', { name: from }).click()
    await white.getByRole('button', { name: to }).click()
  }
  await black.getByRole('button', { name: 'e7' }).tap()
  // A pawn that has not moved yet may go one or two squares, here to e6 or e5, which makes two
  // targets.
  await expect.poll(() => black.locator('.target').count()).toBe(2)
  await black.getByRole('button', { name: 'e5' }).tap()
  await white.getByText('ann to move').waitFor()
  await click('g2', 'g4')
  await black.getByText('bo to move').waitFor()
  await tap('d8', 'h4')
  await desk.getByText('bo wins!').waitFor()
  // A finished game keeps neither its header nor a button that can still be pressed.
  expect(await white.locator('header, button:enabled').count()).toBe(0)
  // Both players staked 5, so the winner is paid the pot of 10, and the escrow in the message must
  // be empty afterwards.
  expect(bo.record.diamondTx[0]).toMatchObject({ amount: 10, reason: 'game-win-pot:chess' })
  expect(world.store.messages.at(-1)?.game).toMatchObject({ winner: 'O', escrow: {} })
})

test('a jump that goes on keeps the piece in hand, and marks fall into columns', async () => {
  const { world, ann, bo, channel, sit } = await openTable()
  const challenge = async (kind: string) =>
    (await ann.post(`/api/channels/${channel.id}/game`, { kind, opponentId: bo.id })).body.message.id
  const checkers = await challenge('checkers')
  // This is the game held in the world's store, so changes to it are what the server plays on. It
  // has to be taken before the second challenge, which would become the last message, and changed
  // before the page loads.
  const game = world.store.messages.at(-1)?.game
  if (game?.kind !== 'checkers') throw new Error('No checkers')
  game.board = game.board.map((row) => row.map(() => ''))
  // Row 0 is rank 8 and column 0 is file a, so the pieces stand on b8, c7, e5 and a1. The man on
  // b8 jumps c7 to land on d6, then jumps e5 to land on f4. The one on a1 takes no part, but
  // leaves white a piece, so the game goes on to bo's turn.
  for (const [row, column, piece] of [
    [0, 1, 'b'],
    [1, 2, 'w'],
    [3, 4, 'w'],
    [7, 0, 'w'],
  ] as const)
    game.board[row]?.splice(column, 1, piece)
  const four = await challenge('c4')

  const page = await sit(ann)
  const board = page.locator(`#msg-${checkers} .game`)
  await board.getByRole('button', { name: 'b8, black man' }).click()
  await board.getByRole('button', { name: 'd6, empty, can go here' }).click()
  await board.getByText('jump again!').waitFor()
  // The target f4 is pressed without choosing d6 again. That works only if the piece stays in hand
  // after the first jump.
  await board.getByRole('button', { name: 'f4, empty, can go here' }).click()
  await board.getByText('bo to move').waitFor()

  // The column's accessible name tells what happened: it goes from empty to X, the mark of the
  // challenger.
  await page.locator(`#msg-${four}`).getByRole('button', { name: 'Column 4, empty' }).click()
  await page.locator(`#msg-${four}`).getByRole('button', { name: 'Column 4, X' }).waitFor()
})
