import { expect, test } from 'vitest'
import { elsewhere, STORE_CAP, storeBytes } from '../core/managed-storage.ts'
import { openPair } from '../federation/test-pair.ts'
import { bytes, share } from './test-forms.ts'

test('a full world has its files kept by a peer, and deleted there with their record', async () => {
  const { here, there, founder } = await openPair()
  here.store.storeBytes = STORE_CAP
  const big = bytes(12 * 1_024 ** 2)
  const { rom } = await share(here, founder, 'a long name for a boat.gb', { content: big })
  expect(rom.url).toMatch(new RegExp(`^${there.address}/uploads/roms/sh_\\w+_ngnameforaboat.gb.gb$`))
  expect((await (await fetch(rom.url)).arrayBuffer()).byteLength).toBe(big.length)
  expect([storeBytes(here), storeBytes(there)]).toEqual([STORE_CAP, big.length])
  expect(here.store.fedPeers?.[0]?.lastOk).toBeGreaterThan(0)
  const data = Buffer.alloc(90).toString('base64')
  const { save } = (await founder.post('/api/saves', { game: 'Boat', data })).body
  expect(save.url).toContain(`${there.address}/uploads/saves/sh_`)

  await founder.delete(`/api/roms/${rom.id}`)
  expect(storeBytes(there)).toBe(90)
  expect((await fetch(rom.url)).status).toBe(404)
  // Elsewhere nobody is asked, and a full peer is passed over.
  await elsewhere(here).storeDelRemote('https://else.example/uploads/roms/sh_a')
  there.store.storeBytes = STORE_CAP
  expect((await share(here, founder, 'boat.gb')).error).toBe('this world is full — try another world')
  // The record goes even when the peer has.
  await there.close()
  expect((await founder.delete(`/api/saves/${save.id}`)).body).toEqual({ ok: true })
})

test('only a peer with its secret brings files, and deletes none but those', async () => {
  const { here, there, secret } = await openPair()
  const call = async (method: 'post' | 'delete', own: object) => {
    const from = `${there.address.toUpperCase().replace('HTTP', 'http')}/`
    const body = { from, secret, kind: 'roms', name: '§§', data: 'A'.repeat(10), ...own }
    return (await here.anyone[method](`/api/store/${method === 'post' ? 'put' : 'del'}`, body)).body
  }
  const { url } = await call('post', {})
  expect(url).toMatch(/\/uploads\/roms\/sh_\w+_\w{6}_file$/)
  for (const [method, own, error] of [
    ['post', { secret: 'another' }, 'unknown peer'],
    ['post', { from: 'https://else.example' }, 'unknown peer'],
    ['delete', { secret: '' }, 'unknown peer'],
    ['post', { kind: 'messages' }, 'kind must be roms/saves/lottie'],
    ['post', { data: 'A'.repeat(9) }, 'bad data (64MB max)'],
    ['post', { data: '<'.repeat(20) }, 'bad data (64MB max)'],
    ['delete', { file: 'roms/rom_a.gb' }, 'bad file'],
    ['delete', { file: 'roms/sh_/../../a' }, 'bad file'],
    ['delete', { file: 'roms/sh_gone' }, 'gone'],
  ] as const)
    expect((await call(method, own)).error, `${method} ${JSON.stringify(own)}`).toBe(error)
  expect(await call('delete', { file: url.replace(/^.*uploads\//, '') })).toEqual({ ok: true })

  // Thirty calls a minute: eight of those above counted.
  for (let i = 0; i < 22; i++) expect((await call('delete', { file: 'roms/sh_gone' })).error).toBe('gone')
  expect((await call('post', {})).error).toBe('unknown peer')
})
