/*
 * Checks the parts of Saito payments that work without a node: reading a snapshot, telling
 * spendable slips from waiting ones, choosing slips and signing. Snapshots are built as text and
 * pass through readSnapshot and saitoHoldings, while the payment tests hand slips straight to
 * chooseSlips.
 */
import { describe, expect, test } from 'vitest'
import { signCompact } from '#chain/keys/curve.ts'
import { fromHex } from '#common/bytes.ts'
import { saitoKey } from '../keys/chain-keys.ts'
import { chooseSlips } from './saito.ts'
import { oldestSpendable, readSnapshot, saitoHoldings } from './snapshot.ts'
import { signSaito } from './transaction.ts'

const key = saitoKey(new Uint8Array(32).fill(7))
const head = (latest: number) => `1-${latest}-${'ab'.repeat(32)}.snap`

// 100000 - 80640 + 2 = 19362. With exactly 80640 blocks no slip is too old yet, so the answer is
// block 1.
test.each([
  [100_000n, 19_362n],
  [80_640n, 1n],
])('at block %s slips from block %s on can be spent', (latest, oldest) =>
  expect(oldestSpendable(latest, 80_640n)).toBe(oldest),
)

describe('a Saito balance', () => {
  // The lines end in CRLF on purpose: readSnapshot splits at the line feed and must trim the rest,
  // or its patterns would not match.
  const holdings = (...lines: string[]) =>
    saitoHoldings(readSnapshot([head(100_000), ...lines].join('\r\n')), key.publicKey, 80_640n)

  test('is zero without slips', () => expect(holdings()).toEqual({ spendable: [], balance: 0n, waiting: 0n }))

  // The slip of 5 is in the oldest spendable block and the slip of 7 one block below it. Type 2 is
  // not money and the last slip has another owner, so 5 + 7 = 12, of which 7 waits.
  test('counts only money, and shows what is too old to spend as waiting', () => {
    const other = saitoKey(new Uint8Array(32).fill(8)).address
    const { balance, waiting } = holdings(
      `${key.address} 19362 0 1 5 0`,
      `${key.address} 19361 0 1 7 1`,
      `${key.address} 90000 0 1 100 2`,
      `${other} 90000 0 1 1000 0`,
    )
    expect([balance, waiting]).toEqual([12n, 7n])
  })

  test.each([
    ['<html>', "Saito's node did not answer with its balances."],
    [`${head(1)}\n${key.address} 1 2 3 4`, 'a balance line that does not read'],
    [`${head(1)}\n${key.address.slice(1)} 1 2 3 4 0`, 'a key that does not read'],
  ])('cannot be read from "%s"', (text, message) => expect(() => readSnapshot(text)).toThrow(message))
})

describe('a Saito payment', () => {
  const slips = Array.from({ length: 300 }, (_, n) => ({
    publicKey: key.publicKey,
    amount: BigInt(n + 1) * 100_000_000n,
    blockId: 1n,
    txOrdinal: 0n,
    slipIndex: 0,
    slipType: 0,
  }))
  const choose = (amount: bigint | 'all', waiting = 0n) =>
    chooseSlips({ spendable: slips, balance: 0n, waiting }, { to: '', amount })

  // Of slips worth 1 to 300 SAITO, the 254 largest are those from 300 down to 47.
  test('sending everything takes as many slips as fit into one payment', () => {
    const { inputs, change } = choose('all')
    expect([inputs.length, inputs.at(-1)?.amount, change]).toEqual([254, 47n * 100_000_000n, 0n])
  })

  // 301 SAITO need the slips of 300 and 299, which leaves 599 - 301 = 298 as change.
  test('the largest slips are spent first', () => {
    const { inputs, change } = choose(30_100_000_000n)
    expect([inputs.length, change]).toEqual([2, 29_800_000_000n])
  })

  // The slips from 47 to 300 add up to 44069, those from 1 to 46 to 1081. Exactly 44069 still goes
  // through, without change.
  test('the error for too large an amount says what one payment can send, and what waits', () => {
    expect(() => choose(10n ** 15n, 250_000_000n)).toThrow(
      '(it can send 44069 SAITO). 1081 SAITO more can go in another payment. 2.5 SAITO more is being carried forward',
    )
    expect(choose(44_069n * 100_000_000n).change).toBe(0n)
  })
})

test('Saito payments are hashed with BLAKE3 before they are signed', () => {
  // The hash of one zero byte in BLAKE3's own test vectors.
  const hash = fromHex('2d3adedff11b61f14c886e35afa036736dcd87a74d27b5c1510225d0f592e213')
  expect(signSaito(key.secret, new Uint8Array(1))).toEqual(signCompact(key.secret, hash))
})
