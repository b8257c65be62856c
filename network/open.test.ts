/*
 * Starts the whole network on this machine and talks to it over HTTP, as a wallet would, while
 * `network` itself is used to hand out money, mine blocks and cause faults. Nearly all tests share
 * one network, so blocks and payments pile up from test to test. They stay apart because each test
 * starts with a fresh key and with the faults of the main services cleared. Most expectations pin
 * down the exact answers that callers depend on, down to the wording of a refusal.
 */
import { setTimeout } from 'node:timers/promises'
import { ARC, MerklePath, P2PKH, PrivateKey, Transaction } from '@bsv/sdk'
import { afterAll, beforeAll, beforeEach, expect, onTestFinished, test } from 'vitest'
import { type Network, openNetwork } from './open.ts'

/**
 * Counted up before each test, so the first owner has key 101. The fixed keys 9, 10 and 11 further
 * down lie below this range, so their addresses never get an owner's money.
 */
let keys = 100
let owner: PrivateKey
let home = ''
/**
 * A function, because `home` changes before every test; a script made once would pay to an old
 * address.
 */
const lock = () => new P2PKH().lock(home)

let network: Network
beforeAll(async () => {
  network = await openNetwork()
})
afterAll(() => network.close())
beforeEach(() => {
  // A fault without `times`, such as the lag further down, would otherwise still be at work in the
  // next test.
  for (const name of ['explorer', 'arc', 'reader']) network.fault(name, null)
  owner = new PrivateKey(++keys)
  home = owner.toAddress()
})

/**
 * With a body the request is a POST with JSON; without one, `fetch` gets no options and sends a
 * GET.
 */
const explorer = (path: string, body?: object) =>
  fetch(`${network.hosts.explorer}/v1/bsv/main${path}`, body && { method: 'POST', body: JSON.stringify(body) })

const json = async (answer: Promise<Response>) => (await answer).json()

/** Pays the first output of a transaction back to its owner, less 1,000 satoshis. */
async function passOn(hex: string): Promise<Transaction> {
  // The whole source transaction is attached to the input, since signing needs the amount and the
  // script of the output being spent. That output must belong to the current `owner` and hold more
  // than 1,000 satoshis.
  const sourceTransaction = Transaction.fromHex(hex)
  const transaction = new Transaction()
  const unlockingScriptTemplate = new P2PKH().unlock(owner)
  transaction.addInput({ sourceTransaction, sourceOutputIndex: 0, unlockingScriptTemplate })
  transaction.addOutput({ satoshis: (sourceTransaction.outputs[0]?.satoshis ?? 0) - 1000, lockingScript: lock() })
  await transaction.sign()
  return transaction
}

/**
 * Only the money from the faucet is on chain afterwards. The payment that is returned is signed
 * but not sent, so that a test can choose how to send it.
 */
const paid = async (satoshis: number) =>
  passOn(await (await explorer(`/tx/${network.main.pay(home, satoshis).txid}/hex`)).text())

test('a wallet can follow money from the faucet through a payment to its proof in a block', async () => {
  const balance = async () => {
    const [confirmed, unconfirmed] = await Promise.all(
      ['confirmed', 'unconfirmed'].map(async (kind) => {
        // The answer has one row for each address asked about, and the amount stands in a field
        // with the same name as the kind of balance.
        const [row] = await json(explorer(`/addresses/${kind}/balance`, { addresses: [home] }))
        return row[kind]
      }),
    )
    return { confirmed, unconfirmed }
  }
  const coins = async () => (await json(explorer(`/address/${home}/unspent/all`))).result
  const { txid } = network.main.pay(home, 50_000)
  expect(await balance()).toEqual({ confirmed: 0, unconfirmed: 50_000 })
  const { height } = network.main.mine()
  expect(await balance()).toEqual({ confirmed: 50_000, unconfirmed: 0 })
  expect(await coins()).toEqual([
    { tx_hash: txid, tx_pos: 0, value: 50_000, height, isSpentInMempoolTx: false, status: 'confirmed' },
  ])

  const payment = await passOn(await (await explorer(`/tx/${txid}/hex`)).text())
  const sent = await payment.broadcast(new ARC(network.hosts.arc ?? ''))
  expect(sent).toMatchObject({ status: 'success', txid: payment.id('hex') })
  // Unconfirmed is a difference, not a sum of new coins: 50,000 leave and 49,000 come back, which
  // makes -1,000. The confirmed part stays as it is until the next block.
  expect(await balance()).toEqual({ confirmed: 50_000, unconfirmed: -1000 })
  // The spent coin is still listed and marked as spent, next to the new coin of 49,000. A wallet
  // that ignored the mark would try to spend it twice.
  expect((await coins()).map((row: { isSpentInMempoolTx: boolean }) => row.isSpentInMempoolTx)).toEqual([true, false])
  expect(await json(explorer(`/tx/${txid}/0/spent`))).toMatchObject({ txid: payment.id('hex'), vin: 0 })
  // There is no proof before the payment is in a block, and the 404 says so.
  expect((await explorer(`/tx/${payment.id('hex')}/proof/bump`)).status).toBe(404)

  network.main.mine()
  expect(await balance()).toEqual({ confirmed: 49_000, unconfirmed: 0 })
  const bump = MerklePath.fromHex(await (await explorer(`/tx/${payment.id('hex')}/proof/bump`)).text())
  const header = await json(explorer(`/block/height/${bump.blockHeight}`))
  // The root worked out from the payment's id and its path has to equal the one in the block's
  // header, which shows that the proof belongs to this very block.
  expect(bump.computeRoot(payment.id('hex'))).toBe(header.merkleroot)
  const { confirmed } = (await json(explorer('/addresses/history/all', { addresses: [home] })))[0]
  expect(confirmed.result.map((row: { tx_hash: string }) => row.tx_hash)).toEqual([payment.id('hex'), txid])
})

test('a coin locked to a bare key counts in the balance, but is only found by its script', async () => {
  const key = new PrivateKey(9).toPublicKey()
  const address = key.toAddress()
  // The bare-key script by hand: a push of 33 bytes, the compressed public key, and 0xac, which is
  // OP_CHECKSIG. It holds no hash of the key, so it differs from the usual script of the same
  // address.
  const script = Uint8Array.from([33, ...(key.encode(true) as number[]), 0xac])
  network.main.pay([{ script, satoshis: 5000 }])
  const { unconfirmed, associatedScripts } = await json(explorer(`/address/${address}/unconfirmed/balance`))
  expect({ unconfirmed, type: associatedScripts[0].type }).toEqual({ unconfirmed: 5000, type: 'pubkey' })
  expect((await json(explorer(`/address/${address}/unspent/all`))).result).toEqual([])
  expect(await json(explorer(`/script/${associatedScripts[0].script}/unspent`))).toMatchObject([{ value: 5000 }])
})

test('long lists come in pages', async () => {
  const address = new PrivateKey(10).toAddress()
  const script = network.main.lockOf(address)
  // A single transaction with 2,500 outputs, so the position alone tells the coins apart.
  network.main.pay(Array.from({ length: 2500 }, (_, i) => ({ script, satoshis: i + 1 })))
  const sizes: number[] = []
  const found = new Set<number>()
  let token = ''
  do {
    const page = await json(explorer(`/address/${address}/unspent/all${token && `?token=${token}`}`))
    sizes.push(page.result.length)
    // The set would stay below 2,500 if a page repeated a coin, which the page sizes alone would
    // not reveal.
    for (const row of page.result) found.add(row.tx_pos)
    token = page.nextPageToken ?? ''
  } while (token)
  expect(sizes).toEqual([1000, 1000, 500])
  expect(found.size).toBe(2500)
})

test('every way into the chain refuses a double spend in its own words', async () => {
  const first = await paid(30_000)
  await explorer('/tx/raw', { txhex: first.toHex() })
  // Built on the same source as the first payment. Left as it is, it would pay the same amount to
  // the same address, so the next lines change its output and sign again, because the signature
  // covers the outputs.
  const second = await passOn(first.inputs[0]?.sourceTransaction?.toHex() ?? '')
  second.outputs = [{ satoshis: 5, lockingScript: lock() }]
  await second.sign()
  const refusal = await explorer('/tx/raw', { txhex: second.toHex() })
  expect([refusal.status, await refusal.text()]).toEqual([
    400,
    'unexpected response code 500: 258: txn-mempool-conflict',
  ])
  const post = (url: string, body: object) => json(fetch(url, { method: 'POST', body: JSON.stringify(body) }))
  // The extended format carries the amounts and scripts of the spent outputs within the
  // transaction itself.
  expect(await post(`${network.hosts.arc}/v1/tx`, { rawTx: second.toHexEF() })).toMatchObject({
    txStatus: 'DOUBLE_SPEND_ATTEMPTED',
  })
  // The two codes differ on purpose: 257 is for the very same transaction sent again, 258 for
  // another one that spends the same coin.
  expect(await post(`${network.hosts.reader}/api/relay`, { raws: [first.toHex(), second.toHex()] })).toMatchObject({
    results: [
      { ok: false, why: '257: txn-already-in-mempool' },
      { ok: false, why: '258: txn-mempool-conflict' },
    ],
  })
})

test('a payment whose answer is lost is on the chain, and sending it again gets an answer', async () => {
  const payment = await paid(20_000)
  const send = () =>
    fetch(`${network.hosts.arc}/v1/tx`, { method: 'POST', body: JSON.stringify({ rawTx: payment.toHex() }) })
  // The payment is taken in, but the connection gives no answer. With `times: 1`, the second
  // attempt is answered as usual.
  network.fault('arc', { loseAnswer: true, times: 1 })
  await expect(send()).rejects.toThrow()
  expect(network.main.tx(payment.id('hex'))).not.toBeNull()
  expect(await json(send())).toMatchObject({ txid: payment.id('hex'), txStatus: 'SEEN_ON_NETWORK' })
})

test('one address of the reader can fail alone, and for some calls only', async () => {
  // The calls below are in a deliberate order. Another path and the fallback address both succeed
  // without using up the fault, the next price call meets it, and the one after that succeeds
  // again.
  network.fault('reader', { refuse: { status: 429, retryAfter: 3 }, only: '/api/price', times: 1 })
  const ask = (base = '', path = '/api/price') => fetch(base + path)
  expect((await ask(network.hosts.reader, '/api/network')).status).toBe(200)
  expect((await ask(network.hosts.fallbackReader)).status).toBe(200)
  const refused = await ask(network.hosts.reader)
  expect([refused.status, refused.headers.get('retry-after')]).toEqual([429, '3'])
  expect((await ask(network.hosts.reader)).status).toBe(200)
})

test('lists can lag behind what the explorer knows by id', async () => {
  const address = new PrivateKey(11).toAddress()
  // The lag of a minute outlasts the test, so the list is sure to be still empty while the lookup
  // by id already finds the payment.
  network.fault('explorer', { lag: 60_000 })
  const { txid } = network.main.pay(address)
  expect((await json(explorer(`/address/${address}/unspent/all`))).result).toEqual([])
  expect((await explorer(`/tx/hash/${txid}`)).status).toBe(200)
})

test('a page that is asked for while the app is being built comes once it is built', async () => {
  // Needs a network of its own, since the app is handed over on opening. Here it is a promise that
  // takes 50 ms, so the page is asked for before it is ready.
  const { app, close } = await openNetwork({ app: setTimeout(50, 'network') })
  onTestFinished(close)
  expect((await fetch(`${app}control.html`)).status).toBe(200)
})

test('all hosts of the app are on this machine', () => {
  // Some entries may be lists, hence `flat`; values that are not web or socket addresses are left
  // out.
  const addresses = Object.values(network.hosts)
    .flat()
    .filter((value) => /^(http|ws)/.test(String(value)))
  // Keeps the next check from passing on an empty list.
  expect(addresses.length).toBeGreaterThan(20)
  expect(addresses.filter((address) => new URL(String(address)).hostname !== '127.0.0.1')).toEqual([])
})

test('the test network is a chain of its own', async () => {
  const address = owner.toAddress('testnet')
  const { txid } = network.test.pay(address, 7000)
  const url = `${network.hosts.explorer}/v1/bsv/test/address/${address}/unconfirmed/balance`
  expect(await json(fetch(url))).toMatchObject({ unconfirmed: 7000 })
  // The same id is unknown on the main chain, both to the explorer and to the other service.
  expect((await explorer(`/tx/hash/${txid}`)).status).toBe(404)
  expect((await fetch(`${network.hosts.jungleBus}/v1/transaction/get/${txid}`)).status).toBe(404)
})

test('a page of another origin may ask, with the headers that the services take', async () => {
  const answer = await fetch(`${network.hosts.reader}/api/price`, {
    method: 'OPTIONS',
    headers: { 'access-control-request-headers': 'x-bsv-auth-nonce,x-other' },
  })
  const allowed = answer.headers.get('access-control-allow-headers')
  expect(allowed).toContain('x-morvik-session')
  expect(allowed).toContain('x-bsv-auth-nonce')
  // The requested headers are not simply echoed back: one that the services do not take is left
  // out of the answer.
  expect(allowed).not.toContain('x-other')
})
