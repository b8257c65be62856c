// The second half of the wallet group as screens call it, over the real engine on a network of its own.
import 'fake-indexeddb/auto'
import '../../../../test/page-in-node.ts'
import { afterAll, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { addressOf } from '#chain/keys/address.ts'
import { lockV2Hex } from '#chain/scripts/listings/ordlock-v2.ts'
import { fromHex, toBase64, toHex, utf8 } from '#common/bytes.ts'
import { shortenPauses } from '#common/clock.ts'
import { listen } from '#common/events.ts'
import { hosts, setHosts } from '#common/hosts.ts'
import { useRequest } from '#common/request.ts'
import type { Progress } from '#common/types/facade.ts'
import { twetchUser } from '#engine/twetch/on-twetch.testing.ts'
import { inscribeMany } from '../../../../network/assets.ts'
import { type Network, openNetwork } from '../../../../network/open.ts'
import { fundAddressOf } from '../../../../network/services/ordinals/tokens.ts'
import { installMobileFacade } from '../../frame.ts'
import { vaultStore } from '../../vault/device.ts'

/**
 * Drives the wallet through `window.quenrix` as the screens do, then looks at `network.main` for
 * what really reached the chain. One network serves all tests, so its blocks, prices and faults
 * outlive a test, while each test gets a new vault and a new address with 5,000,000 sats. A
 * payment made straight on the chain is unknown to the wallet until `readAll` has mined it and
 * refreshed. Tests that set a price, a fault or a spy put it back before they end, since the next
 * test would meet it.
 */
const PASSWORD = 'correct horse battery'
/**
 * The address comes from a public key alone: the prefix 02 and 32 bytes of 0x11. The tests hold no
 * private key for it, so what goes there has left the wallet.
 */
const stranger = addressOf(fromHex(`02${'11'.repeat(32)}`))
let network: Network
let address = ''

beforeAll(async () => {
  shortenPauses(0.01)
  network = await openNetwork()
  // Must come before the first call of the wallet, so that its requests go to the network opened
  // here.
  setHosts(network.hosts)
  installMobileFacade()
})
beforeEach(async () => {
  // The wallet of the test before is still on the device, so it has to go before a new one is
  // created.
  await window.quenrix.vault.reset()
  await window.quenrix.vault.create(PASSWORD)
  // A new vault has new keys, so the address must be asked for again before it is paid.
  address = (await window.quenrix.wallet.identityAddress()).address
  network.main.pay(address, 5_000_000)
  await readAll()
})
afterAll(async () => {
  await window.quenrix.vault.lock()
  await network.close()
})

/** Mines what waits, and reads the wallet with its assets. */
async function readAll() {
  network.main.mine()
  const { wallet } = window.quenrix
  // Only the first wallet is read. Wallets that a test adds later are not refreshed here, and
  // without a wallet the list is empty.
  const [source] = (await wallet.state()).sources
  return wallet.refresh(source ? [source.id] : [])
}

const labels = { collectionId: 'pictures', name: 'A picture', app: 'test', type: 'ord' }

test('a file can be inscribed, its origin proved, and the piece burned', async () => {
  const { wallet } = window.quenrix
  const bytesBase64 = toBase64(utf8('a picture'))
  const { outpoint } = await wallet.inscribe({ bytesBase64, contentType: 'image/png', map: labels })
  // Asks the reader, not the wallet, so this shows what others get to see of the piece.
  const answer = await fetch(`${hosts.reader}/api/content/${outpoint}`)
  expect([answer.headers.get('content-type'), await answer.text()]).toEqual(['image/png', 'a picture'])
  expect((await readAll()).ordinals).toHaveLength(1)
  // The piece has not moved since it was inscribed, so its origin is its own outpoint, with 0
  // hops.
  expect(await wallet.proveOrigin(outpoint)).toEqual({ ok: true, origin: outpoint, hops: 0 })
  const { burned, state } = await wallet.burn([outpoint])
  // The state that `burn` returns is already without the piece. No further read is needed.
  expect([burned, state.ordinals]).toEqual([1, []])
})

test('pieces can be put up for sale, taken back and sent, and the user sees the progress', async () => {
  const { wallet, onProgress } = window.quenrix
  // No transaction with this id exists. The pieces and the question to the market only have to
  // name the same string.
  const collection = `${'c0'.repeat(32)}_0`
  const map = { ...labels, subType: 'collectionItem', subTypeData: { collectionId: collection } }
  // Written straight to the chain, so the wallet learns of these pieces only through the read that
  // follows.
  const outpoints = inscribeMany(network.main, address, [{ map }, { map }])
  await readAll()
  const steps: Progress[] = []
  const stop = onProgress((step) => steps.push(step))
  const { listed } = await wallet.listOrdinals(outpoints.map((outpoint) => ({ outpoint, priceSats: 2_000 })))
  stop()
  expect(steps.at(-1)).toMatchObject({ phase: 'bulk', done: 2, total: 2 })
  network.main.mine()
  expect((await wallet.ordinalListings(collection)).map(({ price }) => price)).toEqual([2_000, 2_000])

  // Each step moves a piece to a new output. The pieces are listed by their first outpoints, taken
  // back by the outpoints of their locks, and sent by the outpoints in `back`.
  const { back } = await wallet.unlistOrdinals(listed.map(({ lock }) => lock))
  const { moved, state } = await wallet.sendAssets(
    back.map(({ outpoint }) => outpoint),
    stranger,
  )
  expect([moved, state.ordinals]).toEqual([2, []])
})

// The prices must differ, because the test counts the outputs of exactly that value on a chain
// that all cases share. The wallet starts with one coin of 5,000,000 sats: enough for 2,000,001,
// but 7,000,001 needs the second coin, which makes 10,000,000.
test.each([
  ['a single coin buys a piece with it', 2_000_001, [], null],
  ['a single coin buys a piece with it, though the first try got no answer', 2_000_002, [], { loseAnswer: true }],
  ['two coins buys a piece that needs both', 7_000_001, [5_000_000], null],
])('a user with %s, and pays once', async (_, price, more, fault) => {
  const { wallet } = window.quenrix
  for (const satoshis of more) network.main.pay(address, satoshis)
  const held = (await readAll()).totalSatoshis
  const listing = lockV2Hex(stranger, toHex(network.main.lockOf(stranger)), price)
  const { txid } = network.main.pay([{ script: fromHex(listing), satoshis: 1 }])
  const press = () => wallet.buyListings([{ outpoint: `${txid}_0`, price }])
  if (fault) {
    // The readers and the explorer are cut off as well, so that the wallet can't learn from them
    // what became of its payment. All four faults end before the second press.
    network.fault('arc', fault)
    for (const name of ['reader', 'fallback-reader']) network.fault(name, { drop: true })
    network.fault('explorer', { drop: true, only: '/tx/' })
    const { stopped, unsure } = await press()
    for (const name of ['arc', 'reader', 'fallback-reader', 'explorer']) network.fault(name, null)
    expect([stopped, unsure]).toEqual([expect.stringContaining('this purchase was not made. Try again.'), undefined])
  }
  const { bought, got, fee, state } = await press()
  // Nothing but the price and the fee may be missing. With one coin and a price of 2,000,001 sats,
  // 2,999,999 less the fee remain.
  expect([bought, state.totalSatoshis]).toEqual([1, held - price - fee])
  // An outpoint is the transaction id and the place of the output, joined by "_". The piece must
  // lie at the user's own address.
  const [bill = '', place] = got[0]?.outpoint.split('_') ?? []
  expect(network.main.tx(bill)?.outputs[Number(place)]?.script).toEqual(network.main.lockOf(address))
  // Looks through every transaction of the chain, so a second payment from the first press would
  // be counted too.
  const isPaid = ({ satoshis }: { satoshis: number }) => satoshis === price
  expect([...network.main.transactions()].flatMap(({ outputs }) => outputs).filter(isPaid)).toHaveLength(1)
})

test('a coin is made, sent, sold, pooled and swapped', async () => {
  const { wallet } = window.quenrix
  const { id } = await wallet.launchToken({ sym: 'GOLD', amt: '1000000' })
  network.main.pay(fundAddressOf(id), 100_000)
  await wallet.sendToken({ id, amt: '10', to: stranger })
  const { lock } = await wallet.listToken({ id, amt: '100', priceSats: 3_000 })
  expect(await wallet.tokenListings(id)).toMatchObject([{ outpoint: lock, amt: '100', price: 3_000 }])

  await wallet.openPool({ token: id, bsvSats: 100_000, coins: '500000' })
  // At the opening ratio of 5 coins for a sat, 10,000 sats would be worth 50,000 coins. The bound
  // of 40,000 leaves room for a price that rises with the purchase, and for fees.
  const bought = await wallet.poolSwap({ token: id, side: 'buy', spendSats: 10_000 })
  expect(Number(bought.coins)).toBeGreaterThan(40_000)
  expect(Object.keys(await wallet.takeFromPool({ token: id })).sort()).toEqual(['coins', 'sats', 'shares', 'txid'])
  // A symbol is not enough to name a coin: "GOLD" is refused where the id was accepted.
  await expect(wallet.openPool({ token: 'GOLD', bsvSats: 1, coins: '1' })).rejects.toThrow('a pool names its coin')
  // The cast gets a wrong side past the type checker, to show that it is refused at run time, too.
  await expect(wallet.poolSwap({ token: id, side: 'hold' as 'buy' })).rejects.toThrow('names its coin and buy or sell')
  await expect(wallet.poolFromLadder({ launch: id })).rejects.toThrow('a pool names its launch')
})

test('a name is paid for once, and leads to the address that its owner chose', async () => {
  const { wallet } = window.quenrix
  // Spaces and capitals are removed: the name that is registered, and returned, is "sam.vyk".
  const { name, paid, inscription } = await wallet.registerName(' Sam.vyk ', 'https://sam.example')
  expect([name, paid]).toEqual(['sam.vyk', 20_000])
  expect(network.main.tx(inscription)?.outputs[0]?.satoshis).toBe(1)
  const answer = await fetch(`${hosts.reader}/api/name/resolve/sam.vyk`)
  expect(await answer.json()).toMatchObject({ registered: true, target: 'https://sam.example' })
  // The name is refused even to the wallet that owns it. To keep it, the owner renews it.
  await expect(wallet.registerName('sam.vyk')).rejects.toThrow('sam.vyk is taken')
  expect(await wallet.renewName('sam.vyk')).toMatchObject({ name: 'sam.vyk' })
  // For an address in this set the reader asks no price, so the same wallet that paid 20,000 sats
  // now pays 0.
  network.reader.free.add(address)
  expect((await wallet.registerName('sue.vyk')).paid).toBe(0)
  network.reader.free.delete(address)
})

test('plots can be founded one by one or together, with their deed cards, and never for more than agreed', async () => {
  const { wallet, onProgress } = window.quenrix
  const { record, paid } = await wallet.foundParcel(' 0.7 ')
  expect([paid, network.main.tx(record)?.outputs[0]?.satoshis]).toEqual([3_000, 3_000])
  await expect(wallet.foundParcel('0.7')).rejects.toThrow('0.7 is founded already')
  // The number before the dot is the height of a block, and the chain is far shorter than 999,999
  // blocks.
  await expect(wallet.foundParcel('999999.0')).rejects.toThrow('not mined yet')

  const said: string[] = []
  const stop = onProgress((step) => 'said' in step && said.push(step.said))
  // The second "1.1" and the malformed "a.b" are dropped without being reported as skipped or
  // failed. Two plots remain, for 2 × 3,000 = 6,000 sats.
  const { founded, cards, ...result } = await wallet.foundParcels(['1.1', '1.1', 'a.b', '1.2'])
  stop()
  expect([founded, result.paid, result.skipped, result.failed]).toEqual([['1.1', '1.2'], 6_000, [], []])
  expect([cards?.drawn, said.at(-1)]).toEqual([['1.1', '1.2'], '2 deed cards inscribed'])
  // The card of this plot exists already, so nothing is drawn and no transaction is made.
  expect(await wallet.drawDeedCards(['1.1'])).toMatchObject({ drawn: [], txids: [] })

  // If the user asks again after the app was closed in the middle, what is already founded costs nothing.
  expect(await wallet.foundParcels(['1.1', '1.4'])).toMatchObject({ founded: ['1.1', '1.4'], paid: 3_000 })

  const bare = await wallet.foundParcels(['1.3'], { cards: false })
  // If no cards were asked for, `cards` is null, not an empty result. The card can still be
  // claimed later.
  expect(bare.cards).toBeNull()
  const { card } = await wallet.claimDeedCard('1.3')
  expect(network.main.tx(card)?.outputs[0]?.satoshis).toBe(1)

  // The reader names a new price: no more is paid than the user agreed to.
  network.reader.prices.set('morvik-deed', 4_000)
  await expect(wallet.foundParcel('2.1', 3_000)).rejects.toThrow('now asks 4,000 sats for that land')
  // The limit is for the whole order: 2 × 4,000 = 8,000 sats is more than the 6,000 agreed to.
  await expect(wallet.foundParcels(['2.1', '2.2'], { most: 6_000 })).rejects.toThrow('now asks 8,000 sats')

  network.reader.prices.set('morvik-deed', 2_000_000)
  // Less than 5,000,000 sats are left after the plots above. That covers two plots for 4,000,000,
  // but not three for 6,000,000.
  await expect(wallet.foundParcels(['2.1', '2.2', '2.3'])).rejects.toThrow(/cost 6,000,000 sats.* cover 2 plots\.$/)
  network.reader.prices.set('morvik-deed', 3_000)
})

test('a version of a site is only valid with the signature of its owner', async () => {
  const { wallet } = window.quenrix
  const siteId = 'ab'.repeat(16)
  const version = { siteId, entry: `${'11'.repeat(32)}_0`, n: 2, manifest: `${'22'.repeat(32)}_0` }
  const owner = await wallet.siteOwner(siteId)
  const sig = await wallet.siteSign(version)
  expect(await wallet.siteVerify({ ...version, owner, sig })).toBe(true)
  // Only `n` differs from what was signed, so the signature must cover the number of the version.
  expect(await wallet.siteVerify({ ...version, n: 3, owner, sig })).toBe(false)
  const { txid } = await wallet.postSiteHead({ secret: 'a secret', payload: 'a sealed line' })
  const mark = network.main.lockOf(await wallet.siteHeadAddress('a secret'))
  expect(network.main.tx(txid)?.outputs[0]?.script).toEqual(mark)
  await wallet.saveSites([{ siteId }])
  expect(await wallet.sitesList()).toEqual([{ siteId }])

  // Users who pay for a sealed site must know that its key is on the device.
  const isFull = vi.spyOn(vaultStore, 'save').mockRejectedValue(new Error('The device is full.'))
  await expect(wallet.saveSites([{ siteId, key: 'a key' }])).rejects.toThrow('The device is full.')
  // `reset` and `create` before the next test need a store that can save.
  isFull.mockRestore()
})

test('the phrase of a new pocket is saved before anybody can pay into it', async () => {
  const { vault, wallet } = window.quenrix
  // Peeking makes no pocket. Only `voidPocket` does.
  expect(await wallet.pocketPeek()).toBeNull()
  const pocket = await wallet.voidPocket()
  // Nothing else is called between making the pocket and locking, so what comes back after the
  // unlock must have been saved by `voidPocket` itself.
  await vault.lock()
  await vault.unlock(PASSWORD)
  expect(await wallet.pocketPeek()).toEqual({ sourceId: pocket.sourceId, sats: 0 })
  await wallet.send({ to: pocket.address, satoshis: 2_000, noCover: true })
  expect((await wallet.pocketLook())?.sats).toBe(2_000)
  const { address: board } = await wallet.voidBoard('music')
  const { txid } = await wallet.voidPost({ siteKey: 'music', box: 'sealed-'.repeat(5) })
  expect(network.main.tx(txid)?.outputs[0]?.script).toEqual(network.main.lockOf(board))
})

test('the Twetch market only answers the kinds of questions that it knows', async () => {
  const { wallet } = window.quenrix
  const id = 'c1'.repeat(32)
  network.twetch.collections.push({ id, name: 'Tacos' })
  expect(await wallet.twetchMarket('collections')).toMatchObject([{ id, name: 'Tacos' }])
  expect(await wallet.twetchMarket('tokens', id, '')).toEqual({ tokens: [], next: null })
  expect(await wallet.twetchMarket('viewOnly', address)).toEqual([])
  // "toString" exists on every plain object by inheritance, so a mere lookup of the kind by name
  // would find a function there.
  for (const kind of ['balance', 'toString'])
    await expect(wallet.twetchMarket(kind as 'viewOnly', address)).rejects.toThrow('Not something the Zevizo app asks.')
})

test('a Twetch account can be added by its phrase, synced, confirmed and linked', async () => {
  const { vault, wallet } = window.quenrix
  const phrase = await wallet.newSeed()
  const { address: account } = twetchUser(network, phrase, 601)
  await wallet.addMnemonic(phrase, '', '', 'twetch')
  const { sourceId = '', accountAddress } = (await wallet.twetchWallets())[0] ?? {}
  expect(accountAddress).toBe(account)

  const steps: string[] = []
  const stop = listen('quenrix:twetch-syncing', (step) => steps.push(step))
  // The account is already in step, and asking is the only step that is told.
  expect((await wallet.syncTwetch(sourceId)).after).toMatchObject({ userId: 601, inStep: true })
  stop()
  expect(steps).toEqual(['Asking Twetch what it counts'])

  expect((await wallet.twetchConfirm(sourceId)).info.userId).toBe(601)
  expect(await wallet.twetchTokens(sourceId)).toMatchObject({ added: 0, state: { sources: expect.any(Array) } })
  const proof = await wallet.twetchLink(sourceId, 601)
  expect([proof.user, proof.account]).toEqual([601, account])

  await vault.lock()
  await vault.unlock(PASSWORD)
  // The user id was learned from Twetch before the lock, so it must have been saved with the
  // wallet.
  expect((await wallet.twetchWallets())[0]?.twetch?.userId).toBe(601)
})

test('tokens are sent and sold by the wallet that was asked, even if the user switches to another one', async () => {
  const { wallet } = window.quenrix
  const { id } = await wallet.launchToken({ sym: 'TIN', amt: '1000' })
  const asked = (await wallet.identities()).find(({ identityAddress }) => identityAddress === address)
  await wallet.createNative('Empty')
  const empty = (await wallet.identities()).find(({ label }) => label === 'Empty')
  // Reads in the background ask for tokens, too, and must not switch the wallet before the order.
  let isOrdered = false
  // Switches to the empty wallet in the middle of an order, at its first request for tokens.
  const stop = useRequest(async (url, init) => {
    if (isOrdered && url.includes('/bsv20/')) await wallet.setIdentity(empty?.sourceId ?? '')
    return fetch(url, init)
  })
  const orders = [
    () => wallet.sendToken({ id, amt: '10', to: stranger }),
    () => wallet.listToken({ id, amt: '100', priceSats: 3_000 }),
    () => wallet.fundToken({ id, sats: 1_000 }),
  ]
  for (const order of orders) {
    // The order before has left the empty wallet in front, so go back to the one with the coins.
    await wallet.setIdentity(asked?.sourceId ?? '')
    const ordered = order()
    // Set only after the call has begun, so the switch can't come before the order.
    isOrdered = true
    const { txid } = await ordered
    isOrdered = false
    // A script may carry other data before the lock, so only its end is compared. At least one
    // output has to return to the wallet that was asked.
    const home = toHex(network.main.lockOf(address))
    const scripts = network.main.tx(txid)?.outputs.map(({ script }) => toHex(script))
    expect(scripts?.some((script) => script.endsWith(home))).toBe(true)
    // Proves that the switch took place. Without it, the test would pass and show nothing.
    expect((await wallet.identities()).find(({ active }) => active)?.label).toBe('Empty')
  }
  stop()
})
