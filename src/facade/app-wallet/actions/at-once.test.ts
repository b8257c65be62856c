// Pages and their user pay at the same time, mostly from a wallet that holds a single coin.
import { Transaction } from '@bsv/sdk'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { toHex } from '#common/bytes.ts'
import { pause, within } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { inWallet, onLedger, openChain, paidTo, stranger } from '#engine/payments/on-chain.testing.ts'
import { holdPieces } from '#engine/pieces/on-chain.testing.ts'
import type { Network } from '../../../../network/open.ts'
import { SITE, walletForPage } from '../app-wallet.testing.ts'
import type { QuenrixBRC100Wallet } from '../app-wallet.ts'

/**
 * All tests share this one chain, so a fault left set on it would slow or break the tests that
 * follow. Totals stay exact because each test pays to an address it asks for itself.
 */
let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())

const paying = (address: string, satoshis: number) => ({ lockingScript: toHex(p2pkhScript(address)), satoshis })

const ownPayment = (app: QuenrixBRC100Wallet, to: string) =>
  app.ownPeerWallet().createAction({
    description: 'For a friend',
    outputs: [{ ...paying(to, 1_000), outputDescription: 'For a friend' }],
  })

test('payments that start at the same time are all made, even from a single coin', async () => {
  const { wallet, permissions, call } = await walletForPage(network, 1_000_000)
  permissions.trustApp(SITE, 100_000)
  const to = await stranger()
  // The delays make the four payments overlap. Without them, one could be finished before the next
  // chooses its coin.
  network.fault('explorer', { delay: 5 })
  network.fault('arc', { delay: 20 })
  await Promise.all([
    call('createAction', { outputs: [paying(to, 1_000)] }),
    call('createAction', { outputs: [paying(to, 2_000)] }),
    wallet.send({ to, satoshis: 4_000 }),
    call('createAction', { outputs: [paying(to, 8_000)] }),
  ])
  for (const name of ['explorer', 'arc']) network.fault(name, null)
  // 1,000 + 2,000 + 4,000 + 8,000. Each amount is double the one before, so the total tells which
  // payment is missing: 13,000 would mean the one of 2,000.
  expect(paidTo(network, to)).toBe(15_000)
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
  expect(wallet.busyCoins.size).toBe(0)
})

type Page = Awaited<ReturnType<typeof walletForPage>>
// Each callback runs only after the site has held back the coins, so the rows with pieces also
// call holdPieces after that.
test.each<[string, (page: Page, to: string) => Promise<unknown>]>([
  ['a payment of an app', ({ wallet }, to) => wallet.sendToScripts([paying(to, 1_000)])],
  ['many payments at once', ({ wallet }, to) => wallet.payMany([[paying(to, 1_000)], [paying(to, 1_000)]])],
  ['a payment between people', ({ app }, to) => ownPayment(app, to)],
  ['a payment by radio', ({ wallet }, to) => wallet.radioPayment(to, 1_000)],
  ['a piece', async ({ wallet }, to) => wallet.sendAsset((await holdPieces(network, wallet, 1))[0] ?? '', to)],
  ['many pieces', async ({ wallet }, to) => (await wallet.sendAssets(await holdPieces(network, wallet, 2), to)).moved],
])('a site that holds back all coins of the user does not stop %s', async (_, pay) => {
  const page = await walletForPage(network, 50_000)
  page.permissions.trustApp(SITE, 0)
  const nothing = { lockingScript: '006a0168', satoshis: 0 }
  // With noSend, createAction signs the payment but ends in holdBack instead of sending it. The
  // coins stay reserved for a transaction that the network has not seen.
  await page.call('createAction', { outputs: [nothing], options: { noSend: true } })
  expect(await pay(page, await stranger())).toBeTruthy()
  expect(page.asked).toEqual([])
})

test('if a site holds back all coins, other sites can pay again after a quarter of an hour', async () => {
  const { call } = await walletForPage(network, 50_000)
  const to = await stranger()
  const pay = () => call('createAction', { outputs: [paying(to, 1_000)] }, 'tea.example')
  await call('createAction', { outputs: [paying(to, 100)], options: { noSend: true } })
  await expect(pay()).rejects.toThrow('set aside')
  // A quarter of an hour is 900,000 ms, and this is one second more. The time is read before
  // Date.now is replaced, and then stands still until mockRestore.
  const later = Date.now() + 901_000
  const clock = vi.spyOn(Date, 'now').mockImplementation(() => later)
  await pay()
  clock.mockRestore()
  // The total is 1,000, not 1,100 or 2,000: neither the payment held back nor the refused first
  // try was sent.
  expect(paidTo(network, to)).toBe(1_000)
})

test.each([
  ['was told no', false],
  ['is gone', true],
])('the unfinished payment of a page that %s does not keep others from paying', async (_, isGone) => {
  const { wallet, app, user, call } = await walletForPage(network, 50_000)
  const to = await stranger()
  let isThere = true
  const wish = { outputs: [paying(to, 100)], options: { signAndProcess: false } }
  // This goes through app.call because the test needs its own isThere to make the page disappear.
  // As signAndProcess is false, the payment waits in pendingActions with its coins reserved.
  const made = await app.call('createAction', wish, SITE, () => isThere)
  const { signableTransaction } = made as { signableTransaction: { reference: string } }
  isThere = !isGone
  user.answer = () => ({ approved: false })
  const { reference } = signableTransaction
  if (!isGone) await expect(call('signAction', { reference })).rejects.toThrow('declined')
  user.answer = () => ({ approved: true })
  // The Yours interface prepares its payments in this way.
  const yours = await wallet.prepareToScripts([paying(to, 1_000)])
  // A prepared payment reserves coins too. It has to be given up here, or the payment of the other
  // site would find none free.
  wallet.discardPrepared(yours.reference)
  await call('createAction', { outputs: [paying(to, 1_000)] }, 'tea.example')
  expect(paidTo(network, to)).toBe(1_000)
})

test('if a page sends a payment itself after the user said no, other sites can still pay, and it is not paid twice', async () => {
  const { wallet, user, call } = await walletForPage(network, 50_000, 40_000)
  const to = await stranger()
  const other = await stranger()
  const wish = { outputs: [paying(to, 100)], options: { signAndProcess: false } }
  const { signableTransaction } = await call('createAction', wish)
  user.answer = () => ({ approved: false })
  await expect(call('signAction', signableTransaction)).rejects.toThrow('declined')
  user.answer = () => ({ approved: true })
  // The page received the whole transaction along with the reference, so it can reach the miners
  // without signAction. The wallet isn't told.
  network.main.accept(Transaction.fromAtomicBEEF(signableTransaction.tx).toHex())
  await call('createAction', { outputs: [paying(other, 1_000)] }, 'tea.example')
  // createAction recognises a repeated request by its originator and content, so the same wish
  // leads back to the earlier payment. A new payment beside it would bring the total for this
  // address to 200 instead of 100.
  const again = await call('createAction', wish)
  await call('signAction', again.signableTransaction)
  expect([paidTo(network, to), paidTo(network, other)]).toEqual([100, 1_000])
  await wallet.refresh()
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

test('a payment that a site may send later keeps its coins when the page is closed', async () => {
  const { app, call } = await walletForPage(network, 50_000)
  let isThere = true
  const ask = (method: 'createAction' | 'signAction', args: object) =>
    app.call(method, { ...args }, SITE, () => isThere)
  const outputs = [paying(await stranger(), 100)]
  const made = await ask('createAction', { outputs, options: { signAndProcess: false, noSend: true } })
  // Signing doesn't send this payment, because noSend was set. The site may still send it later
  // through sendWith, so closing the page must not free its coins, unlike those of an unsigned
  // payment.
  await ask('signAction', (made as { signableTransaction: object }).signableTransaction)
  isThere = false
  await expect(call('createAction', { outputs }, 'tea.example')).rejects.toThrow('set aside')
})

test('the payments of the user never wait for a page, nor for the answer to its question', async () => {
  const { wallet, permissions, user, call } = await walletForPage(network, 1_000_000)
  const to = await stranger()
  const data = { lockingScript: `006a4e400d0300${'00'.repeat(200_000)}`, satoshis: 0 }
  permissions.trustApp(SITE, 100_000)
  const later = { signAndProcess: false }
  await call('createAction', { outputs: [paying(to, 1_000)], options: later })
  await wallet.send({ to, satoshis: 2_000 })
  await call('createAction', { outputs: [paying(to, 1_000)], options: { noSend: true } })
  await wallet.send({ to, satoshis: 4_000 })

  // The user is asked about the fee when the payment is already signed.
  let asked = () => {}
  const isAsked = new Promise<void>((resolve) => {
    asked = resolve
  })
  let answer = (_: { approved: boolean }) => {}
  user.answer = () => {
    // This wakes the test, but code after an await runs only once the current call has finished.
    // By then the promise below has already set answer.
    asked()
    return new Promise((resolve) => {
      answer = resolve
    })
  }
  // 1,100 covers the output of 1,000 but leaves at most 100 for the fee, which the 200,000 bytes
  // of data drive up.
  permissions.trustApp(SITE, 1_100)
  const page = call('createAction', { outputs: [paying(to, 1_000), data] })
  await isAsked
  await wallet.send({ to, satoshis: 8_000 })
  answer({ approved: false })
  await expect(page).rejects.toThrow('declined')
  // 2,000 + 4,000 + 8,000, the user's own payments. Any of the page's three payments would add
  // 1,000.
  expect(paidTo(network, to)).toBe(14_000)
  expect(wallet.busyCoins.size).toBe(0)
})

/**
 * The table below is built before the chain is open, so its last row reads this variable only when
 * its function is called.
 */
let someTx: number[] = []
// The last row brings 1,000 outputs, the most that internalizeAction accepts. They all name output
// 0, which is fewer than MANY_OUTPUTS distinct places, so each entry causes a lookup of its own.
// Without a remittance, nothing is added to the wallet.
test.each([
  ['blocks', 'getHeaderForHeight', () => ({ height: 0 })],
  [
    'transactions',
    'createAction',
    (n: number) => ({
      outputs: [{ lockingScript: '51' }],
      inputs: [{ outpoint: `${String(n).padStart(64, '0')}.0`, unlockingScript: '51' }],
    }),
  ],
  [
    'its payments',
    'internalizeAction',
    () => ({ tx: someTx, outputs: Array(1_000).fill({ outputIndex: 0, protocol: 'wallet payment' }) }),
  ],
] as const)('a page that keeps asking for %s does not hold up the reads of the wallet', async (_, method, args) => {
  const { wallet, app } = await walletForPage(network, 50_000)
  const rate = hosts.explorerRate
  // A low rate makes the page's lookups pile up. The setting is shared, so the old value is put
  // back at the end.
  hosts.explorerRate = 20
  const paid = Transaction.fromBinary([...network.main.pay(await stranger(), 900).raw])
  someTx = paid.toAtomicBEEF(true)
  let isThere = true
  const asked = Array.from({ length: 300 }, (_, n) => app.call(method, args(n), SITE, () => isThere))
  // Many of these calls may fail. allSettled handles their rejections, which would otherwise count
  // as unhandled errors.
  const all = Promise.allSettled(asked)
  // The page's requests get a head start, so the refresh has to overtake a queue that already
  // exists.
  await pause(50)
  const first = await Promise.race([wallet.refresh().then(() => 'wallet'), within(5_000, all, 'nobody')])
  isThere = false
  hosts.explorerRate = rate
  expect(first).toBe('wallet')
})
