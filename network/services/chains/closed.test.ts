// The app ends while a payment is on its way, and its user asks for the same again.
import '../../../test/page-in-node.ts'
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { DECIMALS } from '#chains/chain-ids.ts'
import { chainKeysOf } from '#chains/keys/chain-keys.ts'
import type { ChainId } from '#common/types/facade-services.ts'
import { type Network, openNetwork } from '../../open.ts'

let network: Network
beforeAll(async () => {
  network = await openNetwork()
})
afterAll(() => network.close())

/** Opens the app with nothing in memory. Returns its function that sends a payment; `ask` makes its requests. */
async function openApp(ask: typeof fetch) {
  // Without this, the imports below would return the modules that are already loaded, with all
  // that they remember. Whatever tells the second app of the first payment must therefore lie
  // outside the modules' own variables.
  vi.resetModules()
  const [{ sendOnChain }, { setHosts }, { useRequest: answerRequests }] = await Promise.all([
    import('#chains/coins.ts'),
    import('#common/hosts.ts'),
    import('#common/request.ts'),
  ])
  // Hosts and the request function belong to the freshly loaded modules, so they must be set again
  // for every opening and before the first payment.
  setHosts(network.hosts)
  answerRequests(ask)
  return sendOnChain
}

test.each([
  ['sol', 'sol'],
  ['usdcSol', 'sol'],
  ['eth', 'evm'],
  ['usdcEth', 'evm'],
  ['bells', 'bells'],
  ['usdcHl', 'evm'],
] as const)('if the app closed while it sent %s, repeating it does not pay twice', async (id: ChainId, family) => {
  const [sender, payee] = [`${id} payer`, `${id} payee`].map((name) =>
    chainKeysOf(`${'abandon '.repeat(11)}about`, name),
  )
  if (!sender || !payee) throw new Error('no people')
  const { coins } = network.chains
  // Turns whole coins into the chain's smallest units: 3 SOL with 9 decimals are 3_000_000_000n.
  const whole = (coin: ChainId, amount: number) => BigInt(amount) * 10n ** BigInt(DECIMALS[coin])
  coins[id].pay(sender[family].address, whole(id, 20))
  // Fees on Solana and Ethereum are paid in SOL and ETH, so the sender gets both in every row,
  // even where the coin under test needs neither.
  for (const fuel of ['sol', 'eth'] as const)
    coins[fuel].pay(sender[fuel === 'sol' ? 'sol' : 'evm'].address, whole(fuel, 9))
  const to = payee[family].address
  // Paying nothing still opens the payee's address on Hyperliquid. Otherwise opening it would cost
  // a dollar on top of the amount.
  coins[id].pay(to, 0n)

  const send = await openApp(async (url, init) => {
    const answer = await fetch(url, init)
    const isPayment =
      /"(sendTransaction|eth_sendRawTransaction)"/.test(String(init?.body)) || /\/(tx|exchange)$/.test(String(url))
    // The request has already reached the ledger here. Only its answer is withheld, by a promise
    // that never settles, as if the app had closed while it waited.
    return isPayment ? new Promise(() => {}) : answer
  })
  // This promise cannot settle, so it is not awaited. The ledger's balance shows when the payment
  // has arrived.
  void send(sender, id, to, '3')
  await vi.waitFor(() => expect(coins[id].balance(to)).toBe(whole(id, 3)))

  const sendAgain = await openApp(fetch)
  // The first repetition finds the old payment: `before` is set and the payee still has 3. The
  // next one counts as a new payment, has no `before`, and brings the payee to 6.
  expect(await sendAgain(sender, id, to, '3')).toMatchObject({ amount: '3', before: expect.any(Number) })
  expect(coins[id].balance(to)).toBe(whole(id, 3))
  expect(await sendAgain(sender, id, to, '3')).not.toHaveProperty('before')
  expect(coins[id].balance(to)).toBe(whole(id, 6))
})

test('SOL does not count as sent while it is only in a block that the chain may still drop', async () => {
  const [sender, payee] = ['payer', 'payee'].map((name) => chainKeysOf(`${'abandon '.repeat(11)}about`, name))
  if (!sender || !payee) throw new Error('no people')
  const { sol } = network.chains.coins
  sol.pay(sender.sol.address, 9_000_000_000n)
  const to = payee.sol.address
  // Neither answers nor passes the payment on, so the ledger has nothing until the last send.
  const closed = vi.fn(() => new Promise<Response>(() => {}))
  const send = await openApp(async (url, init) =>
    String(init?.body).includes('"sendTransaction"') ? closed() : fetch(url, init),
  )
  void send(sender, 'sol', to, '3')
  await vi.waitFor(() => expect(closed).toHaveBeenCalled())

  const seen = { context: { slot: 1 }, value: [{ slot: 1, err: null, confirmationStatus: 'processed' }] }
  // While this is true, the status of the signature is only `processed`, which must lead neither
  // to success nor to a second payment.
  let isSeen = true
  const sendAgain = await openApp(async (url, init) =>
    isSeen && String(init?.body).includes('"getSignatureStatuses"')
      ? Response.json({ jsonrpc: '2.0', id: 1, result: seen })
      : fetch(url, init),
  )
  await expect(sendAgain(sender, 'sol', to, '3')).rejects.toThrow('may have gone out: look at')
  // From here on the ledger answers for itself. It does not know the first payment, so the
  // repetition may pay, and 3 SOL arrive once.
  isSeen = false
  await sendAgain(sender, 'sol', to, '3')
  expect(sol.balance(to)).toBe(3_000_000_000n)
})
