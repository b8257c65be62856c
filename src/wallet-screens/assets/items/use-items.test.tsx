// @vitest-environment happy-dom
import { renderHook, waitFor } from '@testing-library/react'
import { afterEach, expect, test } from 'vitest'
import { pause } from '#common/clock.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY, samplePiece } from '../../../../test/samples.ts'
import { useItems } from './use-items.ts'

let putBack = () => {}
// The arrow function looks up `putBack` when a test ends. Passing `putBack` itself would register
// the empty function it holds now, and the replaced request handler would stay.
afterEach(() => putBack())

test('pieces that the reader gave no answer about are asked about again when the screen opens again', async () => {
  fakeFacade({ wallet: { identityAddress: IDENTITY } })
  const outpoint = `${'a'.repeat(64)}_0`
  // Without a name and a collection the piece counts as a possible user number, so its address is
  // among those the reader is asked about.
  const nameless = { name: null, collectionId: null, collectionName: null, map: null, mintNumber: null, attributes: [] }
  // Both openings must share this one array, since the answers are remembered by the array and not
  // by its contents.
  const pieces = [samplePiece({ ...nameless, outpoint, origin: outpoint })]
  const wallets = { nameOf: () => 'Mine' } as unknown as Parameters<typeof useItems>[2]
  const open = () => renderHook(() => useItems(pieces, [], wallets, undefined))
  let isSilent = true
  putBack = answerRequests(async (url) => {
    if (!url.includes('/api/wallet/')) return Response.json({ verdicts: {} })
    return isSilent ? Response.json({}, { status: 503 }) : Response.json({ movable: [{ outpoint, number: 9 }] })
  })
  const first = open()
  // Wait until all questions to the reader have ended.
  await pause(100)
  first.unmount()
  // The first round ended with an unanswered question, so the list was not marked as answered.
  // Mounting again therefore asks again, and this time number 9 arrives.
  isSilent = false
  const second = open()
  await waitFor(() => expect(second.result.current.ordinals[0]?.name).toBe('User Number 9'))
})
