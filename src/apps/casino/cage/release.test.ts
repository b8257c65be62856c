// #1 and #2 open the pot, each from their own wallet, although the network may lie to them.
import '../../../../test/killable-app.ts'
import { Transaction } from '@bsv/sdk'
import { afterAll, beforeAll, beforeEach, expect, test } from 'vitest'
import { fromHex, toHex } from '#common/bytes.ts'
import { hosts } from '#common/hosts.ts'
import type { Network } from '../../../../network/open.ts'
import { POT_SEATS } from '../../../../network/services/reader/apps/casino.ts'
import { firstApp, newPhone } from '../../../../test/killable-app.ts'
import { fetchPotStatus, type PotStatus, potScript } from './pot.ts'
import { checkRelease, releaseFee, releasePot, signRelease, splitHalves } from './release.ts'

let network: Network
/**
 * Seat order matters: the pot's script holds the key of #1 before that of #2.
 */
const [one, two] = POT_SEATS

beforeAll(async () => {
  ;({ network } = await firstApp())
}, 60_000)
beforeEach(() => {
  network.apps.casino.lie = null
  // What other tests paid is no longer in the pot.
  network.apps.casino.told.clear()
  // Two payments make 1,000,001 satoshis. The network counts only payments it was told of, so each
  // txid is added by hand.
  for (const sats of [500_000, 500_001]) {
    const { txid } = network.main.pay([{ script: fromHex(potScript()), satoshis: sats }])
    network.apps.casino.told.add(txid)
  }
  network.main.mine()
})
afterAll(() => network.close())

/**
 * Looks through the whole chain, so the list would also show a second payout to the same address.
 */
const paidTo = (address: string) => {
  const lock = toHex(network.main.lockOf(address))
  const outputs = [...network.main.transactions()].flatMap((tx) => tx.outputs)
  return outputs.filter(({ script }) => toHex(script) === lock).map(({ satoshis }) => satoshis)
}

// The first call only adds a signature, and no money moves. The second comes from the other
// wallet, completes the pair and sends the release.
test('the pot is released when #1 and #2 have both signed, and each gets half', async () => {
  await newPhone(network, one.phrase)
  expect(await releasePot(one.address)).toEqual({
    isOut: false,
    said: 'Signed. The release goes out when #2 signs from their own wallet.',
  })
  expect(paidTo(one.address)).toEqual([])
  await newPhone(network, two.phrase)
  expect(await releasePot(two.address)).toEqual({ isOut: true, said: 'Released: half to #1 and half to #2.' })
  // Two inputs cost a fee of 229, which leaves 1,000,001 - 229 = 999,772, or 499,886 for each
  // seat.
  expect([paidTo(one.address), paidTo(two.address)]).toEqual([[499_886], [499_886]])
  expect(await fetchPotStatus()).toMatchObject({
    total: 0,
    plan: null,
    released: [{ outputs: [{ sats: 499_886 }, {}] }],
  })
  await expect(releasePot(two.address)).rejects.toThrow('There is nothing in the pot to release.')
})

// Each further input adds 95 satoshis to a fixed 39: three inputs give 39 + 3 × 95 = 324.
test.each([
  [1, 134],
  [2, 229],
  [3, 324],
  [4, 419],
])('the fee for releasing %i payments from the pot is %i', (inputs, fee) => expect(releaseFee(inputs)).toBe(fee))
// 999,867 is 2 × 499,933 + 1, and the 1 goes to the first half, so no satoshi is lost.
test('when the pot cannot be halved evenly, #1 gets the odd satoshi', () =>
  expect(splitHalves(999_867)).toEqual([499_934, 499_933]))

type Plan = NonNullable<PotStatus['plan']>
/** Returns the same release, but with changed outputs. */
const paying = (plan: Plan, change: (sats: number[], tx: Transaction) => void): Plan => {
  const tx = Transaction.fromHex(plan.unsigned)
  const sats = tx.outputs.map(({ satoshis = 0 }) => satoshis)
  // The callback has to change the array or the transaction in place, because what it returns is
  // ignored.
  change(sats, tx)
  // An output that the callback added has no entry in sats and gets 1 satoshi.
  for (const [at, output] of tx.outputs.entries()) output.satoshis = sats[at] ?? 1
  return { ...plan, unsigned: tx.toHex() }
}

const THIEF = '1K6LZdwpKT5XkEZo2T2kW197aMXYbYMc4f'
/**
 * Each case bends one thing in an otherwise true status, so the refusal can be traced to it.
 * Swapping the keys is enough for another lock, because their order is part of the script. Moving
 * one satoshi turns 499,886 and 499,886 into 499,885 and 499,887: the sum still fits, but the
 * split does not.
 */
const LIES: readonly [what: string, lie: (status: PotStatus, plan: Plan) => object, said: string][] = [
  [
    'another lock',
    (s) => ({ ...s, potScript: potScript([two.key, one.key]) }),
    'is not the casino pot this wallet knows',
  ],
  ['a thief in this seat', (s) => ({ ...s, holders: [THIEF, two.address] }), "pays #1's half somewhere other"],
  [
    'a thief in the other seat',
    (s) => ({ ...s, holders: [one.address, THIEF] }),
    'does not pay half to #1 and half to #2',
  ],
  [
    'a satoshi between the halves',
    (s, plan) => ({ ...s, plan: paying(plan, (sats) => sats.splice(0, 2, (sats[0] ?? 0) - 1, (sats[1] ?? 0) + 1)) }),
    'does not pay half to #1 and half to #2',
  ],
  [
    'a third output',
    (s, plan) => ({
      ...s,
      plan: paying(plan, (_, tx) => void tx.addOutput({ ...Object(tx.outputs[0]), satoshis: 1 })),
    }),
    'does not pay half to #1 and half to #2',
  ],
  [
    'an input left out of the list',
    (s, plan) => ({ ...s, plan: { ...plan, inputs: plan.inputs.slice(1), hashes: plan.hashes.slice(1) } }),
    'does not take what it says from the pot',
  ],
  [
    'a hash of something else',
    (s, plan) => ({ ...s, plan: { ...plan, hashes: ['ab'.repeat(32), ...plan.hashes.slice(1)] } }),
    'is not the one this wallet works out',
  ],
  ['half a plan', (s) => ({ ...s, plan: { id: 'x' } }), 'There is no release to sign'],
]
test.each(LIES)('a release of the pot with %s is refused', async (_, lie, said) => {
  // The lie is told by the network, so it passes through the same reading of the answer as a real
  // one. That is how half a plan ends up as no release at all.
  network.apps.casino.lie = (status) => lie(status as never, status.plan as Plan)
  const status = await fetchPotStatus()
  expect(() => checkRelease(status, 1, one.address)).toThrow(said)
})

test('a wallet cannot sign a release for the other seat of the pot', async () => {
  await newPhone(network, two.phrase)
  const status = await fetchPotStatus()
  // The phone holds the wallet of #2 but asks to sign for seat 1. The checks below show that the
  // app does know both right keys, so the refusal comes from the wallet's own key, and that no
  // signature reached the network.
  await expect(signRelease(status, 1, one.address)).rejects.toThrow("This wallet's key for #1 is not the one")
  expect(hosts.potSeatKeys).toEqual([one.key, two.key])
  expect((await fetchPotStatus()).plan?.signed).toEqual([])
})
