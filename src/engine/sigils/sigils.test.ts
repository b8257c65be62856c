// Sigils on the local chain, from their first read to their next owner.
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { EGG_ISSUER, eggColorAt, NUMBERLESS_ZEVIZO } from '#chain/twetch/zevizo.ts'
import { toHex } from '#common/bytes.ts'
import { makeSigil, type NewSigil } from '../../../network/assets.ts'
import type { Network } from '../../../network/open.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { openChain, stranger, twinOf, walletWith } from '../payments/on-chain.testing.ts'

const HOUR = 3_600_000
const COLLECTION = '5e'.repeat(32)

let network: Network
beforeAll(async () => {
  network = await openChain()
  // The market must know both collections before a wallet reads its Sigils, as `nameByCollection`
  // matches them by their lock.
  network.twetch.collections.push({ id: COLLECTION, name: 'Muties' }, { id: NUMBERLESS_ZEVIZO.Lock, name: 'Locks' })
})
afterAll(() => network.close())

/** A wallet that has read Sigils at its address; returns their outpoints, too. */
async function holding(...sigils: NewSigil[]): Promise<{ wallet: MasterWallet; address: string; outpoints: string[] }> {
  const wallet = await walletWith(network, 50_000)
  const { address } = await wallet.receiveAddress()
  const outpoints = sigils.map((sigil) => makeSigil(network.main, address, sigil))
  network.main.mine()
  // The Sigils are mined first, so this full read finds them on the chain and in the indexer.
  await wallet.refresh(undefined, undefined, { full: true })
  return { wallet, address, outpoints }
}

/**
 * Takes an outpoint or a bare transaction id, as the id is the first 64 characters of both. An
 * unknown transaction gives an empty text.
 */
const rawTx = (outpoint = '') => toHex(network.main.tx(outpoint.slice(0, 64))?.raw ?? new Uint8Array())

// Each Sigil takes another path: the first gets its name by its lock, the second its number from
// the market's list, and the Egg its colour from its origin.
test('Sigils whose scripts lack a name or collection get it from the market', async () => {
  const { wallet, outpoints } = await holding(
    { metadata: { number: 4 }, collectionId: COLLECTION },
    { metadata: { name: 'Lock' }, collectionId: NUMBERLESS_ZEVIZO.Lock },
    { metadata: { name: 'Egg' }, issuer: EGG_ISSUER },
  )
  const [, , egg = ''] = outpoints
  expect(wallet.unknown).toEqual([])
  // Looks the Sigils up in the order in which they were made, so the order of the wallet's list
  // does not matter. "Muties #4" joins the market's name with the script's number. The Egg has not
  // moved since it was made, so its origin is its own output 0.
  expect(outpoints.map((outpoint) => wallet.sigils.find((sigil) => sigil.outpoint === outpoint))).toMatchObject([
    { name: 'Muties #4', seriesName: 'Muties', collectionName: 'Muties', collectionId: COLLECTION },
    { name: 'Lock', number: 1, marketCollection: NUMBERLESS_ZEVIZO.Lock, collectionName: 'Lock' },
    { name: 'Egg', transferable: false, attributes: [{ name: 'Color', value: eggColorAt(egg.slice(0, 64), 0) }] },
  ])
  const { sigils } = wallet
  await wallet.refresh(undefined, undefined, { full: true })
  // `toBe` compares identity: a second read that learns nothing new must keep the very same array,
  // not an equal copy.
  expect(wallet.sigils).toBe(sigils)
})

test('a Sigil keeps its name and collection when it is sent, and its new owner can send it on', async () => {
  const metadata = { name: 'Mutie #9', number: 9 }
  const { wallet, outpoints } = await holding({ metadata, collectionId: COLLECTION, satoshis: 800 })
  const [outpoint = ''] = outpoints
  const other = await walletWith(network, 30_000)
  const to = (await other.receiveAddress()).address
  const sent = await wallet.sendAsset(outpoint, to)
  expect(sent.name).toBe('Mutie #9')
  expect(wallet.sigils).toEqual([])

  // The receiver has the transaction in hand before any indexer lists it.
  const raw = rawTx(sent.txid)
  // The sender gets null because output 0 now belongs to an address of the other wallet.
  expect(wallet.takeSigilOutput(raw, 0)).toBeNull()
  // The Sigil is in output 0, so output 1 gives null even to the receiver.
  expect(other.takeSigilOutput(raw, 1)).toBeNull()
  // Taking the same output twice must give the same result. The next check then finds one Sigil in
  // the list, not two.
  for (let i = 0; i < 2; i++) expect(other.takeSigilOutput(raw, 0)).toMatchObject({ address: to, satoshis: 800 })
  expect(other.sigils).toMatchObject([{ name: 'Mutie #9', collectionId: COLLECTION }])
  // Asks with a dot and reads the answer with an underscore, as the map has its keys in that form.
  const details = await other.sigilDetails([`${sent.txid}.0`])
  expect(details.get(`${sent.txid}_0`)).toMatchObject({ rawTx: raw, collectionId: COLLECTION })

  // A Sigil that moves within the wallet stays in the list.
  const home = other.identityAddressOf(other.sources[0]?.id ?? '') ?? ''
  // Sending it on needs the collection id again, which the receiver can find in the transaction
  // that brought the Sigil here.
  const moved = await other.sendAsset(`${sent.txid}_0`, home)
  expect(other.sigils).toMatchObject([{ txid: moved.txid, address: home, name: 'Mutie #9' }])
  // A full read after the move must neither drop the Sigil nor list it twice.
  await other.refresh(undefined, undefined, { full: true })
  expect(other.sigils).toMatchObject([{ txid: moved.txid, satoshis: 800 }])
})

test('a Sigil that the indexer does not list stays until the chain says that it is gone', async () => {
  // Only `Date` is faked, so real timers still run and network waits can end, while the test can
  // jump ahead by hours.
  vi.useFakeTimers({ toFake: ['Date'], shouldAdvanceTime: true, now: Date.now() })
  const { wallet, outpoints } = await holding({ metadata: { name: 'One', collection: 'One' } })
  const twin = twinOf(wallet)
  // The lag outlasts the test, which moves the clock by 12 hours in all (three times 3, then 3
  // more), so the indexer never catches up.
  network.fault('ordinals', { lag: 99 * HOUR })
  for (let i = 0; i < 3; i++) {
    vi.setSystemTime(Date.now() + 3 * HOUR)
    await wallet.refresh(undefined, undefined, { full: true })
    expect(wallet.sigils).toMatchObject([{ outpoint: outpoints[0], name: 'One' }])
  }
  // The twin spends the Sigil, so the first wallet is not told of it and has to learn it from the
  // chain.
  await twin.sendAsset(outpoints[0] ?? '', await stranger())
  // Moves on once more, because `dropSpent` notes a Sigil found unspent with the time, and such
  // Sigils are not asked about again for a while.
  vi.setSystemTime(Date.now() + 3 * HOUR)
  await wallet.refresh(undefined, undefined, { full: true })
  expect(wallet.sigils).toEqual([])
  network.fault('ordinals', null)
  vi.useRealTimers()
})

// The first two are refused by their script, before any opening is sought. Their messages differ
// because only a known issuer has a label to put in brackets. The third passes that check and
// fails in `sigilOpening`: its collection is neither in the metadata nor at the market.
test.each([
  ['that a known issuer must sign for', { issuer: EGG_ISSUER }, 'two-of-two with its issuer (Twetch), so this wallet'],
  [
    'that an unknown issuer must sign for',
    { issuer: `02${'11'.repeat(32)}` },
    'two-of-two with its issuer, so this wallet',
  ],
  ['whose collection cannot be found', { collectionId: 'ab'.repeat(20) }, "That Sigil's collection id is nowhere"],
])('a Sigil %s cannot be sent, and stays in the wallet', async (_what, sigil, message) => {
  // The spread comes last, so a case can add an issuer or a collection to the plain Sigil named
  // "One".
  const { wallet, outpoints } = await holding({ metadata: { name: 'One' }, ...sigil })
  await expect(wallet.sendAsset(outpoints[0] ?? '', await stranger())).rejects.toThrow(message)
  // A refusal must come before the lists change, so the Sigil is still there.
  expect(wallet.sigils).toHaveLength(1)
})
