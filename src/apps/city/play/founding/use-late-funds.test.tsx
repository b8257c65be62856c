import { renderHook, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { person } from '../../../../../test/person.ts'
import { boughtFunds } from '../../saves/funds.ts'
import { openCity } from '../../saves/open-city.ts'
import { openReader, settlePlots } from '../../saves/reader.testing.ts'
import { useLateFunds } from './use-late-funds.ts'

test('a new city that is paid for waits for its money, and nobody is asked to found it again', async () => {
  const reader = openReader()
  const ann = person('ann')
  await settlePlots(reader, ann, ['1.0'])
  const opened = await openCity('1.0', { me: ann.address, mine: true, signal: new AbortController().signal })
  if (opened.visiting) throw new Error('It is their own city.')
  boughtFunds.add({ parcel: '1.0', txid: 'ab'.repeat(32), amount: 20_000, at: Date.now(), name: 'Harbor End' })
  const { result, unmount } = renderHook(() => useLateFunds(opened.city, true, () => {}))
  await waitFor(() => expect(result.current.isSettled).toBe(true))
  expect(result.current.founding).toMatchObject({ amount: 20_000, name: 'Harbor End' })
  unmount()
  reader.close()
})
