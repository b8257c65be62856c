// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { keepZortaSwap } from '#chains/swap/kept-swaps.ts'
import type { ActivityEntry, ActivityPage } from '#common/types/activity.ts'
import { noteMinted } from '#people/paying/minted.ts'
import { linesOf, withFirstPage, withOlderPage, withOlderPages } from './pages.ts'

const idOf = (height: number) => String(height).padStart(64, '0')

const entry = (height: number, change: Partial<ActivityEntry> = {}): ActivityEntry => ({
  txid: idOf(height),
  height,
  time: height,
  delta: 1,
  sent: 0,
  received: 1,
  kind: 'received',
  group: 'money',
  counterparty: null,
  ordinalsIn: 0,
  ordinalsOut: 0,
  what: '',
  ...change,
})
const click = (height: number) => entry(height, { fold: 'click-in', what: 'A click paid you' })

const page = (entries: ActivityEntry[], more = true): ActivityPage => ({
  entries,
  more,
  cursor: `${entries.at(-1)?.height}:${entries.at(-1)?.txid}`,
})

test('equal payments across two pages are one line, and stay complete after a new reading', () => {
  const first = withFirstPage(null, page([entry(9), click(8), click(7)]))
  const both = withOlderPage(first, page([click(6), click(5), entry(4)]))
  expect(linesOf(both).map(({ count = 1 }) => count)).toEqual([1, 4, 1])

  const again = withFirstPage(both, page([entry(11), entry(10), entry(9)]))
  expect(linesOf(again).map(({ count = 1, delta }) => [count, delta])).toEqual([
    [1, 1],
    [1, 1],
    [1, 1],
    [4, 4],
    [1, 1],
  ])
})

test('a folded line keeps its count when the new first page only has a part of it', () => {
  const parts = [8, 7, 6].map(click)
  const long = { ...click(8), count: 10, delta: 10, received: 10, parts }
  const known = withOlderPage(withFirstPage(null, page([entry(9)])), page([long]))
  const lines = linesOf(withFirstPage(known, page([entry(9), click(8)])))
  expect(lines).toMatchObject([{ height: 9 }, { count: 10, delta: 10 }])
})

test('older pages that arrive after the first one was read again leave no gap', () => {
  const start = withFirstPage(null, page([entry(9), entry(8)]))
  const meanwhile = withFirstPage(start, page([entry(11), entry(10)]))
  const joined = withOlderPages(start, [page([entry(7)], false)], meanwhile)
  expect(joined.entries.map(({ height }) => height)).toEqual([11, 10, 9, 8, 7])
  expect(joined.more).toBe(false)
})

test('a minted piece and its payment are one line', () => {
  noteMinted({ pay: idOf(7), piece: idOf(8) })
  const paid = entry(7, { kind: 'sent', delta: -5, what: '' })
  const piece = entry(8, { kind: 'ordinal-in', group: 'ordinal', delta: 0, what: 'Got Harbour Cats #4' })
  const lines = linesOf(withFirstPage(null, page([entry(9), piece, paid])))
  expect(lines.map(({ what, delta }) => [what, delta])).toEqual([
    ['', 1],
    ['Minted Harbour Cats #4', -5],
  ])
  // If the payment is on a later page, the piece has a line of its own.
  expect(linesOf(withFirstPage(null, page([piece]))).map(({ what }) => what)).toEqual(['Got Harbour Cats #4'])
})

test('a payment to or from a swap is named after the swap', () => {
  const swap = {
    id: 'out',
    from: 'BSV',
    to: 'SOL',
    chain: 'sol',
    payTo: 'theirs',
    amount: '1',
    fromAddress: 'mine',
    toAddress: 'mine too',
    createdAt: 0,
    expiresAt: 0,
    paidTxid: idOf(7),
    payoutTxid: 'on the other chain',
    status: 'completed',
    done: true,
  } as const
  keepZortaSwap(swap)
  keepZortaSwap({ ...swap, id: 'in', from: 'SOL', to: 'BSV', paidTxid: 'on the other chain', payoutTxid: idOf(8) })
  // The app closed before it had noted the payment of this swap.
  keepZortaSwap({ ...swap, id: 'cut short', payTo: 'theirs too', paidTxid: null })
  const sent = (height: number, counterparty: string) => entry(height, { kind: 'sent', delta: -5, counterparty })
  const list = page([entry(9), entry(8), sent(7, 'theirs'), sent(6, 'theirs too'), sent(5, 'a friend')])
  const lines = linesOf(withFirstPage(null, list))
  const out = 'Swap from BSV to SOL'
  expect(lines.map(({ what }) => what)).toEqual(['', 'Swap from SOL to BSV', out, out, ''])
})
