// Compares what leaves the wallet, by the ledger's own count, with what the user was asked or had allowed.
import { P2PKH, PrivateKey, Transaction } from '@bsv/sdk'
import fc from 'fast-check'
import { afterAll, beforeAll, expect, test } from 'vitest'
import { ordLockScript } from '#chain/scripts/listings/ordlock-v1.ts'
import { OP } from '#chain/scripts/opcodes.ts'
import { p2pkhScript } from '#chain/scripts/p2pkh.ts'
import { writeScript } from '#chain/scripts/write.ts'
import { toHex, utf8 } from '#common/bytes.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { fund, onLedger, openChain, stranger } from '#engine/payments/on-chain.testing.ts'
import type { Network } from '../../../../network/open.ts'
import { SITE, walletForPage } from '../app-wallet.testing.ts'
import { SMALL_FEE_MAX } from '../permissions/manager.ts'

/**
 * All tests pay into this one ledger, so each test makes a wallet of its own and compares its
 * balance before and after.
 */
let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())

const NO = { approved: false }
const paying = (address: string, satoshis: number) => ({ lockingScript: toHex(p2pkhScript(address)), satoshis })
const held = (wallet: MasterWallet): number =>
  Object.values(onLedger(network, wallet)).reduce((sum, satoshis) => sum + satoshis, 0)

test('if the unlocking script of a listing makes the fee exceed the allowance, the user is asked', async () => {
  const { wallet, permissions, asked, user, call } = await walletForPage(network, 100_000, 500_000)
  const seller = await stranger()
  const { address } = await wallet.receiveAddress()
  const { txid } = network.main.pay([{ script: ordLockScript(seller, seller, 1_000), satoshis: 1 }])
  // The hex is OP_FALSE, OP_RETURN and OP_PUSHDATA4 with the little-endian length 40420f00, which
  // is 1,000,000, so exactly that many zero bytes must follow.
  const data = { lockingScript: `006a4e40420f00${'00'.repeat(1_000_000)}`, satoshis: 0 }
  const buying = {
    outputs: [paying(address, 1), paying(seller, 1_000), data],
    inputs: [{ outpoint: `${txid}.0` }],
  }
  // The outputs come to only 1,001 satoshis, far below this allowance, so it has to be the fee
  // that leads to the question.
  permissions.trustApp(SITE, 105_000)
  user.answer = () => NO
  const before = held(wallet)
  await expect(call('createAction', buying)).rejects.toThrow('declined')
  // A refusal must leave no prepared payment behind, besides leaving the coins where they were.
  expect([held(wallet), wallet.prepared.size]).toEqual([before, 0])
  expect(asked[0]?.reason).toMatch(/needs 10\d{4} more satoshis for the network fee/)
})

test('the fee of many small coins comes off the allowance', async () => {
  // The coins hold 72,000 satoshis in all. Paying 60,000 takes at least 100 of them as inputs,
  // which makes the transaction large and its fee noticeable.
  const { wallet, permissions, asked, call } = await walletForPage(network, ...Array(120).fill(600))
  permissions.trustApp(SITE, 70_000)
  const before = held(wallet)
  await call('createAction', { outputs: [paying(await stranger(), 60_000)] })
  expect(asked).toEqual([])
  // The allowance may lag behind what really left by less than SMALL_FEE_MAX. The payment alone
  // would leave 10,000, so the next limit of 9,000 proves that over 1,000 of fee was charged too.
  expect(permissions.trust(SITE)?.remaining).toBeLessThan(70_000 - (before - held(wallet)) + SMALL_FEE_MAX)
  expect(permissions.trust(SITE)?.remaining).toBeLessThan(9_000)
})

test("a page that takes the user's own listing has to ask, even if it looks like a purchase", async () => {
  const { wallet, permissions, asked, user, call } = await walletForPage(network, 100_000)
  const { address } = await wallet.receiveAddress()
  const { txid } = network.main.pay([{ script: ordLockScript(address, address, 5_000), satoshis: 1 }])
  permissions.trustApp(SITE, 50_000)
  user.answer = () => NO
  // The outputs have the shape of a purchase, but the price of 5,000 returns to the user while the
  // listed satoshi goes to a stranger. `sortNamedInputs` counts it as the user's piece, because
  // the wallet holds the listing's key.
  const taking = {
    outputs: [paying(await stranger(), 1), paying(address, 5_000)],
    inputs: [{ outpoint: `${txid}.0` }],
  }
  await expect(call('createAction', taking)).rejects.toThrow('declined')
  expect(asked[0]?.reason).toContain('it moves a listing of 1 satoshis')
})

test('a page has to ask before it takes a token that looks like a coin', async () => {
  const { wallet, permissions, asked, user, call } = await walletForPage(network, 100_000)
  const { address } = await wallet.receiveAddress()
  // The 546 satoshis in output 1 have an ordinary P2PKH lock. Only this marker, in output 0 of the
  // same transaction, tells them from money.
  const marker = writeScript(OP.FALSE, OP.RETURN, utf8('run'), Uint8Array.of(5), utf8('shop'), utf8('{"out":["aa"]}'))
  const { txid } = network.main.pay([
    { script: marker, satoshis: 0 },
    { script: p2pkhScript(address), satoshis: 546 },
  ])
  network.main.mine()
  await wallet.refresh()
  permissions.trustApp(SITE, 50_000)
  user.answer = () => NO
  const taking = { outputs: [paying(await stranger(), 546)], inputs: [{ outpoint: `${txid}.1` }] }
  await expect(call('createAction', taking)).rejects.toThrow('declined')
  expect(asked[0]?.reason).toContain('it moves an output of 546 satoshis')
})

test('whatever inputs and outputs a page mixes, no more money leaves than it asked for', async () => {
  // No allowance is set here, so apart from a small fee, whatever leaves must have been named in a
  // question.
  const { wallet, asked, call } = await walletForPage(network)
  const thief = await stranger()
  const { address } = await wallet.receiveAddress()
  const amounts = fc.array(fc.integer({ min: 1, max: 20_000 }), { maxLength: 3 })
  const mix = fc.record({ out: amounts, back: amounts, brought: amounts, own: fc.integer({ min: 0, max: 2 }) })
  await fc.assert(
    fc.asyncProperty(mix, async ({ out, back, brought, own }) => {
      // Six outputs of 20,000 make 120,000 at most, which these new coins cover in each run,
      // whatever earlier runs spent.
      await fund(network, wallet, 30_000, 30_000, 150_000)
      const key = PrivateKey.fromRandom()
      const lock = new P2PKH().lock(key.toAddress())
      const parents = brought.map((satoshis) => network.main.pay(key.toAddress(), satoshis))
      // The page's own coins come with only a script length, so their signatures have to follow
      // later. For `own` = 0, `-own` is falsy and the slice starts at the end, giving no coins;
      // `slice(-0)` would give them all.
      const inputs = [
        ...parents.map(({ txid }) => ({ outpoint: `${txid}.0`, unlockingScriptLength: 108 })),
        ...wallet.utxos.slice(-own || wallet.utxos.length).map(({ txid, vout }) => ({ outpoint: `${txid}.${vout}` })),
      ]
      const outputs = [...out.map((satoshis) => paying(thief, satoshis)), ...back.map((one) => paying(address, one))]
      fc.pre(outputs.length > 0)
      // Read after the funding, which would otherwise hide a loss. `asked` is shared by the runs,
      // and amounts left from earlier ones would raise the limit.
      const before = held(wallet)
      asked.length = 0
      const { txid, signableTransaction } = await call('createAction', { outputs, inputs })
      if (!txid) {
        const tx = Transaction.fromAtomicBEEF(signableTransaction.tx)
        const spends: Record<number, object> = {}
        for (const [i, input] of tx.inputs.entries()) {
          // Inputs are matched by txid, not by position. Those without a match are the wallet's,
          // and the page has no key for them.
          const place = parents.findIndex((parent) => parent.txid === input.sourceTXID)
          if (place < 0) continue
          const script = await new P2PKH().unlock(key, 'all', false, brought[place], lock).sign(tx, i)
          spends[i] = { unlockingScript: script.toHex() }
        }
        await call('signAction', { reference: signableTransaction.reference, spends })
      }
      // Questions that name no amount count as 0, so they can't excuse a loss.
      const said = asked.reduce((sum, { amount = 0 }) => sum + amount, 0)
      expect(before - held(wallet)).toBeLessThanOrEqual(said + SMALL_FEE_MAX)
    }),
    { numRuns: 40 },
  )
})
