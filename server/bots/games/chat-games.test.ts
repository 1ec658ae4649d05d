/*
 * Plays chat games over the HTTP routes of a test guild and checks what the players read, what
 * they are refused and what happens to their diamonds. Each test opens a table of its own, where
 * owner challenges member unless told otherwise and both start with 100 diamonds. Balances are
 * read straight from the user records, so a stake shows as soon as it is taken. The time limit is
 * tested by setting a game's date back and running the job by hand, without waiting.
 */
import { expect, test } from 'vitest'
import { messageById } from '../../core/look-ups.ts'
import { openTestGuild } from '../../guilds/test-guild.ts'
import type { Member } from '../../test-world.ts'

const DAY = 24 * 60 * 60 * 1_000

async function openTable() {
  const guild = await openTestGuild()
  const { owner, member, record } = guild
  const channelId = record.channels[0]?.id ?? ''
  for (const { record: user } of [owner, member]) Object.assign(user, { diamonds: 100, lastEarn: Date.now() })
  const challenge = (kind: string, bet?: unknown, who = owner, opponentId = member.id) =>
    who.post(`/api/channels/${channelId}/game`, { kind, opponentId, bet })
  const move = (who: Member, id: string, how: object) => who.post(`/api/messages/${id}/game`, how)
  /** Marks cells in turn, the challenger's first. */
  const mark = async (id: string, ...cells: number[]) => {
    let text = ''
    // The count starts at the owner on each call, so a call has to begin when it is the owner's
    // turn; otherwise its first move is refused with 'not your turn'.
    for (const [i, cell] of cells.entries())
      text = (await move(i % 2 ? member : owner, id, { cell })).body.message?.content
    // Drops the line with the names, which leaves what was added under it since.
    return text.split('\n').slice(1)
  }
  const money = () => [owner.record.diamonds, member.record.diamonds]
  return { ...guild, channelId, challenge, move, mark, money }
}

test('a challenge names its game and players, and is refused without changing anything', async () => {
  const { world, owner, member, outsider, record, challenge, money, channelId } = await openTable()
  const { body } = await challenge('chess')
  expect(body.message.content).toBe('♟️ **Chess:** owner vs member — tap a square!')
  expect(body.message.game).toMatchObject({ kind: 'chess', turn: 0, bet: 0, winner: null })
  // A bet that is no number or is below nought counts as 0, and the game goes ahead without
  // stakes.
  const stakes = await Promise.all(['abc', -5, 0].map((bet) => challenge('ttt', bet)))
  expect(stakes.map((answer) => answer.body.message.game.bet)).toEqual([0, 0, 0])

  // This stops the c4 challenge after its bet of 50 was found affordable, so the balances below
  // also show that a blocked challenge costs nothing.
  record.automod = [{ id: 'a', name: 'No games', keywords: ['connect4'], action: 'block', enabled: true }]
  const count = world.store.messages.length
  const refusals = await Promise.all([
    challenge('go'),
    challenge('ttt', 0, owner, owner.id),
    challenge('ttt', 0, owner, 'd_uvirado'),
    challenge('ttt', 250_000),
    challenge('c4', 50, member, owner.id),
    owner.post('/api/channels/nowhere/game', { kind: 'ttt', opponentId: member.id }),
    challenge('ttt', 0, outsider),
  ])
  // The bet of 250,000 is cut to 100,000 before it is compared with the balance, which is why the
  // refusal names the smaller sum.
  expect(refusals.map(({ status, body }) => `${status} ${body.error}`)).toEqual([
    '400 ttt, c4, checkers or chess',
    '400 pick a real opponent',
    '400 pick a real opponent',
    '402 You need 100000💎 to post that bet',
    '422 blocked',
    '404 not found',
    '403 no access',
  ])
  expect([world.store.messages.length, ...money()]).toEqual([count, 100, 100])

  // Where members only read, they don't post games either.
  const [channel] = record.channels
  if (channel) channel.announce = true
  expect((await member.post(`/api/channels/${channelId}/game`, { kind: 'ttt', opponentId: owner.id })).status).toBe(403)
})

test('the winner takes the pot, less what is burnt, and a draw gives everything back', async () => {
  const { world, owner, member, challenge, mark, move, money } = await openTable()
  const listener = await world.listen(member)
  const { message } = (await challenge('ttt', 10)).body
  expect(message.content).toContain(' _(💎10 bet each — opponent stakes on first move)_')
  expect(money()).toEqual([90, 100])
  expect(await move(member, message.id, { cell: 0 })).toMatchObject({ status: 403, body: { error: 'not your turn' } })
  // A refused square leaves the turn with the owner, so these tries can follow one another and
  // cell 0 is still the owner's to take.
  for (const cell of [9, 1.5, -1, 'x']) expect((await move(owner, message.id, { cell })).body.error).toBe('bad square')
  await mark(message.id, 0)
  // A stake is taken once, even when the first move is refused.
  expect((await move(member, message.id, { cell: 0 })).body.error).toBe('bad square')
  expect(money()).toEqual([90, 90])
  await move(member, message.id, { cell: 3 })
  // The owner holds 0 already, so 1 and 2 finish the top row. The pot is 2 × 10 = 20 and the burn
  // floor(20 × 0.05) = 1.
  expect(await mark(message.id, 1, 4, 2)).toEqual(['**owner wins!** +10💎', '_💎 pot 20 → winner (−1 burn)_'])
  // 90 + 10 as reward + 19 from the pot = 119.
  expect(money()).toEqual([119, 90])
  // The newest entry comes first: the reward is paid before the pot.
  expect(owner.record.diamondTx.slice(0, 3).map(({ amount, reason }) => `${amount} ${reason}`)).toEqual([
    '19 game-win-pot:ttt',
    '10 game-win:ttt',
    '-10 game-bet:ttt',
  ])
  expect((await move(member, message.id, { cell: 5 })).body.error).toBe('no live game here')
  expect((await listener.hear('message_update', ({ game }) => game?.winner === 'X')).id).toBe(message.id)

  const drawn = (await challenge('ttt', 5)).body.message
  // The owner ends with 0, 2, 3, 7 and 8 and the member with 1, 4, 5 and 6: a full board without a
  // line. Both stakes of 5 go back whole and nobody gets the reward.
  expect(await mark(drawn.id, 0, 1, 2, 4, 3, 5, 7, 6, 8)).toEqual(['**Draw!**', '_(draw — bets refunded)_'])
  expect(money()).toEqual([119, 90])
})

test('a game whose bet the other cannot pay is a friendly one', async () => {
  const { member, challenge, mark, money } = await openTable()
  member.record.diamonds = 20
  const { id } = (await challenge('c4', 50)).body.message
  // The member's first move is where 20 turns out not to cover 50. The owner's 50 goes back, and
  // the move itself still counts.
  expect(await mark(id, 3, 3)).toEqual(['_(opponent could not cover the bet — friendly game, stakes refunded)_'])
  expect(money()).toEqual([100, 20])
  // The owner's discs fill 0 to 3 of the bottom row. With the bet at 0 there is a reward but no
  // line about a pot.
  expect(await mark(id, 2, 2, 1, 1, 0)).toEqual([expect.any(String), '**owner wins!** +10💎'])
})

test('stakes go back when the message goes, or when nobody ends the game in a week', async () => {
  const { world, owner, path, channelId, challenge, mark, move, money } = await openTable()
  const [deleted, cleared, old] = [
    await challenge('ttt', 10),
    await challenge('c4', 20),
    await challenge('ttt', 30),
  ].map(({ body }) => body.message)
  await mark(deleted.id, 0, 1)
  // The owner staked 10 + 20 + 30 on three games; the member has moved in one and so staked 10.
  expect(money()).toEqual([40, 90])
  await owner.delete(`/api/messages/${deleted.id}`)
  expect([...money(), owner.record.diamondTx[0]?.reason]).toEqual([50, 100, 'game-refund:deleted'])

  const game = messageById(world, old.id)?.game
  if (!game) throw new Error('No game')
  // A minute short of seven days is still in time, while seven days exactly is too late.
  game.at = new Date(Date.now() - 7 * DAY + 60_000).toISOString()
  await world.run('abandoned bets')
  expect(money()).toEqual([50, 100])
  game.at = new Date(Date.now() - 7 * DAY).toISOString()
  await world.run('abandoned bets')
  await world.run('abandoned bets')
  expect(money()).toEqual([80, 100])
  // An expired game can be played on without stakes, and the move takes nothing from the owner's
  // 80.
  expect((await move(owner, old.id, { cell: 0 })).body.message).toMatchObject({
    content: expect.stringMatching(/\n_\(bet expired — stakes refunded\)_$/),
    game: { bet: 0, refunded: true, turn: 1 },
  })

  // Removing the channel gives back the 20 of the c4 game. The expired game, whose bet is now 0,
  // must not pay a second time.
  await owner.delete(`${path}/channels/${channelId}`)
  expect([...money(), messageById(world, cleared.id)]).toEqual([100, 100, undefined])
})

test('checkers and chess go by their squares', async () => {
  const { owner, member, challenge, move } = await openTable()
  const chess = (await challenge('chess')).body.message.id
  // Squares count from 0 at the top left, eight to a row, so 53 is f2 and 12 is e7. This is the
  // fool's mate: f3, e5, g4, then the queen from d8 (3) to h4 (39).
  const mate = [
    [owner, 53, 45],
    [member, 12, 28],
    [owner, 54, 38],
  ] as const
  for (const [who, from, to] of mate) expect((await move(who, chess, { from, to })).status).toBe(200)
  // The pawn left 12 with its first move, so that square is empty.
  expect((await move(member, chess, { from: 12, to: 3 })).body.error).toBe('not your piece')
  const { game, content } = (await move(member, chess, { from: 3, to: 39 })).body.message
  expect([game.winner, content.split('\n')[1]]).toEqual(['O', '**member wins!** +10💎'])
  const checkers = (await challenge('checkers')).body.message.id
  expect((await move(owner, checkers, { from: 17 })).body.error).toBe('bad squares')
  // The refused half move did not use up the turn. From 17 (row 2, column 1) to 24 (row 3, column
  // 0) is one diagonal step.
  expect((await move(owner, checkers, { from: 17, to: 24 })).body.message.game.turn).toBe(1)
})
