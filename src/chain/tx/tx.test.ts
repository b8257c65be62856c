import { Beef, MerklePath, Transaction } from '@bsv/sdk'
import { expect, test } from 'vitest'
import { toHex } from '#common/bytes.ts'
import { readAtomicBeef, writeAtomicBeef } from './atomic-beef.ts'
import { assembleBeef, varIntBytes } from './beef.ts'
import { hexToBytes, readVarInt } from './hex.ts'
import { outputAt, parentTxids, readTxHex, txidOf } from './read.ts'

// The first payment between two people: one input, two outputs to bare keys.
const FIRST_PAYMENT =
  '0100000001c997a5e56e104102fa209c6a852dd90660a20b2d9c352423edce25857fcd3704000000004847304402204e45e16932b8af514961a1d3a1a25fdf3f4f7732e9d624c6c61548ab5fb8cd410220181522ec8eca07de4860a4acdd12909d831cc56cbbac4622082221a8768d1d0901ffffffff0200ca9a3b00000000434104ae1a62fe09c5f51b13905f07f06b99a2f7159b2225f374cd378d71302fa28414e7aab37397f554a7df5f142c21c1b7303b8a0626f1baded5c72a704f7e6cd84cac00286bee0000000043410411db93e1dcdb8a016b49840f8c53bc1eb68a382e97b1482ecad7b148a6909a5cb2e0eaddfb84ccf9744464f82e160bfa9b8b64f9d4c03f999b8643f656b412a3ac00000000'
/**
 * Ids show the bytes in reverse order: the input in the hex begins with c997a5, and its parent's
 * id ends in a597c9.
 */
const ITS_TXID = 'f4184fc596403b9d638783cf57adfe4c75c605f6356fbc91338530e9831e9e16'
const ITS_PARENT = '0437cd7f8525ceed2324359c2d0ba26006d92d856a9c20fa0241106ee5a597c9'

const count = (n: number) => toHex(Uint8Array.from(varIntBytes(n)))
/**
 * After the reversed txid come output number 0 in four bytes, an empty unlocking script and the
 * sequence.
 */
const input = (txid: string) => `${toHex(hexToBytes(txid).reverse())}0000000000ffffffff`
/**
 * One input for each txid, then a single output of 0 satoshis with an empty script, so that these
 * count as transactions with both an input and an output.
 */
const spending = (...txids: string[]) =>
  `01000000${count(txids.length)}${txids.map(input).join('')}01000000000000000000${'00'.repeat(4)}`

test('a transaction is read from its hex, in any case of letters', () => {
  expect(txidOf(FIRST_PAYMENT)).toBe(ITS_TXID)
  const { inputs, outputs } = readTxHex(FIRST_PAYMENT.toUpperCase())
  expect(inputs).toEqual([
    { txid: ITS_PARENT, vout: 0, unlock: Transaction.fromHex(FIRST_PAYMENT).inputs[0]?.unlockingScript?.toHex() },
  ])
  // The second amount is above 2^31, so reading it as a signed 32-bit number would make it
  // negative.
  expect(outputs.map((output) => output.sats)).toEqual([1_000_000_000, 4_000_000_000])
  expect(outputAt(FIRST_PAYMENT.toUpperCase(), 1)).toEqual(outputs[1])
  expect([outputAt(FIRST_PAYMENT, 2), outputAt(FIRST_PAYMENT, -1)]).toEqual([null, null])
})

// The cuts fall inside the input's txid, the first output's script and the second output's script,
// so the skipping loops run past the end as well.
test.each([20, 300, FIRST_PAYMENT.length - 20])('a transaction cut after %i characters is refused', (length) => {
  expect(() => readTxHex(FIRST_PAYMENT.slice(0, length))).toThrow('The transaction ends too soon.')
  expect(() => outputAt(FIRST_PAYMENT.slice(0, length), 1)).toThrow('The transaction ends too soon.')
})

// The last column is the position after the integer, counted in hex characters, not bytes: fd0001
// is three bytes, so reading goes on at 6.
test.each([
  ['fc', 252, 2],
  ['fd0001', 256, 6],
  ['fe00000100', 65_536, 10],
  ['ff0000000001000000', 4_294_967_296, 18],
])('the variable-length integer %s is %i', (hex, value, next) => {
  expect(readVarInt(hex, 0)).toEqual([value, next])
  if (value < 2 ** 32) expect(count(value)).toBe(hex)
})

test('text that is not hex is refused', () => {
  expect([...hexToBytes('AbCd')]).toEqual([171, 205])
  expect(() => hexToBytes('abc')).toThrow('That hex has an odd length.')
  // A bad second digit needs its own case: `parseInt('0g', 16)` would stop at the g and return 0.
  for (const text of ['zz', '0g', 'g0', 'é0']) expect(() => hexToBytes(text)).toThrow('That is not hex.')
})

test('a bundle holds each transaction once, parents first', async () => {
  const parent = FIRST_PAYMENT
  // 253 inputs are the fewest whose count no longer fits into one byte, so this also covers the
  // longer form, which begins with fd.
  const child = spending(ITS_TXID, ...Array(252).fill(ITS_PARENT))
  const grandchild = spending(txidOf(child), ITS_TXID)
  expect(parentTxids(child)).toHaveLength(253)
  const items = [grandchild, parent, child, parent].map((rawTx) => ({ txid: txidOf(rawTx), rawTx }))
  // After the version come 00 for no block proofs and 03 for three transactions, as the repeated
  // parent is dropped. The 00 before each transaction says that it has no proof.
  expect(toHex(await assembleBeef(items, { pauseEvery: 100 }))).toBe(
    `0200beef0003${[parent, child, grandchild].map((raw) => `00${raw}`).join('')}`,
  )
})

test.each([1, 2])(
  'a payment is read from a BEEF of version %i with its ancestors, but those in a block are left out',
  async (version) => {
    const grandparent = FIRST_PAYMENT
    const parent = spending(ITS_TXID)
    const rawTx = spending(txidOf(parent), ITS_TXID)
    const beef = new Beef(version === 1 ? 4022206465 : 4022206466)
    // This proof places the grandparent in a block. That is why `ancestors` below holds only the
    // parent, although the payment spends from both.
    beef.mergeBump(
      new MerklePath(1, [
        [
          { offset: 0, hash: ITS_TXID, txid: true },
          { offset: 1, duplicate: true },
        ],
      ]),
    )
    for (const raw of [grandparent, parent, rawTx]) beef.mergeRawTx([...hexToBytes(raw)])
    const payment = { txid: txidOf(rawTx), rawTx, ancestors: [{ txid: txidOf(parent), rawTx: parent }] }
    expect(readAtomicBeef(toHex(Uint8Array.from(beef.toBinaryAtomic(payment.txid))))).toEqual(payment)
    const written = await writeAtomicBeef(payment)
    expect(readAtomicBeef(toHex(Uint8Array.from(written)))).toEqual(payment)
    expect(Transaction.fromAtomicBEEF(written).inputs[0]?.sourceTransaction?.toHex()).toBe(parent)
  },
)

test('a payment among transactions without outputs is refused: a phone would hash a million of them', () => {
  const beef = new Beef()
  beef.mergeRawTx([...hexToBytes(FIRST_PAYMENT)])
  const payment = toHex(Uint8Array.from(beef.toBinaryAtomic(ITS_TXID)))
  // Version, no inputs, no outputs and lock time: ten bytes in all.
  const tiny = '01000000000000000000'
  // Raises the count from 1 to 2 and appends the tiny transaction. If the pattern were not found,
  // the bundle would stay valid and the last check would fail.
  const withTiny = payment.replace(`0001${'00'}${FIRST_PAYMENT}`, `000200${FIRST_PAYMENT}00${tiny}`)
  expect(readAtomicBeef(payment).txid).toBe(ITS_TXID)
  expect(() => readAtomicBeef(withTiny)).toThrow('A transaction has no input or no output.')
})
