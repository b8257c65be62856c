import { expect, test, vi } from 'vitest'
import { loadDealers } from './sprites.ts'

test('the picture of the dealers is asked for again after it could not be loaded', async () => {
  const decode = vi.fn().mockRejectedValueOnce(new Error('offline')).mockResolvedValue(undefined)
  vi.stubGlobal(
    'Image',
    class {
      decode = decode
    },
  )
  await vi.waitFor(() => {
    loadDealers()
    expect(decode).toHaveBeenCalledTimes(2)
  })
})
