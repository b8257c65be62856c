/*
 * Runs usePieces against a fake wallet and replaced request answers, to check that what was loaded
 * earlier does not outlive a change of identity or the sale of a piece. Both tests go through the
 * same steps: set what the wallet answers, render the hook, wait for the first result, change the
 * answers, then announce an event. The event is needed because changing the facade alone does not
 * make the hook read again.
 */
import { act, cleanup, renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { announce } from '#common/events.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import type { Piece } from '#common/types/wallet.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY, newWalletState, sampleState } from '../../../../test/samples.ts'
import { usePieces } from './use-pieces.ts'

/**
 * Starts as a function that does nothing, so afterEach can call it even if a test fails before
 * replacing the requests.
 */
let putBack = () => {}
afterEach(() => {
  cleanup()
  putBack()
})

test("after switching identities, the earlier one's memes are not shown, even if the new one's cannot be read", async () => {
  const memes = [{ outpoint: `${'a'.repeat(64)}_0`, title: 'Frog' }]
  // Only the first address gets memes. The 503 for the second means its read never sets a list, so
  // the list can only become empty because the hook clears it when the address changes.
  putBack = answerRequests(async (url) =>
    url.endsWith('/1Ann') ? Response.json({ memes }) : new Response('', { status: 503 }),
  )
  const wallet = (address: string) => ({ wallet: { state: newWalletState(), identityAddress: { pub: '02', address } } })
  const facade = fakeFacade(wallet('1Ann'))
  const { result } = renderHook(usePieces)
  await waitFor(() => expect(result.current.items.map(({ name }) => name)).toEqual(['Frog']))
  facade.set(wallet('1Bob'))
  await act(async () => announce('quenrix:signer'))
  await waitFor(() => expect(result.current.address).toBe('1Bob'))
  expect(result.current.items).toEqual([])
})

test('a piece of a big collection that was sold after it was loaded leaves the list', async () => {
  putBack = answerRequests(async () => new Response('', { status: 503 }))
  const [sample] = sampleState().ordinals
  if (!sample) throw new Error('The sample wallet holds no pieces.')
  // Each outpoint begins with its own digit, so the first character of a key is enough to tell the
  // pieces apart at the end.
  const cats = ['a', 'b', 'c'].map((digit) => ({
    ...sample,
    outpoint: `${digit.repeat(64)}_0`,
    origin: `${digit.repeat(64)}_0`,
    collectionId: 'cats',
  }))
  const state = (more: number) => newWalletState({ ordinalsMore: { cats: more } })
  const wallet = {
    state: state(3),
    identityAddress: IDENTITY,
    ordinalsPage: new Error('Try again.') as Error | Piece[],
  }
  const facade = fakeFacade({ wallet })
  const { result } = renderHook(usePieces)
  await waitFor(() => expect(result.current.leftOf('cats')).toBe(3))
  // loadMore does not catch the wallet's error, so the caller sees it and nothing is added to the
  // list.
  await expect(result.current.loadMore('cats')).rejects.toThrow('Try again.')
  facade.set({ wallet: { ordinalsPage: (_, offset = 0) => cats.slice(offset) } })
  await act(() => result.current.loadMore('cats'))
  expect([result.current.items.length, result.current.leftOf('cats')]).toEqual([3, 0])
  // Piece a is now gone. The new state makes the hook read its three loaded pieces again as one
  // page from offset 0, and that page, b and c, replaces the old list.
  facade.set({ wallet: { ordinalsPage: (_, offset = 0) => cats.slice(1).slice(offset) } })
  await act(async () => announce('quenrix:wallet-changed', state(2)))
  await waitFor(() => expect(result.current.items.map(({ key }) => key[0])).toEqual(['b', 'c']), { timeout: 2_000 })
})
