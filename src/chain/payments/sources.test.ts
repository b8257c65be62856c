/*
 * Checks how long the search for a source transaction goes on and how it ends when services are
 * silent, late or lack it. Fake timers let the waits pass at once, `silent` stands for an explorer
 * that never answers, and `useRequest` replaces the requests to JungleBus until `putBack` is
 * called.
 */
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { toBase64 } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { useRequest } from '#common/request.ts'
import { hexToBytes } from '../tx/hex.ts'
import { txidOf } from '../tx/read.ts'
import { NoSuchSource, type SourceReader, sourceTxHex } from './sources.ts'

const RAW = '01000000000000000000'
const TXID = txidOf(RAW)
const silence = () => new Promise<never>(() => {})
const silent: SourceReader = { rawTx: silence, rawTxsBulk: silence }
let putBack = () => {}

beforeEach(() => void vi.useFakeTimers())
afterEach(() => {
  putBack()
  vi.useRealTimers()
})

test('a silent explorer delays a payment by seconds, and if JungleBus is silent, too, it fails after half a minute', async () => {
  putBack = useRequest(async () => Response.json({ transaction: toBase64(hexToBytes(RAW)) }))
  const read = sourceTxHex(silent, TXID)
  await vi.advanceTimersByTimeAsync(5_000)
  await expect(read).resolves.toBe(RAW)

  putBack()
  putBack = useRequest(silence)
  // The expectation is attached before the clock moves, so the rejection is already handled when
  // it comes.
  const failed = expect(sourceTxHex(silent, TXID)).rejects.toMatchObject({ code: 'busy' })
  await vi.advanceTimersByTimeAsync(30_000)
  await failed
})

test('the transaction of a coin that came a moment ago is asked for again until the explorer has it', async () => {
  putBack = useRequest(async () => new Response('', { status: 404 }))
  let asked = 0
  const rawTx = async () => {
    asked++
    if (asked < 3) throw new Error('not there yet')
    return RAW
  }
  const read = sourceTxHex({ ...silent, rawTx }, TXID)
  // The pauses after the first two tries last 1,500 and 3,000 ms, so the third starts after 4,500.
  await vi.advanceTimersByTimeAsync(4_500)
  await expect(read).resolves.toBe(RAW)
})

// Only if both services answer "not found" is the coin's source taken as missing; a 503 leaves
// that open.
test.each([
  [404, true],
  [503, false],
])(
  'a transaction that the explorer lacks, while JungleBus answers %i, counts as not existing: %s',
  async (status, isUnknown) => {
    putBack = useRequest(async () => new Response('', { status }))
    const rawTx = async () => Promise.reject(new Failure('not-found', 'no'))
    const read = sourceTxHex({ ...silent, rawTx }, TXID).catch((error: unknown) => error instanceof NoSuchSource)
    await vi.advanceTimersByTimeAsync(4_500)
    await expect(read).resolves.toBe(isUnknown)
  },
)
