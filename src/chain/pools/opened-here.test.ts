/*
 * Runs one coin through four attempts to open its pool, with a faked clock and a faked network
 * answer. The note left by the first attempt carries over to the later ones, so their order
 * matters.
 */
import { afterEach, expect, test, vi } from 'vitest'
import { Failure } from '#common/errors.ts'
import { useRequest } from '#common/request.ts'
import type { OnSigned } from '#common/types/payments.ts'
import { openOnce } from './opened-here.ts'

afterEach(() => void vi.useRealTimers())

test('a pool is only opened a second time once the network says that the first payment never left', async () => {
  // Only the date is faked, so promises and real timers still run.
  vi.useFakeTimers({ toFake: ['Date'] })
  let status = 503
  const putBack = useRequest(async () => new Response('', { status }))
  const opening = (txid: string) => async (onSigned: OnSigned) => {
    onSigned({ txid, rawTx: '' })
    return txid
  }
  const lost = openOnce('coin', async (onSigned) => {
    await opening('one')(onSigned)
    throw new Failure('outcome-unknown', 'No answer.')
  })
  await expect(lost).rejects.toThrow('No answer.')
  vi.setSystemTime(Date.now() + 5 * 60_000)
  await expect(openOnce('coin', opening('two'))).rejects.toThrow('You opened')
  // Eleven minutes have now passed since the note, yet a 503 still does not free the coin.
  vi.setSystemTime(Date.now() + 6 * 60_000)
  await expect(openOnce('coin', opening('two'))).rejects.toThrow('You opened')
  status = 404
  expect(await openOnce('coin', opening('two'))).toBe('two')
  putBack()
})
