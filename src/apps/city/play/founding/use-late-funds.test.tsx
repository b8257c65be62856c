/*
 * Checks that `useLateFunds` reports a stored payment as the one a new city is waiting for. The
 * payment is written to the device's storage before the hook starts, because the hook looks for it
 * as soon as it mounts.
 */
import { renderHook, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { person } from '../../../../../test/person.ts'
import { openCity } from '../../saves/open-city.ts'
import { openReader, settlePlots } from '../../saves/reader.testing.ts'
import { useLateFunds } from './use-late-funds.ts'

test('a new city that is paid for waits for its money, and nobody is asked to found it again', async () => {
  const reader = openReader()
  const ann = person('ann')
  await settlePlots(reader, ann, ['1.0'])
  const opened = await openCity('1.0', { me: ann.address, mine: true, signal: new AbortController().signal })
  if (opened.visiting) throw new Error('It is their own city.')
  const said = { amount: 20_000, name: 'Harbor End' }
  const paid = { id: '1.0', at: Date.now(), said, txid: 'ab'.repeat(32) }
  localStorage.setItem('quenrix.paid.city.v1', JSON.stringify([paid]))
  const { result, unmount } = renderHook(() => useLateFunds(opened.city, true, () => {}))
  // The first look is asynchronous; `founding` is set before `isSettled`, so it can be read once
  // this holds.
  await waitFor(() => expect(result.current.isSettled).toBe(true))
  expect(result.current.founding).toMatchObject({ said })
  // Unmounting stops the ten-second repeat before the reader closes.
  unmount()
  reader.close()
})
