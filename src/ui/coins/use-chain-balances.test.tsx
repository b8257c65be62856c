// @vitest-environment happy-dom
import { act, renderHook } from '@testing-library/react'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { useRequest } from '#common/request.ts'
import type { ChainAddresses, ChainBalances, ChainsGroup } from '#common/types/facade-services.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { useChainBalances } from './use-chain-balances.ts'

let restore = () => {}
beforeEach(() => {
  vi.useFakeTimers()
  restore = useRequest(async () => new Response('{}', { status: 503 }))
})
afterEach(() => {
  restore()
  vi.useRealTimers()
})

const of = (sourceId: string): ChainAddresses => ({
  sourceId,
  sol: `sol of ${sourceId}`,
  evm: null,
  bells: null,
  saito: null,
})
const holding = (sol: string) => ({ sol }) as ChainBalances

test('a switch to another wallet clears the balances of the last one', async () => {
  let accounts = async () => of('a')
  const facade = fakeFacade({ chains: { accounts: () => accounts(), balances: holding('1') } })
  const { result, rerender } = renderHook(({ key }) => useChainBalances(key), { initialProps: { key: 'a:0' } })
  await act(async () => {})
  expect(result.current).toMatchObject({ accounts: { sourceId: 'a' }, balances: { sol: '1' }, tokens: { sol: null } })

  let answer = (_: ChainAddresses) => {}
  accounts = () =>
    new Promise((resolve) => {
      answer = resolve
    })
  rerender({ key: 'b:0' })
  await act(async () => {})
  expect([result.current.accounts, result.current.balances]).toEqual([null, null])
  facade.set({ chains: { balances: holding('2') } })
  await act(async () => answer(of('b')))
  expect(result.current).toMatchObject({ accounts: { sourceId: 'b' }, balances: { sol: '2' } })

  facade.set({ chains: { balances: new Error('No network.') } })
  act(() => result.current.reload())
  await act(async () => answer(of('b')))
  expect(result.current.balances).toMatchObject({ sol: '2' })
})

test('the balance on one chain is shown at once, even if other chains have not answered', async () => {
  let end = (_: ChainBalances) => {}
  const balances: ChainsGroup['balances'] = (tell) => {
    tell?.('sol', '2')
    return new Promise((resolve) => {
      end = resolve
    })
  }
  fakeFacade({ chains: { accounts: of('a'), balances } })
  const { result } = renderHook(() => useChainBalances('a:0'))
  await act(async () => {})
  expect(result.current.balances).toEqual({ sol: '2' })
  await act(async () => end({ sol: '2', eth: null } as ChainBalances))
  expect(result.current).toMatchObject({ balances: { sol: '2', eth: null }, silent: ['eth'] })
})

test('if a chain does not answer, its last balance stays until the next try', async () => {
  const facade = fakeFacade({ chains: { accounts: of('a'), balances: holding('1') } })
  const { result, rerender } = renderHook(({ key }) => useChainBalances(key), { initialProps: { key: 'a:0' } })
  await act(async () => {})
  facade.set({ chains: { balances: { ...holding('1'), sol: null } } })
  await act(async () => rerender({ key: 'a:1' }))
  expect(result.current).toMatchObject({ balances: { sol: '1' }, silent: ['sol'] })
  facade.set({ chains: { balances: holding('3') } })
  await act(async () => void (await vi.advanceTimersByTimeAsync(20_000)))
  expect(result.current).toMatchObject({ balances: { sol: '3' }, silent: [] })
})

test('prices follow the market while the page is open, and disappear when they are too old', async () => {
  let usd: number | null = 150
  restore()
  restore = useRequest(async (url) =>
    url.includes('/simple/price') && usd ? Response.json({ solana: { usd } }) : new Response('{}', { status: 503 }),
  )
  fakeFacade({ chains: { accounts: of('a'), balances: holding('1') } })
  const { result } = renderHook(() => useChainBalances('a:0'))
  const minutes = (count: number) => act(async () => void (await vi.advanceTimersByTimeAsync(count * 60_000)))
  await act(async () => {})
  expect(result.current.prices.sol).toBe(150)
  usd = 100
  await minutes(6)
  expect(result.current.prices.sol).toBe(100)
  usd = null
  await minutes(30)
  expect(result.current.prices.sol).toBe(100)
  await minutes(60)
  expect(result.current.prices.sol).toBeUndefined()
})

test('the long lists of tokens are read every five minutes, but after one if a chain did not answer', async () => {
  let status = 503
  let lists = 0
  restore()
  restore = useRequest(async (url) => {
    const isList = url.endsWith('/token-balances')
    if (isList) lists++
    return Response.json(isList ? [] : { tokens: [], universe: [] }, { status })
  })
  fakeFacade({ chains: { accounts: { ...of('a'), sol: null, evm: '0xa' } } })
  renderHook(() => useChainBalances('a:0'))
  const seconds = (count: number) => act(async () => void (await vi.advanceTimersByTimeAsync(count * 1000)))
  await seconds(1)
  status = 200
  const read: number[] = []
  for (const wait of [50, 15, 270, 40]) {
    await seconds(wait)
    read.push(lists)
  }
  expect(read).toEqual([1, 2, 2, 3])
})

test.each([
  ['coins', of('a')],
  ['tokens', { ...of('a'), sol: null, evm: '0xa' }],
])('a chain that does not answer about %s is not asked again while the page is hidden', async (_, accounts) => {
  const ask = vi.fn(async () => new Response('{}', { status: 503 }))
  restore()
  restore = useRequest(ask)
  const facade = fakeFacade({ chains: { accounts, balances: { ...holding('1'), sol: null } } })
  renderHook(() => useChainBalances('a:0'))
  const asked = () => ask.mock.calls.length + facade.argsOf('chains.balances').length
  await act(async () => void (await vi.advanceTimersByTimeAsync(1000)))
  const before = asked()
  const hidden = vi.spyOn(document, 'hidden', 'get').mockReturnValue(true)
  await act(async () => void (await vi.advanceTimersByTimeAsync(200_000)))
  expect(asked()).toBe(before)
  hidden.mockReturnValue(false)
  await act(async () => void document.dispatchEvent(new Event('visibilitychange')))
  expect(asked()).toBeGreaterThan(before)
})

test('if the addresses on other chains cannot be read, they are asked for again after 2, 4, 8 … 60 seconds', async () => {
  const facade = fakeFacade({ chains: { accounts: new Error('Not yet.') } })
  renderHook(() => useChainBalances('a:0'))
  const waits: number[] = []
  for (let second = 0, last = 0; waits.length < 7; second++) {
    await act(async () => void (await vi.advanceTimersByTimeAsync(1000)))
    if (facade.argsOf('chains.accounts').length < waits.length + 2) continue
    waits.push(second + 1 - last)
    last = second + 1
  }
  expect(waits).toEqual([2, 4, 8, 16, 32, 60, 60])
})
