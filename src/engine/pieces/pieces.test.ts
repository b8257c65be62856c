/*
 * Runs inscribing, moving, gathering, locking and site signing against one test network that is
 * opened once and shared by the tests. Each test makes its own wallet, so what passes between
 * tests is the network's ledger and its fault settings. The tests act through the wallet and then
 * compare its answers with the ledger. The order of `mine()` and `refresh()` matters, because a
 * proof of origin needs a mined transaction and the wallet has to read the chain again to learn
 * what changed there.
 */
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { siteHeadAddress, verifySiteHead } from '#chain/meeting-points/site-heads.ts'
import { partyLockHex } from '#chain/seats/party-lock.ts'
import { txidOf } from '#chain/tx/read.ts'
import { toHex, utf8 } from '#common/bytes.ts'
import { inscribe, makeSigil } from '../../../network/assets.ts'
import type { Network } from '../../../network/open.ts'
import { hold } from '../holdings.testing.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { fund, inWallet, onLedger, openChain, paidTo, stranger, walletWith } from '../payments/on-chain.testing.ts'
import type { InscriptionRequest } from './inscribe.ts'
import { holdPieces, originAt, pieceAt } from './on-chain.testing.ts'

let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())
// Clears the faults even when a test fails halfway, so dropped answers can't spill over into the
// next test.
afterEach(() => {
  for (const name of ['explorer', 'arc', 'reader', 'fallback-reader']) network.fault(name, null)
})

/**
 * Here `libraryId` is what names the collection. A map with neither `libraryId` nor `collectionId`
 * is refused, as the table of refusals below shows.
 */
const labelled: InscriptionRequest = {
  bytes: utf8('a picture'),
  contentType: 'image/png',
  map: { libraryId: 'mine', name: 'One', app: 'quenrix', type: 'ord' },
}
/**
 * Has no `map`, because a sealed inscription with labels is refused.
 */
const sealed: InscriptionRequest = { bytes: utf8('#%&!'), contentType: 'application/octet-stream', sealed: true }

test('a file is inscribed and moved, and can then be traced back to its inscription', async () => {
  const wallet = await walletWith(network, 50_000)
  const { outpoint, txid } = await wallet.inscribe(labelled)
  const answer = await fetch(`${network.hosts.content?.[0]}/content/${outpoint}`)
  expect([outpoint, await answer.text(), answer.headers.get('content-type')]).toEqual([
    `${txid}_0`,
    'a picture',
    'image/png',
  ])
  // Nothing is mined yet, so the proof fails. It gives its reason in the result and does not
  // throw.
  expect(await wallet.proveOrigin(outpoint)).toMatchObject({ ok: false, reason: expect.stringContaining('not mined') })
  network.main.mine()
  await wallet.refresh()
  // The wallet sends the piece to itself. That gives it a new outpoint one transaction away from
  // the inscription, hence one hop.
  const sent = await wallet.sendAsset(outpoint, (await wallet.receiveAddress()).address)
  network.main.mine()
  expect(await wallet.proveOrigin(`${sent.txid}_0`)).toMatchObject({ ok: true, origin: outpoint, hops: 1 })
  expect(await wallet.proveOrigin('x')).toEqual({ ok: false, reason: 'that is not an outpoint' })
})

// Each row is laid over `labelled` field by field, so a `map` in a row replaces the whole map. The
// second row has no `map`, so the labels of `labelled` stay. The last row is one byte over
// 99,000,000, which the message rounds to 99.0 MB.
test.each<[Partial<InscriptionRequest>, string]>([
  [{ ...sealed, map: { name: 'x' } }, 'a sealed inscription carries no labels'],
  [{ ...sealed, contentType: 'text/plain' }, 'a sealed inscription carries no labels'],
  [{ map: { name: 'One', app: 'quenrix', type: 'ord' } }, 'an inscription must name its collection (collectionId)'],
  [{ map: { collectionId: 'c', name: 'One', app: 'quenrix' } }, 'an inscription must carry name, app and type'],
  [{ bytes: new Uint8Array(99_000_001) }, 'That file is 99.0 MB; one inscription holds up to 99 MB.'],
])('an inscription is refused (%#): $1', async (part, message) => {
  // This wallet is given no money, so the expected refusals can't depend on having coins for the
  // fee.
  const wallet = await walletWith(network)
  await expect(wallet.inscribe({ ...labelled, ...part })).rejects.toThrow(message)
})

test('each sealed inscription goes to an address of its own, and is made only once if the answer is lost', async () => {
  const wallet = await walletWith(network, 50_000)
  const owners = new Set<string>()
  // Takes the 20 bytes before the last two of the first output's script, where a
  // pay-to-public-key-hash lock keeps the hash of its owner's key. A missing transaction gives an
  // empty string.
  const ownerOf = ({ outpoint }: { outpoint: string }) => {
    const script = network.main.tx(outpoint.slice(0, 64))?.outputs[0]?.script ?? new Uint8Array()
    return toHex(script.subarray(-22, -2))
  }
  // The third request is not sealed but has `forget` set, and it must get an address of its own as
  // well.
  for (const request of [sealed, sealed, { ...labelled, forget: true }])
    owners.add(ownerOf(await wallet.inscribe(request)))
  expect(owners.size).toBe(3)

  const before = [...network.main.transactions()].length
  // Sending through `arc` loses only the answer. The other services are cut off too, so the wallet
  // can't find out whether the transaction arrived.
  network.fault('arc', { loseAnswer: true })
  for (const name of ['reader', 'fallback-reader']) network.fault(name, { drop: true })
  network.fault('explorer', { drop: true, only: '/tx/' })
  await expect(wallet.inscribe(sealed)).rejects.toThrow('you only pay once')
  for (const name of ['explorer', 'arc', 'reader', 'fallback-reader']) network.fault(name, null)
  // Repeats the same request once the services answer again. Both calls together may add only one
  // transaction.
  await wallet.inscribe(sealed)
  expect([...network.main.transactions()].length).toBe(before + 1)
})

/** An app with its own wallet and an imported one. The imported wallet holds these amounts, and `id` is its id. */
async function withImported(...amounts: number[]): Promise<{ wallet: MasterWallet; id: string }> {
  const wallet = await walletWith(network, 50_000)
  const { source } = await wallet.createNativeWallet('Old')
  // Turns a newly made wallet into an imported one by setting its role, so no real import is
  // needed.
  source.role = 'imported'
  const { address } = await wallet.receiveAddress(source.id, { fresh: true })
  const key = wallet.lookupKey(address)
  // Makes sure the address belongs to the imported wallet, or the amounts below would land in the
  // wrong one.
  expect(key?.sourceId).toBe(source.id)
  for (const satoshis of amounts) network.main.pay(address, satoshis)
  await fund(network, wallet)
  return { wallet, id: source.id }
}

test('a wallet is emptied into the one the user is on', async () => {
  const { wallet, id } = await withImported(7_000, 4_000)
  // 85 pieces don't fit in two batches of 40, so moving them takes a third batch of 5.
  const outpoints = await holdPieces(network, wallet, 85, id)
  const home = await wallet.receiveAddress(id)
  const sigil = makeSigil(network.main, home.address)
  hold(wallet, { sigils: [pieceAt(sigil, { ...home, sourceId: id }) as never] })

  const swept = await wallet.migrateSource(id)
  expect(swept.leftBehind).toEqual(['85 ordinals', '1 Sigil asset'])
  // The wallet held 7,000 + 4,000 = 11,000 satoshis, so the fee has to stay below 100.
  expect(swept.satoshisMoved).toBeGreaterThan(10_900)
  const arrived = { txid: swept.txid, sourceId: wallet.identitySource()?.id }
  expect(wallet.utxos).toContainEqual(expect.objectContaining(arrived))
  // Emptying a wallet without money is no error: it just makes no transaction.
  expect(await wallet.migrateSource(id)).toMatchObject({ txid: null, satoshisMoved: 0 })

  const told: [number, number][] = []
  const moved = await wallet.migrateAssets(id, (...progress) => told.push(progress))
  expect([moved.moved, moved.leftBehind, told]).toEqual([
    85,
    [],
    [
      [40, 85],
      [80, 85],
      [85, 85],
    ],
  ])
  const identity = wallet.identitySource()?.id
  expect(new Set(wallet.ordinals.map(({ sourceId }) => sourceId))).toEqual(new Set([identity]))
  // The first two transactions carry 40 pieces each, so output 4 of the third holds piece 40 + 40
  // + 4 = 84. This shows that the pieces keep their order and none is mixed up with another.
  expect(await originAt(network, `${moved.txids[2]}_4`)).toBe(outpoints[84])
  await expect(wallet.migrateAssets(identity ?? '')).rejects.toThrow('That is already your Quenrix wallet.')
  await expect(wallet.migrateSource('x')).rejects.toThrow('That wallet is not in Quenrix.')
})

test('the pieces of a wallet can be gathered at its identity address', async () => {
  const { wallet, id } = await withImported()
  const home = wallet.identityAddressOf(id) ?? ''
  const there = inscribe(network.main, home)
  const [away = ''] = await holdPieces(network, wallet, 1, id)
  // One piece already lies at the identity address and one lies elsewhere, so only one is left to
  // gather.
  hold(wallet, { ordinals: [pieceAt(there, { address: home, sourceId: id }), ...wallet.ordinals] })
  expect(wallet.gatherable(id)).toBe(1)
  const { moved, txids } = await wallet.gather(id)
  expect([moved, wallet.gatherable(id)]).toEqual([1, 0])
  // The piece that was already there keeps its outpoint, and the moved one takes its new outpoint
  // at the same place in the list.
  expect(wallet.ordinals.map(({ outpoint, sourceId }) => [outpoint, sourceId])).toEqual([
    [there, id],
    [`${txids[0]}_0`, id],
  ])
  expect(await originAt(network, `${txids[0]}_0`)).toBe(away)
  await wallet.refresh()
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

test('deeds are locked to three keys, and their owner signs them for the other two', async () => {
  const wallet = await walletWith(network, 50_000)
  const { address } = await wallet.receiveAddress()
  const labels = (parcel: string) => ({ app: 'morvik', type: 'ord', p: 'morvik-deed', parcel })
  const [first = '', second = ''] = ['7.1', '7.2'].map((parcel) =>
    inscribe(network.main, address, { map: labels(parcel) }),
  )
  const [picture = ''] = await holdPieces(network, wallet, 1)
  network.main.mine()
  await wallet.refresh()
  // The private keys are fixed bytes, so the two public keys are the same in every run.
  const [house, referee] = [1, 2].map((n) => toHex(publicKeyOf(new Uint8Array(32).fill(n)))) as [string, string]
  // The second outpoint is written with a dot, so both ways of writing one have to be understood.
  const deeds = [
    { parcel: '7.1', outpoint: first },
    { parcel: '7.2', outpoint: second.replace('_', '.') },
    { parcel: '7.3', outpoint: `${'ab'.repeat(32)}_0` },
    // This piece is not a deed, even if the network says so.
    { parcel: '7.4', outpoint: picture },
  ]
  // Using the house key twice leaves only two different keys. Each deed gets its own reason, and
  // nothing moves.
  const refused = await wallet.partyLock(deeds, { house, referee: house })
  expect([refused.moved, refused.leftBehind]).toEqual([
    0,
    [
      '7.1: A party lock takes three different keys.',
      '7.2: A party lock takes three different keys.',
      '7.3: its card could not be read from the chain yet',
      '7.4: what lies there is not its deed',
    ],
  ])
  // A deed bought a minute ago: the wallet's lists do not have its card yet.
  hold(wallet, { ordinals: wallet.ordinals.filter(({ outpoint }) => outpoint !== second) })
  // The caller may lose the answer, and needs the locks to hand the deeds on. So it gets the locks before the
  // transaction is sent.
  const heard: unknown[] = []
  // Looks for the transaction on the ledger at the moment of the call. The `null` expected below
  // proves that it was not sent yet.
  const onLocking = (locking: unknown, rawTx: string) => {
    heard.push(locking, network.main.tx(txidOf(rawTx)))
  }
  // The house key is given in capitals, but the lock must equal one built from the lower-case key.
  const { locks, moved, txids } = await wallet.partyLock(deeds, { house: house.toUpperCase(), referee }, { onLocking })
  expect([moved, heard]).toEqual([2, [locks, null]])
  expect(locks.map(({ parcel, txid, vout }) => [parcel, txid, vout])).toEqual([
    ['7.1', txids[0], 0],
    ['7.2', txids[0], 1],
  ])
  // The third key of the lock is the wallet's own identity key.
  const owner = toHex(publicKeyOf(wallet.identityRootKey()))
  const output = network.main.tx(txids[0] ?? '')?.outputs[1]
  expect(toHex(output?.script ?? new Uint8Array())).toBe(partyLockHex(owner, house, referee))
  expect(locks.every(({ presig }) => presig.endsWith('c2'))).toBe(true)
})

test('versions of a site are signed by its owner and announced', async () => {
  const wallet = await walletWith(network, 5_000)
  const siteId = 'ab'.repeat(16)
  const entry = `${'1'.repeat(64)}_0`
  const manifest = `${'2'.repeat(64)}_0`
  const signature = wallet.siteSign(siteId, entry, 2, manifest)
  expect(verifySiteHead(wallet.siteOwner(siteId), { siteId, entry, n: 2, manifest }, signature)).toBe(true)
  // This id has the right length, but capitals are refused.
  expect(() => wallet.siteOwner('AB'.repeat(16))).toThrow('a site id is 32 hex characters')
  const secret = await stranger()
  const { txid } = await wallet.postSiteHead(secret, 'a line')
  // The announcement has to pay the address that is derived from the same secret.
  expect([paidTo(network, siteHeadAddress(secret)), network.main.tx(txid)?.txid]).toEqual([1, txid])
})
