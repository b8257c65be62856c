import { Transaction, UnlockingScript } from '@bsv/sdk'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { inscriptionScriptHex } from '#chain/scripts/inscriptions/write.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { toHex, utf8 } from '#common/bytes.ts'
import { useRequest } from '#common/request.ts'
import type { Coin } from '#common/types/wallet.ts'
import type { Network } from '../../../../network/open.ts'
import { coin, hold, phraseWallet, txid as txidOf } from '../../holdings.testing.ts'
import { fund, inWallet, onLedger, openChain, paidTo, stranger, twinOf, walletWith } from '../on-chain.testing.ts'
import type { ListedCoins } from './waiting.ts'

const MINUTE = 60_000

let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())
beforeEach(() => void vi.useFakeTimers({ toFake: ['Date'] }))
afterEach(() => {
  vi.useRealTimers()
  for (const name of ['explorer', 'arc', 'reader', 'fallback-reader']) network.fault(name, null)
})
const wait = (minutes: number) => vi.setSystemTime(Date.now() + minutes * MINUTE)

test('a payment that the chain took is followed no further', async () => {
  const wallet = await walletWith(network, 50_000)
  const { txid } = await wallet.send({ to: await stranger(), satoshis: 10_000 })
  expect(await wallet.checkOurPays()).toEqual({ kept: 0, forgotten: 0 })
  wait(4)
  const [first, second] = await Promise.all([wallet.checkOurPays(), wallet.checkOurPays()])
  expect([first, second]).toEqual([
    { kept: 1, forgotten: 0 },
    { kept: 0, forgotten: 0 },
  ])
  expect(wallet.ourPays.get(txid)?.taken).toBeGreaterThan(0)
})

test('a payment that the chain never took is undone, with what was paid from its change', async () => {
  const wallet = await walletWith(network, 50_000)
  const before = inWallet(wallet)
  const to = await stranger()
  const first = await wallet.send({ to, satoshis: 10_000 })
  const second = await wallet.send({ to, satoshis: 5_000 })
  network.main.drop(first.txid)
  expect(paidTo(network, to)).toBe(0)
  wait(5)
  expect(await wallet.checkOurPays()).toEqual({ kept: 0, forgotten: 0 })
  wait(4)
  expect(await wallet.checkOurPays()).toEqual({ kept: 0, forgotten: 1 })
  await wallet.refresh()
  expect(inWallet(wallet)).toEqual(before)
  expect(wallet.unsent).toMatchObject([
    { txid: first.txid, sent: 10_000, why: 'never taken' },
    { txid: second.txid, sent: 5_000, why: 'never taken' },
  ])
  await wallet.send({ to, satoshis: 7_000 })
  expect(paidTo(network, to)).toBe(7_000)
})

test('a payment that the chain never took is undone within minutes, though the clock was set back by hours', async () => {
  const wallet = await walletWith(network, 50_000)
  const before = inWallet(wallet)
  wait(300)
  const { txid } = await wallet.send({ to: await stranger(), satoshis: 10_000 })
  network.main.drop(txid)
  wait(-300)
  await wallet.refresh()
  wait(9)
  expect(await wallet.checkOurPays()).toEqual({ kept: 0, forgotten: 1 })
  await wallet.refresh()
  expect(inWallet(wallet)).toEqual(before)
})

test('a payment that the chain never took is found behind any number that wait for their block', async () => {
  const wallet = await walletWith(network, ...Array<number>(5).fill(50_000))
  const to = await stranger()
  for (const satoshis of [40_000, 40_001, 40_002, 40_003]) await wallet.send({ to, satoshis })
  wait(61)
  const { txid } = await wallet.send({ to, satoshis: 40_004 })
  network.main.drop(txid)
  wait(9)
  await wallet.checkOurPays()
  await wallet.checkOurPays()
  expect(wallet.unsent).toMatchObject([{ txid }])
})

test('a payment that the chain never took is found while its user goes on paying', async () => {
  const wallet = await walletWith(network, ...Array<number>(17).fill(50_000))
  const to = await stranger()
  const { txid } = await wallet.send({ to, satoshis: 40_000 })
  network.main.drop(txid)
  for (let round = 0; round < 4; round++) {
    wait(4)
    await wallet.checkOurPays()
    for (let i = 0; i < 4; i++) await wallet.send({ to, satoshis: 40_001 + 4 * round + i })
  }
  expect(wallet.unsent).toMatchObject([{ txid }])
})

test('a payment is undone, too, when the miners have lost the money that it was made from', async () => {
  const wallet = await walletWith(network)
  const { txid: came } = network.main.pay((await wallet.receiveAddress()).address, 50_000)
  await wallet.refresh()
  const { txid } = await wallet.send({ to: await stranger(), satoshis: 10_000 })
  network.main.drop(came)
  wait(9)
  expect(await wallet.checkOurPays()).toEqual({ kept: 0, forgotten: 1 })
  expect(wallet.unsent).toMatchObject([{ txid, why: 'never taken' }])
})

test('a payment that got into its block late is looked after until the block is an hour old', async () => {
  const wallet = await walletWith(network, 50_000)
  const { txid, rawTx } = await wallet.send({ to: await stranger(), satoshis: 10_000 })
  wait(180)
  network.main.mine()
  expect(await wallet.checkOurPays()).toEqual({ kept: 1, forgotten: 0 })
  wait(10)
  network.main.reorganise(1)
  network.main.drop(txid)
  expect(await wallet.checkOurPays()).toEqual({ kept: 0, forgotten: 0 })
  wait(55)
  expect(await wallet.checkOurPays()).toEqual({ kept: 0, forgotten: 1 })
  expect(wallet.unsent).toMatchObject([{ txid }])
  network.main.accept(rawTx)
})

test('a payment that one explorer does not know is not called unsent while another service has it', async () => {
  const wallet = await walletWith(network, 50_000)
  const { txid } = await wallet.send({ to: await stranger(), satoshis: 10_000 })
  wallet.woc.txKnown = async () => false
  wallet.woc.spentBy = async () => null
  wait(9)
  expect(await wallet.checkOurPays()).toEqual({ kept: 0, forgotten: 0 })
  network.fault('junglebus', { drop: true })
  expect(await wallet.checkOurPays()).toEqual({ kept: 0, forgotten: 0 })
  network.fault('junglebus', null)
  expect([wallet.unsent, wallet.ourPays.has(txid)]).toEqual([[], true])
})

test.each(['a read', 'a check'])('if a payment went out after all, %s corrects what the user was told', async (by) => {
  const wallet = await walletWith(network, 50_000)
  const to = await stranger()
  const { txid, satoshisSent: sent } = await wallet.send(
    by === 'a read' ? { to, satoshis: 10_000 } : { to, sweep: true },
  )
  const { woc } = wallet
  const { spentBy } = woc
  woc.spentBy = async () => null
  woc.txKnown = async () => false
  wallet.networkHas = async () => false
  wait(9)
  expect(await wallet.checkOurPays()).toEqual({ kept: 0, forgotten: 1 })
  expect(wallet.state().unsent).toEqual([{ txid, at: Date.now(), sent, why: 'never taken' }])
  const reopened = twinOf(wallet)
  expect(reopened.state().unsent).toEqual(wallet.state().unsent)

  woc.spentBy = spentBy
  if (by === 'a read') await wallet.refresh()
  else await wallet.checkOurPays()
  expect([wallet.state().unsent, wallet.ourPays.has(txid)]).toEqual([undefined, true])
  await wallet.refresh()
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

test('the next payment makes it impossible that earlier ones, which were given up, still go out', async () => {
  const wallet = await walletWith(network, 50_000, 60_000)
  const to = await stranger()
  const given = [await wallet.send({ to, satoshis: 10_000 }), await wallet.send({ to, satoshis: 55_000 })]
  for (const { txid } of given) network.main.drop(txid)
  wait(9)
  expect(await wallet.checkOurPays()).toEqual({ kept: 0, forgotten: 2 })
  // This coin alone could cover the next payment.
  await fund(network, wallet, 20_000)
  await wallet.send({ to, satoshis: 10_100 })
  for (const { rawTx } of given) expect(() => network.main.accept(rawTx)).toThrow('txn-mempool-conflict')
  expect(paidTo(network, to)).toBe(10_100)
})

test('after payments to many at once, a payment that was given up before can no longer go out', async () => {
  const wallet = await walletWith(network, 50_000, 60_000)
  const { txid, rawTx } = await wallet.send({ to: await stranger(), satoshis: 55_000 })
  network.main.drop(txid)
  wait(9)
  await wallet.checkOurPays()
  await wallet.refresh()
  const lockingScript = toHex(p2pkhScript(await stranger()))
  await wallet.payMany([[{ lockingScript, satoshis: 1_000 }], [{ lockingScript, satoshis: 1_000 }]])
  expect(() => network.main.accept(rawTx)).toThrow('txn-mempool-conflict')
})

test('if a payment went out after all, paying again pays nothing, and says so', async () => {
  const wallet = await walletWith(network, 50_000, 60_000)
  const { utxos, networkHas, woc } = wallet
  const { spentBy } = woc
  const to = await stranger()
  await wallet.send({ to, satoshis: 10_000 })
  wallet.readAgain = () => {}
  wallet.networkHas = async () => false
  woc.spentBy = async () => null
  wait(9)
  expect(await wallet.checkOurPays()).toEqual({ kept: 0, forgotten: 1 })
  hold(wallet, { utxos })
  Object.assign(wallet, { networkHas })
  Object.assign(woc, { spentBy })
  await expect(wallet.send({ to, satoshis: 10_100 })).rejects.toThrow('went out after all, so nothing was sent now')
  expect([paidTo(network, to), wallet.unsent]).toEqual([10_000, []])
})

test('a payment counts as lost if another one has spent its coin', async () => {
  const wallet = await walletWith(network, 50_000)
  const twin = twinOf(wallet)
  const to = await stranger()
  const { txid, rawTx } = await wallet.send({ to, satoshis: 10_000 })
  network.main.drop(txid)
  await twin.refresh()
  await twin.send({ to, sweep: true })
  expect(() => network.main.accept(rawTx)).toThrow('txn-mempool-conflict')
  wait(4)
  expect(await wallet.checkOurPays()).toEqual({ kept: 0, forgotten: 1 })
  expect(wallet.unsent).toMatchObject([{ txid, why: 'lost' }])
  await wallet.refresh()
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

test('a payment that no block can take any more counts as lost, even if a service still has it', async () => {
  const wallet = await walletWith(network, 50_000, 60_000)
  const twin = twinOf(wallet)
  const to = await stranger()
  const { txid } = await wallet.send({ to, satoshis: 100_000 })
  network.main.drop(txid)
  await twin.refresh()
  // This spends the second input of the first payment.
  await twin.send({ to, satoshis: 45_000 })
  network.main.mine()
  wallet.networkHas = async () => true
  wait(9)
  expect(await wallet.checkOurPays()).toEqual({ kept: 0, forgotten: 1 })
  await wallet.refresh()
  await wallet.send({ to, satoshis: 20_000 })
  expect(paidTo(network, to)).toBe(65_000)
})

test('the payments after one that was given up only have to spend one of its coins', async () => {
  const wallet = await walletWith(network, 50_000, 60_000)
  const to = await stranger()
  const { txid } = await wallet.send({ to, satoshis: 100_000 })
  network.main.drop(txid)
  wait(9)
  await wallet.checkOurPays()
  await fund(network, wallet, 5_000)
  for (const satoshis of [1_000, 1_100]) await wallet.send({ to, satoshis })
  expect(Object.values(onLedger(network, wallet))).toContain(50_000)
})

test('a payment is not called lost while a block may still choose it over another one', async () => {
  const wallet = await walletWith(network, 50_000)
  const { txid } = await wallet.send({ to: await stranger(), satoshis: 10_000 })
  const rival = { txid: txidOf(9), vin: 0, status: 'unconfirmed' }
  wallet.woc.spentBy = async () => rival
  wait(4)
  expect(await wallet.checkOurPays()).toEqual({ kept: 0, forgotten: 0 })
  expect([wallet.unsent, wallet.ourPays.has(txid)]).toEqual([[], true])
  rival.status = 'confirmed'
  expect(await wallet.checkOurPays()).toEqual({ kept: 0, forgotten: 1 })
})

/** A payment of the wallet's only coin, signed but not sent. */
async function signedPayment() {
  const wallet = await walletWith(network, 50_000)
  const { reference } = await wallet.prepareToScripts([{ lockingScript: '006a', satoshis: 0 }])
  const tx = wallet.prepared.get(reference)?.tx as Transaction
  return { wallet, reference, tx }
}

test('a payment whose coins another one has spent is refused, and its error says so', async () => {
  const { wallet, reference } = await signedPayment()
  await wallet.send({ to: await stranger(), satoshis: 1_000 })
  await expect(wallet.commitPrepared(reference)).rejects.toMatchObject({
    code: 'refused',
    message: expect.stringContaining('None of your coins moved.'),
  })
})

test('a payment that still waited when the lock ended does not leave', async () => {
  const { wallet, reference, tx } = await signedPayment()
  const { broadcastTx } = wallet
  wallet.broadcastTx = (given) => {
    wallet.end()
    return broadcastTx.call(wallet, given)
  }
  await expect(wallet.commitPrepared(reference)).rejects.toThrow('The wallet is locked.')
  expect([...network.main.transactions()].map(({ txid }) => txid)).not.toContain(tx.id('hex'))
})

test('a payment that is out already counts as sent', async () => {
  const { wallet, reference, tx } = await signedPayment()
  network.main.accept(tx.toHex())
  network.main.mine()
  const { txid } = await wallet.commitPrepared(reference)
  expect(txid).toBe(tx.id('hex'))
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

test('coins that are not on the chain leave the lists', async () => {
  const { wallet, tx, reference } = await signedPayment()
  const [input] = tx.inputs
  const before = wallet.utxos
  // Pretend that the coin's own transaction has vanished from the chain.
  const orphan = Transaction.fromHex(tx.toHex())
  if (input?.sourceTransaction) orphan.inputs[0] = { ...input, sourceTXID: txidOf(7), sourceOutputIndex: 0 }
  hold(wallet, { utxos: [...before, { ...(before[0] as Coin), txid: txidOf(7), vout: 0 }] })
  const entry = wallet.prepared.get(reference)
  if (entry) entry.tx = orphan
  await expect(wallet.commitPrepared(reference)).rejects.toMatchObject({
    code: 'coins-gone',
    message: expect.stringContaining('These inputs are not on the chain and have been dropped: 000000000000…'),
  })
  expect(wallet.utxos).toEqual(before)
})

test('a sweep also sends coins that the explorer leaves out of its lists', async () => {
  const wallet = await walletWith(network, 40_000, 50_000)
  const end = useRequest((url, init) => (/unspent/.test(url) ? Promise.resolve(Response.json([])) : fetch(url, init)))
  const { inputsUsed } = await wallet.send({ to: await stranger(), sweep: true }).finally(end)
  expect(inputsUsed).toBe(2)
})

test('tokens that a payment makes and spends are counted at once', async () => {
  const wallet = await walletWith(network, 50_000)
  const { address } = await wallet.receiveAddress()
  const token = (fields: object) =>
    inscriptionScriptHex(address, 'application/bsv-20', utf8(JSON.stringify({ p: 'bsv-20', ...fields })))
  const deploy = token({ op: 'deploy+mint', sym: 'OAK', amt: '1000', dec: '1' })
  const { txid } = await wallet.sendToScripts([{ lockingScript: deploy, satoshis: 1 }])
  const id = `${txid}_0`
  expect(wallet.tokensShown()).toMatchObject([{ id, symbol: 'OAK', amount: '1000', decimals: 1, address }])
  expect(wallet.freshCoinOutputs(id)).toEqual([{ outpoint: id, amt: '1000' }])
  expect(wallet.oddTouch.has(address)).toBe(true)

  const foreign = toHex(network.main.lockOf(await stranger()))
  const gone = token({ op: 'transfer', id, amt: '400' }).replace(toHex(network.main.lockOf(address)), foreign)
  const rest = token({ op: 'transfer', id, amt: '600' })
  await wallet.sendToScripts(
    [gone, rest].map((lockingScript) => ({ lockingScript, satoshis: 1 })),
    { inputs: [{ outpoint: id }] },
  )
  expect(wallet.tokensShown()).toMatchObject([{ id, amount: '600' }])
})

test('only the newest 300 payments are followed', async () => {
  const { wallet } = await phraseWallet()
  const payment = (n: number) => {
    const tx = new Transaction(1, [], [], n)
    tx.addInput({ sourceTXID: txidOf(n), sourceOutputIndex: 0, unlockingScript: new UnlockingScript() })
    return tx
  }
  for (let n = 0; n <= 300; n++) wallet.noteSpent(payment(n))
  expect(wallet.ourPays.size).toBe(300)
  expect(wallet.ourPays.has(payment(0).id('hex'))).toBe(false)
})

test('change that the chain never lists is gone after half an hour, even if nothing else happens', async () => {
  const wallet = await walletWith(network, 50_000)
  await wallet.refresh()
  const before = inWallet(wallet)
  const [held] = wallet.utxos
  if (!held) throw new Error('It holds nothing.')
  hold(wallet, { utxos: [...wallet.utxos, { ...held, txid: txidOf(9), pendingChange: true, createdAt: Date.now() }] })
  wait(31)
  await wallet.refresh()
  expect(inWallet(wallet)).toEqual(before)
})

test('change that another phone has spent is gone at the next read', async () => {
  const { wallet } = await phraseWallet()
  const { address } = await wallet.receiveAddress()
  const change = coin(1, { address, unconfirmed: true })
  wallet.ourPays.set(change.txid, { at: Date.now(), inputs: [], addrs: [], taken: 0, mined: 0, checks: 0 })
  wallet.woc.spentBy = async () => ({ txid: txidOf(2), vin: 0, status: 'confirmed' })
  const key = `${change.txid}_0`
  const settle = (read: Coin[], seen: string[]) =>
    wallet.settleWaiting(read, [address], new Set(), new Map([[address, { seen: new Set(seen), spent: new Set() }]]))
  expect(await settle([change], [key])).toEqual(new Set())
  expect(await settle([], [])).toEqual(new Set([key]))
})

test('unconfirmed coins that the chain stops listing are held for a while', async () => {
  const { wallet } = await phraseWallet()
  const { address } = await wallet.receiveAddress()
  wallet.woc.txKnown = async (id) => id !== txidOf(3)
  wallet.woc.spentBy = async () => null
  const coins = [1, 2, 3].map((n) => coin(n, { address, unconfirmed: true }))
  const key = (n: number) => `${txidOf(n)}_0`
  const settle = (listed: number[], spent: number[] = []) => {
    const list: ListedCoins = { seen: new Set([...listed, ...spent].map(key)), spent: new Set(spent.map(key)) }
    const read = coins.filter((_, index) => listed.includes(index + 1))
    return wallet.settleWaiting(read, [address], new Set([address]), new Map([[address, list]]))
  }
  const held = (fresh: number[]) =>
    wallet
      .carryPendingChange(
        coins,
        coins.filter((_, index) => fresh.includes(index + 1)),
        () => true,
      )
      .map((one) => Number.parseInt(one.txid, 16))

  expect(await settle([1, 2, 3])).toEqual(new Set())
  // Coins 2 and 3 are missing from the list. The services still know 2, but not 3.
  expect(await settle([1])).toEqual(new Set([key(3)]))
  expect(held([1])).toEqual([1, 2])
  expect(await settle([1, 2])).toEqual(new Set())
  expect(await settle([1])).toEqual(new Set())
  wait(19)
  expect(await settle([1])).toEqual(new Set())
  wait(2)
  expect(await settle([1])).toEqual(new Set([key(2)]))
  expect(await settle([], [1])).toEqual(new Set([key(1)]))
  expect(wallet.waiting.size).toBe(0)
})

test.each([
  [29, 1],
  [31, 0],
])('own change that the chain does not list yet is held for half an hour: %i minutes', async (minutes, kept) => {
  const { wallet } = await phraseWallet()
  const change = coin(1, { pendingChange: true, unconfirmed: true, createdAt: Date.now() })
  wait(minutes)
  expect(wallet.carryPendingChange([change], [], () => true)).toHaveLength(kept)
  const [listed] = wallet.carryPendingChange([change], [coin(1, { unconfirmed: true })], () => true)
  expect(listed).toMatchObject({ pendingChange: true, createdAt: change.createdAt })
})

test('money that reaches a new key during a read stays in the wallet', async () => {
  const wallet = await walletWith(network, 5_000)
  const [source] = wallet.sources
  const reading = wallet.refresh(undefined, source && [source.id])
  wallet.rememberDerivedKey([0, 'some page'], 'key', 'anyone')
  const { raw } = network.main.pay(source?.keys.at(-1)?.address ?? '', 7_000)
  await wallet.registerOutputIfOurs(toHex(raw), 0)
  await reading
  expect(wallet.utxos.map(({ satoshis }) => satoshis).sort()).toEqual([5_000, 7_000])
})
