/*
 * Runs whole payments through a fresh `Ledger` per test: the faucet pays an address, `spend` signs
 * a transaction for that coin, and the ledger accepts, refuses, mines or reorganises it.
 * Transactions are built and signed with the SDK, and hashes and merkle proofs are worked out
 * again outside the ledger. Outputs are the ledger's own live objects, so a test can follow
 * `spentBy` and `block` on them after later steps.
 */
import { MerklePath, P2PKH, PrivateKey, Transaction } from '@bsv/sdk'
import { beforeEach, describe, expect, test } from 'vitest'
import { toHex } from '#common/bytes.ts'
import { hash256 } from '#common/hashes.ts'
import { headerBytes } from './block.ts'
import { Ledger } from './ledger.ts'
import { bumpOf } from './merkle.ts'
import type { Output, Tx } from './records.ts'

/**
 * Fixed keys keep the addresses the same in every run.
 */
const owner = new PrivateKey(7)
const stranger = new PrivateKey(8)
const home = owner.toAddress()

let ledger: Ledger
beforeEach(() => {
  ledger = new Ledger('main')
})

/**
 * A `lockTime` other than 0 also makes the inputs non-final, as a lock time is ignored when every
 * input has the highest sequence.
 */
interface Plan {
  fee?: number
  key?: PrivateKey
  to?: string
  lockTime?: number
}

/** Spends the coins to one output. */
async function spend(coins: readonly Output[], { fee = 100, key = owner, to = home, lockTime = 0 }: Plan = {}) {
  const transaction = new Transaction(1, [], [], lockTime)
  // The whole source transaction goes in because signing needs the amount and script of the coin,
  // and the extended and BEEF formats carry data from it.
  for (const coin of coins)
    transaction.addInput({
      sourceTransaction: Transaction.fromBinary(coin.tx.raw),
      sourceOutputIndex: coin.vout,
      unlockingScriptTemplate: new P2PKH().unlock(key),
      sequence: lockTime ? 0 : 0xffffffff,
    })
  // The fee is whatever the single output leaves over: a coin of 100 with a fee of 100 gives an
  // output of 0, and a fee of -1 pays out one satoshi more than is held.
  const held = coins.reduce((sum, coin) => sum + coin.satoshis, 0)
  transaction.addOutput({ satoshis: held - fee, lockingScript: new P2PKH().lock(to) })
  // Signing comes last, since the signatures cover the outputs.
  await transaction.sign()
  return transaction
}

/**
 * The faucet puts its change last, so the first output is the one that was paid to the address.
 */
const coinsOf = (tx: Tx) => tx.outputs.slice(0, 1)

describe('a miner refuses', () => {
  // Each case has a name, a function that prepares the ledger and returns the transaction to
  // refuse, and a part of the expected message. The functions run inside the test, so they see the
  // ledger that `beforeEach` has just made.
  const cases: [string, () => Promise<Transaction> | Transaction, string][] = [
    [
      'a coin spent by a waiting payment',
      async () => {
        const coins = coinsOf(ledger.pay(home))
        ledger.accept((await spend(coins)).toUint8Array())
        // Another receiver gives another txid; the same transaction again would be refused as
        // already known, before its coins are looked at.
        return spend(coins, { to: stranger.toAddress() })
      },
      '258: txn-mempool-conflict',
    ],
    [
      'a coin spent in a block',
      async () => {
        const coins = coinsOf(ledger.pay(home))
        ledger.accept((await spend(coins)).toUint8Array())
        // Once the first spend is in a block, its coin counts as missing and no longer as a
        // conflict.
        ledger.mine()
        return spend(coins, { to: stranger.toAddress() })
      },
      '25: Missing inputs',
    ],
    [
      'a coin that never was',
      () => spend(coinsOf(new Ledger('test').pay([{ script: ledger.lockOf(home), satoshis: 5000 }]))),
      '25: Missing inputs',
    ],
    [
      "another's coin",
      () => spend(coinsOf(ledger.pay(home)), { key: stranger }),
      'mandatory-script-verify-flag-failed',
    ],
    [
      'an output changed after signing',
      async () => {
        const transaction = await spend(coinsOf(ledger.pay(home)))
        // The signature still covers the old output, so the script check fails.
        transaction.outputs = [{ satoshis: 1000, lockingScript: new P2PKH().lock(stranger.toAddress()) }]
        return transaction
      },
      'mandatory-script-verify-flag-failed',
    ],
    ['more paid than held', () => spend(coinsOf(ledger.pay(home)), { fee: -1 }), 'bad-txns-in-belowout'],
    ['less than the fee', () => spend(coinsOf(ledger.pay(home)), { fee: 19 }), 'min fee not met (19 < 20)'],
    ['an empty output', () => spend(coinsOf(ledger.pay(home, 100)), { fee: 100 }), '64: dust'],
    ['a payment for a later block', () => spend(coinsOf(ledger.pay(home)), { lockTime: 900 }), '64: non-final'],
    [
      'a payment that it already has',
      async () => {
        const transaction = await spend(coinsOf(ledger.pay(home)))
        ledger.accept(transaction.toUint8Array())
        return transaction
      },
      'txn-already-in-mempool',
    ],
  ]
  test.each(cases)('%s', async (_, make, words) => {
    // Made outside the expectation, so that an error in the preparation fails the test and doesn't
    // pass for a refusal.
    const transaction = await make()
    expect(() => ledger.accept(transaction.toHex())).toThrow(words)
  })
})

test('a miner takes the plain, the extended and the BEEF format, with parents that are not in a block yet', async () => {
  const plain = await spend(coinsOf(ledger.pay(home)))
  ledger.accept(plain.toUint8Array())
  const extended = await spend(coinsOf(ledger.pay(home)))
  ledger.accept(extended.toHexEF())

  const paid = ledger.pay(home)
  // The block also takes the four transactions from above, so `paid` is at place 5, after the
  // block's own first transaction.
  const { height, txs } = ledger.mine()
  // The ledger isn't given this one directly: it arrives inside the BEEF of its child.
  const parent = await spend(coinsOf(paid))
  // With a merkle path on the mined source, the BEEF needs no ancestors beyond it.
  const source = parent.inputs[0]?.sourceTransaction
  if (source)
    source.merklePath = MerklePath.fromHex(
      bumpOf(
        height,
        txs.map((tx) => tx.txid),
        txs.indexOf(paid),
      ),
    )
  // Built by hand, because `spend` reads its sources anew from raw bytes and would lose the link
  // to the proven one.
  const child = new Transaction()
  child.addInput({
    sourceTransaction: parent,
    sourceOutputIndex: 0,
    unlockingScriptTemplate: new P2PKH().unlock(owner),
  })
  child.addOutput({ satoshis: 1000, lockingScript: new P2PKH().lock(home) })
  await child.sign()
  expect(ledger.accept(child.toHexBEEF()).txid).toBe(child.id('hex'))
  // The source is already known and is skipped; the parent is taken before the child.
  expect(ledger.waiting.map((tx) => tx.txid)).toEqual([parent.id('hex'), child.id('hex')])
})

test.each([
  ['main', '000000000019d6689c085ae165831e934ff763ae46a2a6c172b3f1b60a8ce26f'],
  ['test', '000000000933ea01ad0ee984209779baaec3ced90fa3f408719526f8d77f4943'],
] as const)('the first block of the %s network is the public one', (chain, hash) => {
  expect(new Ledger(chain).block(0)).toMatchObject({
    hash,
    merkleRoot: '4a5e1e4baab89f3a32518a88c31bc87f618f76673e2cc77ab2127b7afdeda33b',
  })
})

// With the block's own transaction these are 1, 2, 3, 6 and 9 leaves. Nine leaves make levels of
// 9, 5, 3, 2 and 1, where the last hash of an odd level is paired with itself.
test.each([0, 1, 2, 5, 8])('every transaction of a block with %i payments is proven to its header', (payments) => {
  for (let i = 0; i < payments; i++) ledger.pay(home, 1000 + i)
  const block = ledger.mine()
  expect(toHex(hash256(headerBytes(block)).reverse())).toBe(block.hash)
  expect(toHex(headerBytes(block).slice(36, 68).reverse())).toBe(block.merkleRoot)
  const txids = block.txs.map((tx) => tx.txid)
  expect(txids).toHaveLength(payments + 1)
  txids.forEach((txid, place) => {
    expect(MerklePath.fromHex(bumpOf(block.height, txids, place)).computeRoot(txid)).toBe(block.merkleRoot)
  })
})

describe('another branch', () => {
  test('puts payments back among those that wait, and the next block takes them', async () => {
    const before = ledger.pay(home)
    const lost = ledger.mine()
    const after = ledger.accept((await spend(coinsOf(before))).toUint8Array())
    ledger.reorganise(1)
    // Payments from the lost block go ahead of those that were already waiting, so a parent stays
    // before its child.
    expect(ledger.waiting).toEqual([before, after])
    expect(ledger.tip.height).toBe(lost.height + 1)
    // The note in the first transaction holds a serial number that keeps rising, so a block at the
    // same height gets another hash.
    expect(ledger.block(lost.height)?.hash).not.toBe(lost.hash)
    expect(ledger.mine().txs.slice(1)).toEqual([before, after])
  })

  test('with a rival payment removes the other one, and what was paid on from it', async () => {
    const coins = coinsOf(ledger.pay(home))
    // Puts the coin one block below the one that is taken back, so that only its spending is
    // undone.
    ledger.mine()
    const payment = ledger.accept((await spend(coins)).toUint8Array())
    ledger.mine()
    const onwards = ledger.accept((await spend(coinsOf(payment))).toUint8Array())
    const rival = await spend(coins, { to: stranger.toAddress() })
    ledger.reorganise(1, [rival.toUint8Array()])
    expect([payment, onwards].map((tx) => ledger.tx(tx.txid))).toEqual([null, null])
    // A depth of 1 adds two blocks, and the winners go into the lower one.
    expect(ledger.tx(rival.id('hex'))?.block?.height).toBe(ledger.tip.height - 1)
    expect(coins[0]?.spentBy?.tx.txid).toBe(rival.id('hex'))
  })

  test('takes a rival payment together with the one that it spends, unless these two exclude each other', async () => {
    const coins = coinsOf(ledger.pay(home))
    ledger.mine()
    const parent = ledger.accept((await spend(coins)).toUint8Array())
    const child = await spend(coinsOf(parent))
    // Spends the parent's output and also the coin that the parent spends. To win, it would have
    // to remove a transaction that it depends on, so it is left out and the parent keeps waiting.
    const both = await spend([...coins, ...coinsOf(parent)])
    ledger.reorganise(1, [both.toUint8Array()])
    expect(ledger.waiting).toContain(parent)
    ledger.reorganise(1, [child.toUint8Array()])
    // The child was never accepted before; as a winner it brings its waiting parent into the same
    // block.
    expect(parent.block).toBe(ledger.tx(child.id('hex'))?.block)
  })
})

test('a dropped payment frees its coins', async () => {
  const coins = coinsOf(ledger.pay(home))
  const first = ledger.accept((await spend(coins)).toUint8Array())
  ledger.drop(first.txid)
  expect(ledger.tx(first.txid)).toBeNull()
  // Passes by not throwing: a coin still tied to the dropped payment would be refused as a double
  // spend.
  ledger.accept((await spend(coins, { fee: 200 })).toUint8Array())
})

test('a network can begin with empty blocks, which form a valid chain', () => {
  const land = new Ledger('main', { emptyBlocks: 300 })
  // The first block is 0, the empty ones are 1 to 300, and the faucet's is 301.
  expect(land.tip.height).toBe(301)
  // Both ends of the empty stretch, where it joins the ordinary blocks, and one from the middle.
  for (const height of [1, 150, 300, 301]) {
    const block = land.block(height)
    expect([block?.height, block?.previous]).toEqual([height, land.block(height - 1)?.hash])
    // `hashAt` gives the hash worked out in the constructor, while the left side hashes the block
    // as it was made on request.
    expect(block && toHex(hash256(headerBytes(block)).reverse())).toBe(land.hashAt(height))
    // The transaction of an empty block can be found only after `block` has made that block.
    expect(land.tx(block?.txs[0]?.txid ?? '')?.block).toBe(block)
  }
  land.mine()
  land.reorganise(1)
  // Mining gives 302; taking that back adds a new 302 and 303.
  expect(land.tip.height).toBe(303)
  // Only blocks above the faucet's can be taken back, and here these are two.
  expect(() => land.reorganise(3)).toThrow(RangeError)
})
