import { P2PKH, PrivateKey, Script, Transaction } from '@bsv/sdk'
import { afterEach, beforeEach, expect, test } from 'vitest'
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { partyLockHex, partyPresig } from '#chain/seats/party-lock.ts'
import { toHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { setHosts } from '#common/hosts.ts'
import { fetchNations } from '#games/nations/nations.ts'
import { fetchRealm } from '#games/nations/realm.ts'
import { inscribe } from '../../../../assets.ts'
import { neighbourKey, writeRecord } from '../../../../neighbours.ts'
import { type Network, openNetwork } from '../../../../open.ts'

const key = neighbourKey('Tomas')
const seatKey = neighbourKey('Oda')
const address = addressOf(publicKeyOf(key))
let network: Network
let card = ''

beforeEach(async () => {
  network = await openNetwork({ emptyBlocks: 40 })
  setHosts(network.hosts)
  network.reader.free.add(address)
  network.numbers.set(addressOf(publicKeyOf(seatKey)), [1])
  const labels = { app: 'morvik', type: 'ord', p: 'morvik-deed', parcel: '5.0' }
  card = inscribe(network.main, address, { contentType: 'image/svg+xml', body: '<svg/>', map: labels })
  await writeRecord(network, key, { p: 'morvik-deed', parcels: ['5.0'] })
})
afterEach(() => network.close())

const assert = (by: Uint8Array, type: string, payload: object) =>
  writeRecord(network, by, { p: 'morvik-assert', type, payload })
const proclaim = (mode: string, name = 'Tamar Bay') => assert(key, 'vivevizu-nation', { name, mode })
const nation = async () => (await fetchRealm(address, true)).nation

test('a nation can switch to a harder mode at once, but to peace only after a day', async () => {
  await proclaim('hard')
  expect(await nation()).toMatchObject({ mode: 'geo', chosen: 'hard' })
  await assert(seatKey, 'vivevizu-party', { open: true })
  expect(await nation()).toMatchObject({ mode: 'hard' })
  await proclaim('peace', 'Free Tamar')
  const stepping = await nation()
  expect(stepping).toMatchObject({ name: 'Free Tamar', mode: 'hard', stepsTo: 'peace' })
  expect(stepping?.peaceAt).toBeGreaterThan(unixNow() + 86_000)
  expect(await fetchNations(true)).toMatchObject([{ addr: address, seats: [5], lands: [[5, 1]], nation: stepping }])
})

test('a deed only counts as locked if its lock and its signature are valid', async () => {
  const read = async (path: string, body?: object) =>
    (
      await fetch(`${network.hosts.reader}/api/vivevizu/party${path}`, {
        ...(body && { method: 'POST', body: JSON.stringify(body) }),
      })
    ).json()
  expect(await read(`/locks/${address}`)).toEqual({ deeds: [{ parcel: '5.0', outpoint: card, locked: false }] })

  await assert(seatKey, 'vivevizu-party', { open: true })
  const { house, referee } = await read('')
  const script = partyLockHex(toHex(publicKeyOf(key)), house, referee)
  const move = new Transaction()
  for (const { raw } of [network.main.tx(card.split('_')[0] ?? ''), network.main.pay(address, 10_000)].flatMap(
    (tx) => tx ?? [],
  ))
    move.addInput({
      sourceTransaction: Transaction.fromBinary([...raw]),
      sourceOutputIndex: 0,
      unlockingScriptTemplate: new P2PKH().unlock(new PrivateKey([...key])),
    })
  move.addOutput({ satoshis: 1, lockingScript: Script.fromHex(script) })
  await move.sign()
  const txid = move.id('hex')
  const lock = { parcel: '5.0', txid, vout: 0, presig: partyPresig(txid, 0, script, key) }
  expect((await read('/locks', { locks: [lock], raw: [] })).refused[0].why).toContain('followed the deed')
  const raw = [move.toHex()]
  expect((await read('/locks', { locks: [{ ...lock, presig: 'ab'.repeat(70) }], raw })).kept).toEqual([])
  expect(await read('/locks', { locks: [lock], raw })).toEqual({ kept: ['5.0'], refused: [] })
  expect(await read(`/locks/${address}`)).toEqual({ deeds: [{ parcel: '5.0', outpoint: `${txid}_0`, locked: true }] })
})
