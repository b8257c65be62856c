// @vitest-environment happy-dom
import { act, cleanup, render, screen } from '@testing-library/react'
import { afterEach, expect, test, vi } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY } from '../../../../test/samples.ts'
import { Orders } from './orders.tsx'

afterEach(() => {
  cleanup()
  vi.useRealTimers()
})

test('a seller who keeps the page open sees that their parcel arrived', async () => {
  vi.useFakeTimers()
  const order = { txid: 'c'.repeat(64), listing: null, title: 'Mug', total: 5, ts: 0, escrow: false, buyer: 'somebody' }
  let status = 'shipped'
  const putBack = answerRequests(async (url) =>
    url.includes('/orders/')
      ? Response.json({ buying: [], selling: [{ ...order, status, seller: IDENTITY.address }] })
      : Response.json({}, { status: 404 }),
  )
  fakeFacade({ wallet: { identityAddress: IDENTITY } })
  const work = { busy: false, run: vi.fn() }
  render(<Orders me={IDENTITY.address} work={work as never} tell={() => {}} places={null} />)
  const pass = (ms: number) => act(async () => void (await vi.advanceTimersByTimeAsync(ms)))
  await pass(1_000)
  expect(screen.getByText('Waiting for the buyer to say that it arrived.')).toBeTruthy()
  status = 'complete'
  await pass(25_000)
  expect(screen.getByText('It arrived.')).toBeTruthy()
  putBack()
})
