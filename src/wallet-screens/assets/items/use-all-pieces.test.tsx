/*
 * Checks `useAllPieces` against a fake wallet whose `ordinalsPage` cuts its pages from the same
 * `held` list that `piecesForScreens` shortens. The hook first returns the short list, then reads
 * the rest page by page and adds the pieces of the shown wallets. Both tests make the list once,
 * outside the hook's callback, because the hook stores what it read under that very array.
 */
import { renderHook, waitFor } from '@testing-library/react'
import { expect, test } from 'vitest'
import { pageOfPieces, piecesForScreens } from '#engine/views/screen-pieces.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { samplePiece } from '../../../../test/samples.ts'
import { useAllPieces } from './use-all-pieces.ts'

test('every piece of a huge collection is there once, and only those of the shown wallets', async () => {
  // Multiples of 3 belong to 'other', which leaves 13,334 of the 20,001 pieces to 'mine'.
  // Multiples of 9 have no collection, and they are multiples of 3 as well, so every piece of
  // 'mine' is in 'foxes'.
  const held = Array.from({ length: 20_001 }, (_, n) =>
    samplePiece({
      vout: n,
      sourceId: n % 3 ? 'mine' : 'other',
      map: { name: 'Fox' },
      collectionId: n % 9 ? 'foxes' : null,
    }),
  )
  fakeFacade({ wallet: { ordinalsPage: (name, at, most) => pageOfPieces(held, name, at, most) } })
  const { list, more } = piecesForScreens(held)
  const mine = list.filter(({ sourceId }) => sourceId === 'mine')
  // Shows that the list really was shortened; otherwise the hook would have nothing to add and the
  // test would prove little.
  expect(mine.length).toBeLessThan(4_000)

  const { result } = renderHook(() => useAllPieces(mine, more ?? undefined, ['mine']))
  const all = held.filter(({ sourceId }) => sourceId === 'mine').map(({ outpoint }) => outpoint)
  await waitFor(() => expect(result.current.length).toBe(all.length))
  // The lengths are already equal, so equal sets also rule out a piece that came twice in place of
  // a missing one.
  expect(new Set(result.current.map(({ outpoint }) => outpoint))).toEqual(new Set(all))
})

test('when a second wallet is shown as well, its pieces are added, though the first page is the same', async () => {
  const held = Array.from({ length: 20_001 }, (_, n) =>
    samplePiece({ vout: n, sourceId: n < 15_000 ? 'mine' : 'other', map: { name: 'Fox' }, collectionId: 'foxes' }),
  )
  fakeFacade({ wallet: { ordinalsPage: (name, at, most) => pageOfPieces(held, name, at, most) } })
  const { list, more } = piecesForScreens(held)
  const { result, rerender } = renderHook(({ ids }) => useAllPieces(list, more ?? undefined, ids), {
    initialProps: { ids: ['mine'] },
  })
  await waitFor(() => expect(result.current.length).toBe(15_000))
  rerender({ ids: ['mine', 'other'] })
  // No wait is needed: the first read kept the missing pieces of both wallets, and new ids only
  // change the filter. The 5,001 pieces of 'other' join the 15,000 in the same render.
  expect(result.current.length).toBe(20_001)
})
