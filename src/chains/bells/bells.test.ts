/*
 * Checks how a payment of BELLS is hashed, signed, planned and priced, without touching the
 * network. The signing tests use a published example and compare transaction ids. The planning
 * tests share three coins, a fee rate of 10 and scripts of 22 bytes, so each expected fee can be
 * worked out by hand.
 */
import { describe, expect, test } from 'vitest'
import { publicKeyOf, signHash } from '#chain/keys/curve.ts'
import { fromHex, toHex } from '#common/bytes.ts'
import { useRequest } from '#common/request.ts'
import { bellsFeeRate } from './api.ts'
import { bellsVsize, planBells } from './bells.ts'
import { bellsOutputScript } from './script.ts'
import { segwitHashes, signBellsTransaction } from './transaction.ts'

test('a coin of a witness key is signed as in the example of BIP-143', () => {
  const output = (value: bigint, hash: string) => ({ value, script: fromHex(`76a914${hash}88ac`) })
  const input = { value: 600_000_000n, sequence: 0xffff_ffff }
  // Only the second input belongs to the witness key. Its hash covers the outpoints and sequences
  // of both inputs, but only its own value.
  const [, hash] = segwitHashes(
    {
      version: 1,
      inputs: [
        {
          ...input,
          txid: '9f96ade4b41d5433f4eda31e1738ec2b36f6e7d1420d94a6af99801a88f7f7ff',
          vout: 0,
          sequence: 0xffff_ffee,
        },
        { ...input, txid: '8ac60eb9575db5b2d987e29f301b5b819ea83a5c6579d282d189cc04b8e151ef', vout: 1 },
      ],
      outputs: [
        output(112_340_000n, '8280b37df378db99f66f85c95a783a76ac7a6d59'),
        output(223_450_000n, '3bde42dbee7e4dbe6a21b2d50ce2f0167faa8159'),
      ],
      lockTime: 17,
    },
    fromHex('025476c2e83188368da1ff3e292e7acafcdb3566bb0ad253f62fc70f07aeee6357'),
  )
  expect(toHex(hash ?? new Uint8Array())).toBe('c37af31116d1b27caf68aae9e3ac82f1477929014d5b917657d0eb49478cb670')
  const key = fromHex('619c335025c7f4012e556c2a58b2506e30b8511b53ade95ea316fd8c3286feb9')
  // A fixed signature can be expected only because `signHash` picks its nonce from the key and the
  // hash, not at random.
  expect(toHex(signHash(key, hash ?? new Uint8Array()))).toBe(
    '304402203609e17b84f6a7d30c80bfa610b5b4542f32a8a0d5447a12fb1366d7f01cc44a0220573a954c4518331561406f90300e8f3358f51928d43c212a8caed02de67eebee',
  )
})

test('signatures made with different values for the same coins cannot be combined into one transaction', () => {
  const privateKey = new Uint8Array(32).fill(7)
  const key = { privateKey, publicKey: publicKeyOf(privateKey), address: '' }
  const outputs = [{ script: new Uint8Array(22), value: 1_000_000n }]
  // Both coins share a txid and differ in `vout`, so swapping the values changes nothing else in
  // what is passed in. A txid leaves out the witness, so different ids mean that the values alter
  // the body of the transaction, not just its signatures.
  const signed = (...values: bigint[]) =>
    signBellsTransaction(
      key,
      values.map((value, vout) => ({ txid: 'ab'.repeat(32), vout, value })),
      outputs,
    )
  // An explorer could name too low a value for a different coin at each try. If signatures from both tries fitted into
  // one transaction, the miners would get the difference.
  expect(signed(90_000_000n, 1_000_000n).txid).not.toBe(signed(1_000_000n, 90_000_000n).txid)
  // Signing the same payment again gives the same transaction.
  expect(signed(90_000_000n, 1_000_000n).txid).toBe(signed(90_000_000n, 1_000_000n).txid)
})

describe('a payment of BELLS', () => {
  const script = new Uint8Array(22)
  const own = new Uint8Array(22).fill(1)
  const coins = [200_000n, 1_000_000n, 500_000n].map((value, vout) => ({ txid: '', vout, value }))
  const plan = (amount: bigint | 'all', held = coins) =>
    planBells({ coins: held, feeRate: 10n, own }, script, { to: '', amount })

  // 10.5 + 68.25 + 2 × (8 + 1 + 22) = 140.75, rounded up.
  test('one coin and two outputs take 141 virtual bytes', () => expect(bellsVsize(1, [script, own])).toBe(141))

  // 1,000,000 − 898,590 − 1,410 leaves exactly 100,000, the smallest change that is kept.
  test('the largest coin pays, and change comes back', () => {
    const { outputs, fee } = plan(898_590n)
    expect(outputs.map(({ value }) => value)).toEqual([898_590n, 100_000n])
    expect(fee).toBe(1_410n)
  })

  // One satoshi more leaves 99,999, which joins the fee of 1,410.
  test('change too small to keep goes to the fee', () => {
    const { outputs, fee } = plan(898_591n)
    expect(outputs.map(({ value }) => value)).toEqual([898_591n])
    expect(fee).toBe(101_409n)
  })

  test('sending everything makes a single output', () => {
    const { amount, fee, outputs } = plan('all')
    expect([amount + fee, outputs.length]).toEqual([1_700_000n, 1])
  })

  // The coin of 546 is missing from the balance too, not only from the inputs.
  test('a coin that carries a collectible stays, even when all is sent', () => {
    const { coins: spent, amount, fee } = plan('all', [...coins, { txid: '', vout: 3, value: 546n }])
    expect(spent).toEqual(coins)
    expect(amount + fee).toBe(1_700_000n)
  })

  test.each([
    [0n, 'Send more than nothing.'],
    [99_999n, 'Send at least 0.001 BELLS.'],
    [1_700_000n, "it holds 0.017 BELLS, and Bells's fee is about 0.0000278 BELLS"],
  ])('a payment of %s units is refused', (amount, message) => expect(() => plan(amount)).toThrow(message))

  test('without coins there is nothing to send', () =>
    expect(() => plan('all', [])).toThrow('This wallet holds no BELLS to send.'))
})

// One case for each rule: an estimate below the minimum is raised to 10, a fraction is rounded up,
// and a huge one is capped.
test.each([
  [{ '2': 7.3 }, 10n],
  [{ '2': 12.1 }, 13n],
  [{ '2': 1e9 }, 5_000n],
])('if the explorer estimates %o, the fee is %d satoshis for each virtual byte', async (estimates, rate) => {
  const putBack = useRequest(async () => Response.json(estimates))
  expect(await bellsFeeRate().finally(putBack)).toBe(rate)
})

test('BELLS are not sent to addresses of other coins', () => {
  expect(bellsOutputScript('bc1qw508d6qejxtdg4y5r3zarvary0c5xw7kv8f3t4')).toBeNull()
  expect(bellsOutputScript('1GAehh7TsJAHuUAeKZcXf5CnwuGuGgyX2S')).toBeNull()
})
