// @vitest-environment happy-dom
import { act, cleanup, render } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { useRequest } from '#common/request.ts'
import { AdSlot } from './ad-slot.tsx'

afterEach(() => {
  cleanup()
  vi.restoreAllMocks()
  vi.useRealTimers()
})

test('no new ad is read while the page is hidden', async () => {
  vi.useFakeTimers()
  const ask = vi.fn(async () => Response.json({ showing: null, changesIn: 60 }))
  const putBack = useRequest(ask)
  render(<AdSlot slot="market-top" />)
  await act(() => vi.advanceTimersByTimeAsync(60_000))
  expect(ask).toHaveBeenCalledTimes(2)
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  await act(() => vi.advanceTimersByTimeAsync(600_000))
  expect(ask).toHaveBeenCalledTimes(2)
  hidden.mockReturnValue(false)
  await act(async () => void document.dispatchEvent(new Event('visibilitychange')))
  expect(ask).toHaveBeenCalledTimes(3)
  putBack()
})
