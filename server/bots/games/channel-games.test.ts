/*
 * Plays through the games and shared watching of a channel as people do: by routes for trivia, art
 * battles and the dungeon, by typed commands for the game and watch bots. Each test opens a fresh
 * guild with the bots it needs, lets several people act in turn and then looks at the channel's
 * messages, the store or the presence that pages hear of. Timed jobs are run by name instead of
 * waited for, so the order of the steps matters: many lines rely on what the ones before left
 * behind.
 */
import { expect, test } from 'vitest'
import { openTestGuild } from '../../guilds/test-guild.ts'
import { ask } from '../test-chat.ts'

/**
 * Installs the named bots as the owner and binds the helpers to the guild's first channel.
 */
async function openPlace(...bots: string[]) {
  const guild = await openTestGuild()
  const { record, owner, path, world } = guild
  for (const kind of bots) await owner.post(`${path}/bots`, { kind })
  const channelId = record.channels[0]?.id ?? ''
  // Reads the store at each call, so its last entry is the newest message at that moment.
  const said = () => world.store.messages.filter((own) => own.channelId === channelId).map(({ content }) => content)
  const tell = (who: typeof owner, text: string) => ask(world, who, channelId, text)
  return { ...guild, channelId, said, tell }
}

test('a moderator’s question has two minutes, and one winner', async () => {
  const { world, owner, member, channelId, said, tell } = await openPlace()
  const path = `/api/channels/${channelId}/trivia`
  expect((await member.post(path)).body).toEqual({ error: 'mods only' })
  expect((await owner.post(path)).body).toEqual({ ok: true })
  expect(said().at(-1)).toMatch(/^🧠 \*\*TRIVIA:\*\* .+\?\nFirst exact reply wins 5💎 — 2 minutes!$/)
  // With the last earning set to now, the difference measured below comes to the prize of 5 alone.
  member.record.lastEarn = Date.now()
  const before = member.record.diamonds
  const { a = '' } = world.store.trivia?.[channelId] ?? {}
  // Spaces around the answer and capitals must not cost the win.
  await tell(member, ` ${a.toUpperCase()} `)
  expect([member.record.diamonds - before, world.store.trivia?.[channelId]]).toEqual([5, undefined])
  // The win removed the question, yet the channel stays taken until its time is up.
  expect((await owner.post(path)).body.error).toBe('a question is already live here')

  // This run ends the time of the question that was won, so nothing is announced and the channel
  // is free again.
  await world.run('trivia time')
  expect(said().at(-1)).not.toContain('Time!')
  await owner.post(path)
  // Has to be read before the job runs, which announces the answer.
  const answer = world.store.trivia?.[channelId]?.a
  await world.run('trivia time')
  expect(said().at(-1)).toBe(`🧠 Time! Nobody got it — the answer was **${answer}**.`)
})

test('the picture with the most stars wins an art battle, and of several the oldest', async () => {
  const { owner, member, staff, outsider, path, channelId, said } = await openPlace()
  expect((await member.post(`/api/channels/${channelId}/battle`)).status).toBe(403)
  const begin = async (prompt: string) => (await owner.post(`/api/channels/${channelId}/battle`, { prompt })).body.id
  // Posts a message with one attachment and gives its id. The parent and the file type can be
  // varied, to make messages that look like entries but aren't.
  const enter = async (who: typeof owner, replyTo: string | null, mime = 'image/png') => {
    const attachments = [{ url: '/uploads/a.png', name: 'a.png', size: 1, mime }]
    const { body } = await who.post(`/api/channels/${channelId}/messages`, { content: 'mine', replyTo, attachments })
    return body.message.id
  }
  const star = (who: typeof owner, id: string) => who.post(`/api/messages/${id}/reactions`, { emoji: '⭐' })
  const end = (who: typeof owner, id: string) => who.post(`/api/messages/${id}/battle-end`)

  // A blank prompt falls back on the default one. The only entry gets no star, so the battle ends
  // without a winner.
  const empty = await begin(' ')
  expect(said().at(-1)).toContain('Draw something epic')
  await enter(member, empty)
  expect((await end(owner, empty)).body).toEqual({ ok: true, winner: null })

  const id = await begin('Fog')
  // Two decoys, each with a star: a picture that replies to nothing, and a reply whose file is no
  // picture.
  await star(owner, await enter(owner, null))
  await star(member, await enter(member, id, 'text/plain'))
  const [first, second] = [await enter(member, id), await enter(owner, id)]
  // The later entry gets its star first, so the tie shows that the age of the entry decides and
  // not the order of the votes.
  for (const entry of [second, first]) await star(owner, entry)
  expect((await end(member, id)).body.error).toBe('mods or battle starter only')
  expect((await end(staff, id)).body).toEqual({ ok: true, winner: member.id })
  expect(said().at(-1)).toBe(`🏆 **Art battle winner:** <@${member.id}> with ⭐1 for **Fog**!`)
  expect((await end(owner, id)).body.error).toBe('no live battle here')

  const story = (who: typeof owner, body: object) => who.post(`/api/channels/${channelId}/dungeon`, body)
  expect((await story(outsider, {})).status).toBe(403)
  // The dungeon is switched on by an empty body and off by the flag; the answer tells the state it
  // is in now.
  expect([(await story(owner, {})).body.dungeon, (await story(owner, { off: true })).body.dungeon]).toEqual([
    true,
    false,
  ])
  expect(path).toBeTruthy()
})

test('the game bot shows what people play', async () => {
  const { world, owner, member, tell } = await openPlace('game')
  const page = await world.listen(owner)
  // The page has to be connected before anyone plays, or the presence it waits for below could go
  // by unheard.
  await page.hear('ready')
  expect(await tell(member, '/players')).toEqual([expect.stringContaining('Nobody is playing anything')])
  await tell(owner, '/playing Offline')
  await page.hear(
    'presence',
    (entry) => entry.userId === owner.id && 'activity' in entry && entry.activity === '🎮 Offline',
  )
  expect(await tell(member, '/playing Go')).toEqual([expect.stringContaining('is now playing **Go**')])
  expect(await tell(member, '/players')).toEqual([
    'u_gamebot: 🎮 **Now playing**\n• **owner** — 🎮 Offline (0m)\n• **member** — 🎮 Go (0m)',
  ])
  // The word that clears the presence works in capitals too.
  expect(await tell(owner, '/playing NONE')).toEqual(['u_gamebot: 🎮 Presence cleared.'])
  // The member has no page open: they don't stay for ever.
  await world.run('short stay')
  expect([...world.gateway.presence.keys()]).toEqual([owner.id])
  // The answer to this command comes later than the call returns, so the store is asked until it
  // is there.
  await tell(member, '/steam')
  await expect.poll(() => world.store.messages.at(-1)?.content).toContain("hasn't linked Steam")
})

test('what a private channel watches is named in no other', async () => {
  const { owner, member, path, tell, world } = await openPlace('watch')
  // Denies the view to everyone by default, which shuts the member out while the owner still sees
  // the channel.
  const overrides = { r_everyone: { VIEW: 'deny' } }
  const { channel } = (await owner.post(`${path}/channels`, { name: 'crew', overrides })).body
  await ask(world, owner, channel.id, '/watchnow https://example.org/a Secret cut')
  expect(await tell(member, '/nowplaying')).toEqual([expect.stringContaining('Nothing playing')])
  // Asked in the private channel itself, the title does appear, so the silence above wasn't for
  // want of anything playing.
  expect(await ask(world, owner, channel.id, '/nowplaying')).toEqual([expect.stringContaining('**Secret cut**')])
})

test('the watch bot runs a party and a queue of wishes', async () => {
  const { world, owner, member, channelId, tell } = await openPlace('watch')
  // Strips the bot's name and sign, so that the lines below compare the bare words.
  const says = async (who: typeof owner, text: string) => (await tell(who, text))[0]?.replace('u_watchbot: 🍿 ', '')
  expect(await says(member, '/watch Frieren')).toContain('Usage: `/watch <link> [title]`')
  expect(await says(member, '/watch https://example.org/a Frieren')).toMatch(
    /^\*\*Frieren\*\*\nhttps:\/\/example.org\/a\n⏰ We all press play at \*\*\d\d:\d\d:\d\d\*\* \(60s\)/,
  )
  // A party by link only sets a common start; it doesn't become what is now showing.
  expect(world.store.nowShowing).toBeUndefined()
  for (const title of ['One', 'Two', 'Three']) await says(member, `/watchadd ${title}`)
  expect(await says(member, '/watchadd Four')).toBe('Max 3 open requests per person — vote instead!')
  expect(await says(owner, '/watchvote 2')).toBe('**Two** — 1 votes!')
  // A second vote by the same person takes the first one back.
  expect(await says(owner, '/watchvote 2')).toBe('**Two** — 0 votes!')
  expect(await says(member, '/watchvote 9')).toContain('Usage')
  expect(await says(member, '/watchoptions A|B')).toBe('Only the host (Manage Channels) sets options.')
  // The empty piece between the two bars is dropped.
  expect(await says(owner, '/watchoptions A | | B')).toContain('Host options set: **A** · **B**')
  expect(await says(member, '/watchpick 1')).toBe('Only the host (Manage Channels) picks.')
  // The number picks from the requests, not from the host's options: 'One' is shown, not 'A'. It
  // leaves the queue, so 'Two' moves up to #1 in the list below.
  expect(await says(owner, '/watchpick 1')).toContain('**NOW SHOWING: One**')
  expect(await says(member, '/watchlist')).toBe(
    '**Watch queue**\n🎬 **Host options:** **A** · **B**\n**Requests:**\n#1 **Two** — 0 votes\n#2 **Three** — 0 votes',
  )
  expect(await says(member, '/nowplaying')).toBe(`**Now showing**\n• **One** — 0m in <#${channelId}>`)
  expect(await says(owner, '/watchoptions')).toBe('Host options cleared.')
  // The pick also set the host's presence, and clearing the options left that as it was.
  expect(world.gateway.presence.get(owner.id)?.activity).toBe('🍿 One')
})
