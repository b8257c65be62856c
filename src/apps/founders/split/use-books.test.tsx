/*
 * Presses the same income entry from two separate mounts of `useBooks` and expects a single
 * request. Each mount has its own busy flag, so what holds back the second press is the `order`
 * that all mounts share.
 */
import { act, renderHook, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY } from '../../../../test/samples.ts'
import { useBooks } from './use-books.ts'

test('income is written down only once, even if the user leaves, comes back and presses again', async () => {
  fakeFacade({
    wallet: { signer: { ...IDENTITY, via: 'quenrix' }, signRecord: (record) => ({ ...record, pub: '02', sig: 's' }) },
  })
  const asked: string[] = []
  const putBack = answerRequests((url) => {
    asked.push(url)
    // Never settles, so the first entry is still under way at the second press. That is also why
    // `ask` is not awaited below.
    return new Promise(() => {})
  })
  for (let presses = 0; presses < 2; presses++) {
    const { result, unmount } = renderHook(() => useBooks({ onSplit: () => {}, reload: () => {} }))
    await act(async () => {
      void result.current.ask('income', '/admin/founders/income', { source: 'zorta', usdCents: 12_000 })
    })
    // On the second round this must still be one request, not two.
    await waitFor(() => expect(asked).toHaveLength(1))
    unmount()
  }
  putBack()
})
