import '../../../../test/page-in-node.ts'
import { beforeEach, expect, test, vi } from 'vitest'
import type { MarketOrder } from '../reading.ts'
import { escrowSign } from './sign.ts'
import { collectOwn } from './unsigned.ts'

vi.mock('./sign.ts', () => ({ escrowSign: vi.fn(async () => ({ moved: false, text: '' })) }))
const signing = vi.mocked(escrowSign)
beforeEach(() => void signing.mockClear())

const disputed = (txid: string) => ({ txid, status: 'disputed', escrow: true }) as MarketOrder

test('somebody who buys from their own other wallet signs the escrow for both sides', () => {
  collectOwn('1ann', { buying: [disputed('a')], selling: [] })
  collectOwn('1ben', { buying: [], selling: [disputed('a')] })
  expect(signing.mock.calls).toEqual([
    ['a', 'refund', '1ann'],
    ['a', 'release', '1ben'],
  ])
})

test('orders whose signature fails do not keep others waiting', async () => {
  const selling = Array.from({ length: 30 }, (_, at) => disputed(`order ${at}`))
  signing.mockRejectedValue(new Error('The network knows no such escrow.'))
  for (const _ of [1, 2]) {
    collectOwn('1ann', { buying: [], selling })
    await vi.waitFor(() => {})
  }
  expect(new Set(signing.mock.calls.map(([txid]) => txid)).size).toBe(30)
})

test('disputed orders whose signature fails and hundreds of completed sales do not keep each other waiting', async () => {
  const sold = Array.from({ length: 300 }, (_, at) => ({ ...disputed(`sold ${at}`), status: 'complete' }))
  const stuck = Array.from({ length: 30 }, (_, at) => disputed(`stuck ${at}`))
  signing.mockImplementation(async (order) => {
    if (order.startsWith('stuck')) throw new Error('No answer.')
    return { moved: false, text: '' }
  })
  const tried = async (buying: MarketOrder[]) => {
    signing.mockClear()
    collectOwn('1cat', { buying, selling: sold })
    await vi.waitFor(() => {})
    return signing.mock.calls.map(([order]) => order)
  }
  await tried(stuck.slice(0, 1))
  expect(await tried(stuck.slice(0, 1))).toContain('stuck 0')
  const all = new Set<string>()
  for (let visit = 0; visit < 4; visit++) for (const order of await tried(stuck)) all.add(order)
  expect([...all].filter((order) => order.startsWith('stuck'))).toHaveLength(30)
  expect([...all].filter((order) => order.startsWith('sold'))).toHaveLength(40)
})
