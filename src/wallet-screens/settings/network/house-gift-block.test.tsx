// @vitest-environment happy-dom
import { cleanup, fireEvent, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { HouseGiftBlock } from './house-gift-block.tsx'

afterEach(cleanup)

test('the button says what leaves the wallet, also when the rate is false, and asks first', async () => {
  const answers: Record<string, object> = {
    '/api/donate': { enabled: true, address: '1BoatSLRHtKNngkdXEeobR76b53LETtpyT' },
    '/api/price': { usd: 0.1, at: Math.floor(Date.now() / 1000) },
  }
  answerRequests(async (url) => Response.json(answers[new URL(url).pathname] ?? {}))
  const perform = vi.fn(async () => {})
  render(<HouseGiftBlock desk={{ busy: false, running: null, perform }} />)
  fireEvent.click(await screen.findByRole('button', { name: 'Give $5.00 (50 BSV)' }))
  expect(perform).not.toHaveBeenCalled()
  fireEvent.click(screen.getByRole('button', { name: 'Give it' }))
  expect(perform).toHaveBeenCalledTimes(1)
})
