/*
 * Compares encoded bytes with known results, from single RLP items up to a whole signed
 * transaction and the data of a USDC transfer. The comparisons are exact, because one different
 * byte would change a transaction's hash and signature.
 */
import { expect, test } from 'vitest'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { numberBytes, rlp } from './rlp.ts'
import { signFields } from './transaction.ts'
import { usdcTransferData } from './usdc.ts'

// The last text has 56 bytes, the first length that needs a byte of its own: b8 is 0x80 + 55 + 1,
// and 38 is 56.
test.each([
  // Ethereum's own examples.
  [utf8('dog'), '83646f67'],
  [[utf8('cat'), utf8('dog')], 'c88363617483646f67'],
  [new Uint8Array(), '80'],
  [numberBytes(0n), '80'],
  [numberBytes(15n), '0f'],
  [numberBytes(1024n), '820400'],
  [[[], [[]], [[], [[]]]], 'c7c0c1c0c3c0c1c0'],
  [
    utf8('Lorem ipsum dolor sit amet, consectetur adipisicing elit'),
    'b8384c6f72656d20697073756d20646f6c6f722073697420616d65742c20636f6e7365637465747572206164697069736963696e6720656c6974',
  ],
])('RLP encodes example %# correctly', (item, hex) => expect(toHex(rlp(item))).toBe(hex))

test('a transaction is signed as Ethereum libraries do (EIP-1559)', () => {
  const key = fromHex('ac0974bec39a17e36ba4a6b4d238ff944bacb478cbed5efcae784d7bf4f2ff80')
  // Eight numbers and an empty list make the nine fields. Zeros stand in for the receiver and the
  // data, as zero is written as an empty string.
  const fields = [1n, 785n, 0n, 0n, 21_000n, 0n, 0n, 0n].map(numberBytes)
  expect(signFields(key, [...fields, []]).raw).toBe(
    '0x02f850018203118080825208808080c080a04012522854168b27e5dc3d5839bab5e6b39e1a0ffd343901ce1622e3d64b48f1a04e00902ae0502c4728cbf12156290df99c3ed7de85b1dbfe20b5c36931733a33',
  )
})

test('a transfer of USDC is encoded as its contract expects', () =>
  expect(toHex(usdcTransferData('0x5aAeb6053F3E94C9b9A09f33669435E7Ef1BeAed', 1_000_000n))).toBe(
    `a9059cbb${'0'.repeat(24)}5aaeb6053f3e94c9b9a09f33669435e7ef1beaed${'f4240'.padStart(64, '0')}`,
  ))
