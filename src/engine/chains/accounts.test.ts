/*
 * Checks the accounts that a wallet has on other chains: their addresses, balances, payments and
 * address proofs. One network is opened for the whole file and shared by its tests, so a test that
 * sets a fault on a chain clears it again before it ends. Coins are paid in on the network's side
 * in the smallest unit of a chain, while the wallet answers with texts in whole coins.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { wifOf } from '#chain/keys/wif.ts'
import type { Network } from '../../../network/open.ts'
import { phraseWallet } from '../holdings.testing.ts'
import { MasterWallet } from '../master-wallet.ts'
import { openChain } from '../payments/on-chain.testing.ts'

let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())

/**
 * Makes a new wallet on each call. The payment test compares exact balances, so its addresses must
 * not have been paid by another test.
 */
async function stranger(): Promise<MasterWallet> {
  const other = new MasterWallet(null)
  await other.createNativeWallet()
  return other
}

const CHALLENGE = 'abcdefghijklmnop'

test('a phrase holds and sends coins of other chains, and one chain that fails does not hide the others', async () => {
  const { wallet, id } = await phraseWallet()
  const { sol, evm, sourceId } = wallet.chainAccounts()
  expect([sourceId, evm]).toEqual([id, '0x9858EfFD232B4033E47d90003D41EC34EcaEda94'])
  // One SOL is 10^9 of its smallest units, so this payment must be reported as '2'.
  network.chains.coins.sol.pay(sol ?? '', 2_000_000_000n)
  // The failing chain must read as null, which differs from the '0' of a chain that answered and
  // holds nothing.
  network.fault('bells', { drop: true })
  expect(await wallet.chainBalances()).toMatchObject({ sol: '2', eth: '0', bells: null })
  network.fault('bells', null)
  // The spaces around the address are deliberate: chainSend trims them.
  const receipt = await wallet.chainSend('sol', ' US517G5965aydkZ46HS38QLi7UQiSojurfbQfKCELFr ', '0.5')
  expect(receipt).toMatchObject({ chain: 'sol', amount: '0.5' })
  await expect(wallet.chainSend('doge', 'x', '1')).rejects.toThrow('That is not a chain this wallet sends on.')
})

test('the balance of one chain is reported while another chain is still silent', async () => {
  const wallet = await stranger()
  network.fault('bells', { silence: true })
  // Resolves from inside the callback, because the call as a whole still waits for the silent
  // chain.
  const told = new Promise((resolve) => void wallet.chainBalances((chain) => chain === 'sol' && resolve(chain)))
  await expect(told).resolves.toBe('sol')
  network.fault('bells', null)
})

test.each(['eth', 'bells'] as const)('two payments of %s at once both arrive', async (chain) => {
  const wallet = await stranger()
  // The account of 'eth' is listed under the name 'evm'; 'bells' has the same name in both places.
  const addressIn = (one: MasterWallet) => one.chainAccounts()[chain === 'eth' ? 'evm' : chain] ?? ''
  const others = await Promise.all([stranger(), stranger()])
  const purse = network.chains.coins[chain]
  // Ether has 18 decimals and Bells 8.
  const unit = chain === 'eth' ? 10n ** 18n : 10n ** 8n
  for (let n = 0; n < 2; n++) purse.pay(addressIn(wallet), 10n * unit)
  // Both payments start before either ends. The first sends 1 coin and the second 2, so a lost or
  // doubled payment shows in the balances.
  await Promise.all(others.map((other, n) => wallet.chainSend(chain, addressIn(other), String(n + 1))))
  expect(others.map((other) => purse.balance(addressIn(other)))).toEqual([unit, 2n * unit])
})

test('the proof of an address names the site and its challenge, and chains without proofs say so', async () => {
  const { wallet } = await phraseWallet()
  // Time 0 gives the fixed 'Issued' line below; without `at`, the network's clock would be used.
  const proof = wallet.chainAddressProof('evm', { site: 'example.com', challenge: CHALLENGE, at: 0 })
  expect(proof.message.split('\n')).toEqual([
    'Quenrix address proof',
    'Site: example.com',
    'Chain: Ethereum, HyperEVM and Hyperliquid',
    `Address: ${proof.address}`,
    `Challenge: ${CHALLENGE}`,
    'Issued: 1970-01-01T00:00:00Z',
  ])
  expect(() => wallet.chainAddressProof('btc', { site: 'example.com', challenge: CHALLENGE })).toThrow(
    'That chain has no address proof.',
  )
})

test('a wallet without a phrase says why it has no addresses on other chains', async () => {
  const wallet = new MasterWallet(null)
  expect(wallet.chainAccounts().why).toContain('There is no wallet')
  // Answers that the key has no history, in place of a lookup.
  wallet.woc.history = async () => []
  await wallet.addWif(wifOf(new Uint8Array(32).fill(1)), 'Paper')
  expect(wallet.chainAccounts()).toMatchObject({
    sol: null,
    why: expect.stringContaining('This wallet is a single key.'),
  })
  // Without keys, reading balances still resolves, with null for the chains, while sending is
  // refused.
  expect(await wallet.chainBalances()).toMatchObject({ sol: null, usdcHl: null })
  await expect(wallet.chainSend('sol', 'x', '1')).rejects.toThrow('This wallet is a single key.')
})
