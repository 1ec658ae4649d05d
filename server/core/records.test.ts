/*
 * Drives the list functions and the three kinds of index through additions, renames, removals and
 * failures, and asks after each step whether the answers still match the list. Each index is asked
 * once before the list changes, since that first question builds it and starts it watching; what
 * follows shows that it is kept up to date. The steps within a test build on one another, so their
 * order matters.
 */
import { expect, test } from 'vitest'
import { add, index, indexWithin, ranking, rekey, remove } from './records.ts'

interface Person {
  id: string
  names: string[]
}

test('records are found by each of their keys, through every change', () => {
  const byName = index<Person>(({ names }) => names)
  const people: readonly Person[] = [{ id: 'ann', names: ['ann', 'anna'] }]
  const named = (name: string) => byName(people, name).map(({ id }) => id)
  expect(named('anna')).toEqual(['ann'])

  const bob = add(people, { id: 'bob', names: ['bob', 'ann'] })
  expect([named('ann'), named('bob')]).toEqual([['ann', 'bob'], ['bob']])
  // The new name is set inside the callback because the index must read the old keys first;
  // otherwise it couldn't drop 'bob'.
  rekey(people, bob, () => {
    bob.names = ['rob']
  })
  expect([named('ann'), named('bob'), named('rob')]).toEqual([['ann'], [], ['bob']])

  // Whoever came first stays first under a name that they keep.
  const cid = add(people, { id: 'cid', names: ['anna'] })
  // Nothing changes here, yet the index runs its whole update. Dropping 'anna' and putting it back
  // would move ann behind cid.
  rekey(people, people[0] ?? cid, () => {})
  expect(named('anna')).toEqual(['ann', 'cid'])
  remove(people, (person) => person === cid)

  // Changes the name before it throws: the index has to follow even a change that fails halfway.
  const failing = () => {
    bob.names = ['robin']
    throw new Error('No')
  }
  expect(() => rekey(people, bob, failing)).toThrow('No')
  expect(named('robin')).toEqual(['bob'])
  expect(remove(people, ({ id }) => id === 'ann')).toMatchObject([{ id: 'ann' }])
  expect([people, named('ann'), named('anna')]).toEqual([[bob], [], []])
})

test('only what the test picks leaves a list, and nothing when the test fails', () => {
  const numbers: readonly number[] = [1, 2, 3, 4, 5]
  let most = 2
  // The count falls only for numbers above 1: 2 and 3 use it up, so 4 and 5 stay.
  expect(remove(numbers, (one) => one > 1 && most-- > 0)).toEqual([2, 3])
  expect(numbers).toEqual([1, 4, 5])
  // 1 and 4 pass, then 5 makes the parser throw. As removal starts only after all are tested,
  // neither has left.
  const failing = (one: number) => one < 5 || JSON.parse('{')
  expect(() => remove(numbers, failing)).toThrow(SyntaxError)
  expect(numbers).toEqual([1, 4, 5])
})

test('a guild is found by its members for as long as both are there', () => {
  interface Guild {
    id: string
    members: readonly string[]
  }
  const byMember = indexWithin<Guild, string>(
    ({ members }) => members,
    (member) => member,
  )
  const guilds: readonly Guild[] = [{ id: 'den', members: ['ann'] }]
  const guildsOf = (member: string) => byMember(guilds, member).map(({ id }) => id)
  expect(guildsOf('ann')).toEqual(['den'])

  const lair = add(guilds, { id: 'lair', members: ['ann', 'bob'] })
  add(lair.members, 'cid')
  remove(lair.members, (member) => member === 'ann')
  expect(['ann', 'bob', 'cid'].map(guildsOf)).toEqual([['den'], ['lair'], ['lair']])

  remove(guilds, ({ id }) => id === 'lair')
  // Lair is out of the list, so its members are no longer watched; adding it again reads them
  // afresh, ann included.
  add(lair.members, 'ann')
  expect(['ann', 'bob', 'cid'].map(guildsOf)).toEqual([['den'], [], []])
  add(guilds, lair)
  remove(lair.members, (member) => member === 'bob')
  expect(['ann', 'bob', 'cid'].map(guildsOf)).toEqual([['den', 'lair'], [], ['lair']])
})

test('a place among others is right through every change', () => {
  const byAge = ranking<Person>(({ names }) => names)
  const person = (name: string) => ({ id: name, names: [name] })
  const people: readonly Person[] = ['d', 'b', 'b'].map(person)
  const places = () => ['a', 'b', 'c', 'd', 'e'].map((key) => byAge(people, key))
  // The keys in order are b, b, d: none precede 'a' or 'b', two precede 'c' and 'd', three precede
  // 'e'.
  expect(places()).toEqual([0, 0, 2, 2, 3])
  const first = add(people, person('a'))
  add(people, person('e'))
  expect(places()).toEqual([0, 1, 3, 3, 4])
  rekey(people, first, () => {
    first.names = ['c']
  })
  remove(people, ({ id }) => id === 'b')
  expect(places()).toEqual([0, 0, 0, 1, 2])
})
