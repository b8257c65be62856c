// @vitest-environment happy-dom
import { act, cleanup, fireEvent, render, screen, waitFor } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { listCacheClear } from '#common/storage/list-cache.ts'
import type { ActivityEntry, ActivityPage } from '#common/types/activity.ts'
import { holderList } from '#people/holders.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { IDENTITY, sampleState } from '../../../test/samples.ts'
import { ActivityList } from './activity-list.tsx'
import ActivityScreen from './activity-screen.tsx'

let putBack = () => {}
beforeEach(() => {
  putBack = answerRequests(async () => new Response(null, { status: 503 }))
})
afterEach(() => {
  cleanup()
  listCacheClear()
  putBack()
  vi.useRealTimers()
})

const entry = (what: string, height: number): ActivityEntry => ({
  txid: String(height).padStart(64, '0'),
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
  what,
})
const page = (line: ActivityEntry): ActivityPage => ({
  entries: [line],
  more: true,
  cursor: `${line.height}:${line.txid}`,
})

test("an older page of one wallet never joins another's list", async () => {
  let older = (_: ActivityPage) => {}
  fakeFacade({
    wallet: {
      activityPage: (ids, options) =>
        options?.before
          ? new Promise<ActivityPage>((resolve) => {
              older = resolve
            })
          : page(entry(`first of ${ids}`, 9)),
    },
  })
  const { rerender } = render(<ActivityList sourceIds={['ann']} />)
  await screen.findByText('first of ann')
  fireEvent.click(screen.getByRole('button', { name: 'Show older' }))
  rerender(<ActivityList sourceIds={['bob']} />)
  await screen.findByText('first of bob')
  await act(async () => older(page(entry('older of ann', 8))))
  expect(screen.queryByText('older of ann')).toBeNull()

  rerender(<ActivityList sourceIds={['ann']} />)
  expect(screen.getByText('first of ann')).toBeTruthy()
})

test('a list that was read once stays when the chain cannot be read again', async () => {
  const facade = fakeFacade({ wallet: { activityPage: new Error('The network answered 429.') } })
  const { rerender } = render(<ActivityList refreshKey="1" />)
  expect(await screen.findByText(/^Too many requests to the chain right now\./)).toBeTruthy()
  facade.set({ wallet: { activityPage: page(entry('lunch', 9)) } })
  fireEvent.click(screen.getByRole('button', { name: 'Try again' }))
  await screen.findByText('lunch')
  facade.set({ wallet: { activityPage: new Error('The network answered 503.') } })
  rerender(<ActivityList refreshKey="2" />)
  expect(await screen.findByText(/This is the list from last time/)).toBeTruthy()
  expect(screen.getByText('lunch')).toBeTruthy()
})

test('if the user leaves before a slow answer comes, the list is there when they come back', async () => {
  const answers: ((answer: ActivityPage) => void)[] = []
  fakeFacade({ wallet: { activityPage: () => new Promise<ActivityPage>((resolve) => answers.push(resolve)) } })
  const { unmount } = render(<ActivityList />)
  await waitFor(() => expect(answers).toHaveLength(1))
  unmount()
  await act(async () => answers[0]?.(page(entry('lunch', 9))))
  render(<ActivityList />)
  expect(screen.getByText('lunch')).toBeTruthy()
})

test('a list that was empty last time does not say so again before it has been read', async () => {
  const facade = fakeFacade({ wallet: { activityPage: { entries: [], more: false, cursor: null } } })
  const { unmount } = render(<ActivityList />)
  await screen.findByText(/^Nothing yet/)
  unmount()
  facade.set({ wallet: { activityPage: page(entry('lunch', 9)) } })
  render(<ActivityList />)
  expect(screen.queryByText(/^Nothing yet/)).toBeNull()
  await screen.findByText('lunch')
})

test.each([true, false])(
  'an older list says that the newest payments are being read (compact: %s)',
  async (compact) => {
    vi.useFakeTimers()
    const facade = fakeFacade({ wallet: { activityPage: page(entry('lunch', 9)) } })
    const { rerender } = render(<ActivityList compact={compact} refreshKey="1" />)
    await act(async () => {})
    let answer = (_: ActivityPage) => {}
    facade.set({
      wallet: {
        activityPage: () =>
          new Promise<ActivityPage>((resolve) => {
            answer = resolve
          }),
      },
    })
    rerender(<ActivityList compact={compact} refreshKey="2" />)
    const said = () => screen.queryByText('Reading the newest…') !== null
    expect([screen.getByText('lunch') !== null, said()]).toEqual([true, false])
    await act(async () => void (await vi.advanceTimersByTimeAsync(1_000)))
    expect(said()).toBe(true)
    await act(async () => answer(page(entry('dinner', 10))))
    expect([screen.getByText('dinner') !== null, said()]).toEqual([true, false])
  },
)

test('nobody can send money under the name of another person whom the same payment pays', async () => {
  const stop = answerRequests(async () => Response.json({ faces: [{ a: IDENTITY.address, n: 'Mira' }] }))
  const paid = { ...entry('Received', 9), counterparty: IDENTITY.address }
  const sent = { ...entry('Sent', 8), kind: 'sent' as const, delta: -1, counterparty: IDENTITY.address }
  fakeFacade({ wallet: { activityPage: { ...page(paid), entries: [paid, sent] } } })
  render(<ActivityList />)
  await screen.findByText('Mira')
  const [first, second] = screen.getAllByRole('listitem').map(({ textContent }) => textContent)
  expect([first, second]).toEqual([expect.stringMatching(/^Received/), expect.stringMatching(/^M?Mira/)])
  fireEvent.click(screen.getByText('Received'))
  expect(screen.getByRole('dialog').textContent).not.toContain('Mira')
  stop()
})

test('a stranger with the name of a friend has another number or address in the details', async () => {
  const stop = answerRequests(async () => Response.json({ faces: [{ a: IDENTITY.address, n: 'Mira' }] }))
  const paid = { ...entry('Received', 9), who: { name: '', address: IDENTITY.address } }
  fakeFacade({ wallet: { activityPage: page(paid) } })
  render(<ActivityList />)
  fireEvent.click(await screen.findByText('Mira'))
  expect(screen.getByRole('dialog').textContent).toContain(`Mira, ${IDENTITY.address.slice(0, 6)}…`)
  stop()
})

test('the details of a payment have all numbers of a person, since friends may know them by any of these', async () => {
  const holders = [1041, 41].map((n) => ({ n, at: IDENTITY.address, ids: [] }))
  const stop = answerRequests(async () => Response.json({ faces: [{ a: IDENTITY.address, n: 'Mira' }], holders }))
  await holderList.load(true)
  fakeFacade({
    wallet: { activityPage: page({ ...entry('Received', 9), who: { name: '', address: IDENTITY.address } }) },
  })
  render(<ActivityList />)
  fireEvent.click(await screen.findByText('Mira'))
  expect(screen.getByRole('dialog').textContent).toContain('Mira, #41 #1041')
  stop()
})

test('the details of money paid ahead for clicks do not name the person who got a small tip with it', async () => {
  const stop = answerRequests(async () => Response.json({ faces: [{ a: IDENTITY.address, n: 'Mira' }] }))
  const tipped = { kind: 'sent', delta: -1, counterparty: IDENTITY.address } as const
  const clicks = { ...entry('Paid ahead for clicks', 8), ...tipped, group: 'record' as const }
  fakeFacade({ wallet: { activityPage: { ...page(clicks), entries: [{ ...entry('Sent', 9), ...tipped }, clicks] } } })
  render(<ActivityList />)
  await screen.findByText('Mira')
  fireEvent.click(screen.getByText('Paid ahead for clicks'))
  expect(screen.getByRole('dialog').textContent).not.toMatch(/Mira|Address/)
  stop()
})

test.each([
  ['a tip', 'Tipped'],
  ['a payment at a site, with a public note', 'Wrote a note record'],
  ["a payment at a site, with its builders' share", 'Wrote a radius record'],
])('the details of %s have the address of whoever got it', async (_, what) => {
  const paid = { ...entry(what, 8), kind: 'sent', delta: -950, counterparty: IDENTITY.address } as const
  fakeFacade({ wallet: { activityPage: page({ ...paid, group: 'record' }) } })
  render(<ActivityList />)
  fireEvent.click(await screen.findByText(what))
  expect(screen.getByRole('dialog').textContent).toContain('Address')
})

test('a token that is counted after the money is no longer doubted in the open history', async () => {
  const token = { ...entry('Got 5 GOLD', 9), group: 'token' as const }
  const facade = fakeFacade({ wallet: { activityPage: page({ ...token, detail: 'not among your tokens now' }) } })
  const state = sampleState()
  const { rerender } = render(<ActivityScreen wallet={{ ...state, tokens: [] }} />)
  await screen.findByText(/not among your tokens now/)
  facade.set({ wallet: { activityPage: page(token) } })
  rerender(<ActivityScreen wallet={state} />)
  await waitFor(() => expect(screen.queryByText(/not among your tokens now/)).toBeNull())
})

test('on the home, a folded line opens its newest payment with its own amount', async () => {
  const parts = [9, 8].map((height) => ({ ...entry('A click paid you', height), delta: 700 }))
  const run = { ...entry('2 clicks paid you', 9), delta: 1400, count: 2, parts }
  fakeFacade({ wallet: { activityPage: page(run) } })
  render(<ActivityList compact />)
  fireEvent.click(await screen.findByText('2 clicks paid you'))
  expect(screen.getByRole('dialog').textContent).toContain('0.000007')
})

test('after "Show older" was pressed by keyboard, the focus is on the first older line', async () => {
  fakeFacade({
    wallet: {
      activityPage: (_, options) =>
        options?.before ? { ...page(entry('last year', 8)), more: false } : page(entry('lunch', 9)),
    },
  })
  render(<ActivityList />)
  const button = await screen.findByRole('button', { name: 'Show older' })
  button.focus()
  fireEvent.click(button)
  await screen.findByText('last year')
  expect(document.activeElement?.textContent).toContain('last year')
})
