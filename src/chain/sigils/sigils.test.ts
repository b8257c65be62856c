/*
 * Runs the Sigil code against a local test network whose hosts replace the real ones. Sigils are
 * made, sent between numbered keys and mined, then looked for through the explorer and the
 * indexer. Other tests feed scripts and metadata straight to the parser and the display code,
 * including malformed and oversized ones. All tests share the one network, so those that pay to an
 * address and count its history use keys of their own.
 */
import { LockingScript, Transaction } from '@bsv/sdk'
import { afterAll, afterEach, beforeAll, expect, test } from 'vitest'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { hash160 } from '#common/hashes.ts'
import { setHosts } from '#common/hosts.ts'
import { useRequest } from '#common/request.ts'
import { makeSigil, type NewSigil, sigilScript } from '../../../network/assets.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import { addressOf, hashOfAddress } from '../keys/address.ts'
import { publicKeyOf } from '../keys/curve.ts'
import { unlockerFor } from '../payments/unlock.ts'
import { p2pkhScript } from '../scripts/p2pkh.ts'
import { readTxHex } from '../tx/read.ts'
import { seriesNameOf, sigilIssuerLabel, toSigilAsset } from './asset.ts'
import { deepScanAddress } from './deep-scan.ts'
import { fullHistory } from './explorer.ts'
import { sigilsHeldAt } from './held-at.ts'
import { nameByHash, preimageFor, pushByHash } from './preimages.ts'
import { parseSigilScript } from './script.ts'
import { sigilUnlocker } from './unlocker.ts'

let network: Network
beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
})
afterAll(() => network.close())
// A fault left switched on would make the next test's requests fail too.
afterEach(() => network.fault('explorer', null))

const keyOf = (n: number) => new Uint8Array(32).fill(n)
const addressOfKey = (n: number) => addressOf(publicKeyOf(keyOf(n)))
const hashOf = (address: string) => toHex(hashOfAddress(address) ?? new Uint8Array())
/**
 * Its 32 bytes open the Sigil: the lock holds their hash, and each sender has to reveal them.
 */
const collectionId = 'ab'.repeat(32)
const taco: NewSigil = {
  collectionId,
  metadata: {
    name: 'Taco #12',
    number: 12,
    image: `b://${'cd'.repeat(32)}`,
    attributes: [{ trait_type: 'Hat', value: 1 }],
  },
}

/** Sends a Sigil on; returns its new outpoint. */
async function send(outpoint: string, key: number, to: number, preimage: Uint8Array, compressed = true) {
  // This coin pays the fee. 1,000 and 40,000 satoshis go out again below, and the rest is left to
  // the miner.
  const coin = network.main.pay(addressOfKey(9), 50_000)
  const transaction = new Transaction()
  const spend = (txid: string, unlockingScriptTemplate: ReturnType<typeof unlockerFor>) =>
    transaction.addInput({
      sourceTransaction: Transaction.fromBinary(network.main.tx(txid)?.raw ?? keyOf(0)),
      sourceOutputIndex: 0,
      unlockingScriptTemplate,
    })
  // An outpoint is the 64-digit transaction id, an underscore and the output number. The Sigil is
  // always taken from output 0.
  spend(outpoint.slice(0, 64), sigilUnlocker(keyOf(key), compressed, preimage))
  spend(coin.txid, unlockerFor(keyOf(9)))
  const pay = (satoshis: number, script: Uint8Array) =>
    transaction.addOutput({ satoshis, lockingScript: LockingScript.fromHex(toHex(script)) })
  // The Sigil must be the first output, because the returned outpoint ends in _0 and the next send
  // spends that output.
  pay(1000, sigilScript(addressOfKey(to), taco))
  pay(40_000, p2pkhScript(addressOfKey(to)))
  await transaction.sign()
  return `${network.main.accept(transaction.toUint8Array()).txid}_0`
}

test('a Sigil that was sent away and back is found in its owner’s history, only where it is now', async () => {
  const first = makeSigil(network.main, addressOfKey(1), taco)
  const id = fromHex(collectionId)
  // Key 2 can't move a Sigil locked to key 1, even with the right collection id.
  await expect(send(first, 2, 2, id)).rejects.toThrow('script')
  // The right key isn't enough either; the revealed bytes must match the hash in the lock.
  await expect(send(first, 1, 2, utf8('another collection'))).rejects.toThrow('script')
  const away = await send(first, 1, 2, id)
  const back = await send(away, 2, 1, id)
  // The Sigil goes from key 1 to 2 and back, twice. Only the last outpoint is unspent, though
  // `back` also belonged to key 1.
  const home = await send(await send(back, 1, 2, id), 2, 1, id)
  network.main.mine()

  const owners = new Set([hashOf(addressOfKey(1))])
  // Each step holds the transactions read, the total and the Sigils found so far, before the check
  // of which are still held.
  const steps: number[][] = []
  const scan = await deepScanAddress(addressOfKey(1), owners, { onProgress: (...step) => steps.push(step) })
  expect(scan).toMatchObject({ transactionsRead: 2, possiblyTruncated: false })
  // Both transactions in the history brought the Sigil to this address, each time with the same script.
  expect(steps).toEqual([[2, 2, 2]])
  expect(scan.findings.map(({ outpoint, satoshis, transferable }) => [outpoint, satoshis, transferable])).toEqual([
    [home, 1000, true],
  ])
  // Without the custody check, the outpoint that was spent again is returned as well.
  expect((await deepScanAddress(addressOfKey(1), owners, { verifyCustody: false })).findings).toHaveLength(2)
  // The set of key hashes decides what counts, not the address searched: Sigils sent to key 2 name
  // a hash outside this set.
  expect((await deepScanAddress(addressOfKey(2), owners)).findings).toEqual([])

  // The transaction that brought the Sigil home spent it from key 2, so its input reveals the
  // collection id.
  const moved = readTxHex(toHex(network.main.tx(home.slice(0, 64))?.raw ?? keyOf(0)))
  const [found] = scan.findings
  expect(pushByHash(moved, found?.issuer.toUpperCase() ?? '')).toEqual(id)
  // Spaces around the text and capitals do no harm, but one more byte, as in the next line, gives
  // another hash.
  expect(preimageFor(` ${collectionId.toUpperCase()} `, found?.issuer ?? '')).toEqual(id)
  expect(preimageFor(`${collectionId}00`, found?.issuer ?? '')).toBeNull()

  expect(await sigilsHeldAt(addressOfKey(1))).toEqual([
    expect.objectContaining({ outpoint: home, name: 'Taco #12', number: 12 }),
  ])
  // This address has a valid form but starts with 3, and such addresses are refused before any
  // request goes out.
  await expect(sigilsHeldAt('3J98t1WpEZ73CNmQviecrnyiWrnqRhWNLy')).rejects.toThrow('That is not an address.')
})

// The second value is a part of the request path, so each row breaks one of the three steps of the
// search and leaves the others working.
test.each([
  ['the history', '/history'],
  ['a transaction', '/txs'],
  ['whether one is still there', '/script/'],
])('a search for Sigils that could not read %s says that it is incomplete', async (_, only) => {
  const address = addressOfKey(5)
  network.main.pay([
    { script: sigilScript(address, taco), satoshis: 1 },
    { script: p2pkhScript(address), satoshis: 1 },
  ])
  network.main.mine()
  const scan = () => deepScanAddress(address, new Set([hashOf(address)]))
  // The explorer's wait of 0.001 seconds becomes 1 ms between the five tries. Without it the waits
  // would double from 700 ms and add up to 10.5 seconds.
  network.fault('explorer', { refuse: { status: 429, retryAfter: 0.001 }, only })
  expect(await scan()).toMatchObject({ findings: [], possiblyTruncated: true })
  network.fault('explorer', null)
  // Here the status is 200 and the list is empty, but there is an error beside it. Taken at its
  // word, this would pass for a complete search that found nothing.
  const stop = useRequest(async (url, init) =>
    url.includes(only) ? Response.json({ result: [], error: 'index is behind' }) : fetch(url, init),
  )
  expect(await scan().finally(stop)).toMatchObject({ findings: [], possiblyTruncated: true })
})

test('a history that fills its last page exactly may be incomplete', async () => {
  const pay = (count: number) => {
    for (let i = 0; i < count; i++) network.main.pay(addressOfKey(6), 1000)
    // Only confirmed transactions are in this history, so the payments have to be mined first.
    network.main.mine()
  }
  pay(100)
  // 100 entries fill one page and are also one of the lengths at which lists get cut, so the
  // result is marked even though no further page was offered.
  expect(await fullHistory(addressOfKey(6))).toMatchObject({ possiblyTruncated: true, pages: 1 })
  pay(1)
  const counts: number[] = []
  // With 101 entries the first page gives 100 and a token, and the second gives the last one. 101
  // is not a suspicious length.
  expect(await fullHistory(addressOfKey(6), { onPage: (count) => counts.push(count) })).toMatchObject({
    possiblyTruncated: false,
    pages: 2,
  })
  expect(counts).toEqual([100, 101])
  // Stopping at the page limit with a token still in hand leaves the history unfinished.
  expect((await fullHistory(addressOfKey(6), { maxPages: 1 })).possiblyTruncated).toBe(true)
})

const ISSUER = '022cde271100c7164068931b5d62b38e13d92d1d7e1d354426b86c328a71952b29'
const home = addressOfKey(1)
const v1 = toHex(sigilScript(home, { metadata: { collection: 'Locks', title: 'Lock' } }))
const v2 = toHex(sigilScript(home, { issuer: ISSUER, metadata: { name: 'Muty' } }))

test('both forms of Sigils are read from their scripts, and other scripts are not taken for Sigils', () => {
  const owner = { ownerHash160: hashOf(home) }
  expect(parseSigilScript(v1)).toEqual({
    ...owner,
    version: 1,
    transferable: true,
    issuer: toHex(hash160(utf8('Locks'))),
    metadata: { collection: 'Locks', title: 'Lock' },
  })
  // A script in capitals is read too, and the key hash and issuer come out in lower case.
  expect(parseSigilScript(v2.toUpperCase())).toEqual({
    ...owner,
    version: 2,
    transferable: false,
    issuer: ISSUER,
    metadata: { name: 'Muty' },
  })
  // Cuts the script right after its OP_RETURN, 6a, so that each case below can add its own ending.
  const withoutText = v2.slice(0, v2.indexOf('52ae6a') + 6)
  // 00 pushes no bytes. The lock alone makes it a Sigil, so it is accepted with empty metadata.
  expect(parseSigilScript(`${withoutText}00`)?.metadata).toEqual({})
  // 4c ff announces 255 bytes, but only two follow. The Sigil still counts.
  expect(parseSigilScript(`${withoutText}4cff7b7d`)?.metadata).toEqual({})
  // None of these is a Sigil: no script, nothing after OP_RETURN, an opcode that pushes no data
  // there, something in front of the lock, and an odd number of digits.
  for (const other of ['', withoutText, `${withoutText}51`, `6a${v1}`, `0063036f726468${v1}`, `${v1}0`])
    expect(parseSigilScript(other)).toBeNull()
})

test('a Sigil is shown with its name, series, number, picture and attributes', () => {
  const output = { outpoint: 'ab_0', txid: 'ab', vout: 0, address: home, sourceId: 'a', satoshis: 1, height: null }
  const parsed = parseSigilScript(toHex(sigilScript(home, taco)))
  expect(parsed && toSigilAsset(output, parsed)).toMatchObject({
    ...output,
    name: 'Taco #12',
    seriesName: 'Taco',
    number: 12,
    series: null,
    issuer: null,
    imageRef: `b://${'cd'.repeat(32)}`,
    imageUrl: expect.stringContaining(`/content/${'cd'.repeat(32)}`),
    modelUrl: null,
    modelUrls: [],
    attributes: [{ name: 'Hat', value: '1' }],
  })
  // A space before the number is optional, and a name that is only a number has no series.
  expect(['Taco #12', 'Taco#12 ', 'Taco', '#12'].map(seriesNameOf)).toEqual(['Taco', 'Taco', 'Taco', null])
  expect(sigilIssuerLabel(ISSUER.toUpperCase())).toBe('Twetch')
  // The hash is that of 'Locks', so the name 'x' is passed over and the collection matches.
  expect(nameByHash({ name: 'x', collection: 'Locks' }, parseSigilScript(v1)?.issuer ?? '')).toEqual(utf8('Locks'))
})

test('a Sigil that is made to harm neither freezes the page nor fills the wallet file', () => {
  const output = { outpoint: 'ab_0', txid: 'ab', vout: 0, address: home, sourceId: 'a', satoshis: 1, height: null }
  // A pattern that tried to match from every one of the 60,000 spaces would take time growing with
  // the square of their number. The lookbehind in seriesNameOf lets a match begin only at the
  // first.
  const name = `a${' '.repeat(60_000)}b`
  // Turning this object into text throws, since neither of its methods can be called.
  const odd = { toString: 0, valueOf: 0 }
  // The attribute values alone come to 1,000,000 characters, while the finished record must stay
  // below 30,000.
  const attributes = Array.from({ length: 10_000 }, () => ({ trait_type: odd, value: name.slice(0, 100) }))
  const metadata = { name, description: name, image: name, attributes }
  const parsed = parseSigilScript(toHex(sigilScript(home, taco)))
  const start = performance.now()
  const asset = parsed && toSigilAsset(output, { ...parsed, metadata })
  expect(seriesNameOf(name)).toBe(name)
  expect(performance.now() - start).toBeLessThan(5_000)
  expect(JSON.stringify(asset).length).toBeLessThan(30_000)
})

test('the bytes that a Sigil adds to a payment are estimated', async () => {
  // The first result is 74 for the signature, 34 for the compressed key and 303 for the 300 bytes
  // with a three-byte prefix: 411. The prefix is one byte for 75 bytes and two for 76, and an
  // uncompressed key takes 66.
  const estimate = (compressed: boolean, size: number) =>
    sigilUnlocker(keyOf(1), compressed, new Uint8Array(size)).estimateLength(new Transaction(), 0)
  expect(await Promise.all([estimate(true, 300), estimate(true, 75), estimate(false, 76)])).toEqual([411, 184, 218])
  const alone = new Transaction()
  // This input names its source only by id, without the transaction itself, so signing has to be
  // refused.
  alone.addInput({ sourceTXID: 'ab'.repeat(32), sourceOutputIndex: 0 })
  await expect(sigilUnlocker(keyOf(1), true, keyOf(2)).sign(alone, 0)).rejects.toThrow("this one's is missing")
})
