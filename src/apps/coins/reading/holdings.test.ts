/*
 * Runs `readHoldings` while the reader answers 503, so that the result is the wallet's own count,
 * and checks which wallets that count includes.
 */
import '../../../../test/page-in-node.ts'
import { afterEach, expect, test } from 'vitest'
import { useRequest } from '#common/request.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY, MAIN_ID, sampleState } from '../../../../test/samples.ts'
import { readHoldings } from './holdings.ts'

/**
 * The test puts here what `useRequest` returned; the hook calls it even after a failed
 * expectation.
 */
let putBack = () => {}
afterEach(() => putBack())

test('coins in a wallet that is only watched do not count as coins that can be sold', async () => {
  putBack = useRequest(async () => new Response(null, { status: 503 }))
  const [source] = sampleState().sources
  if (!source) throw new Error('A wallet.')
  const token = { id: `${'ab'.repeat(32)}_0`, protocol: 'bsv-21', symbol: 'TACO', decimals: 0, address: '1a' } as const
  const state = {
    ...sampleState(),
    sources: [source, { ...source, id: 'friend', kind: 'watch' as const }],
    tokens: [
      { ...token, sourceId: MAIN_ID, amount: '20' },
      { ...token, sourceId: 'friend', amount: '80' },
    ],
  }
  fakeFacade({ wallet: { state, identityAddress: IDENTITY, identities: [] } })
  // Both rows have the same token id, so a sum that ignored `sourceId` would give 20 + 80 = 100.
  expect((await readHoldings()).held.get(token.id)).toBe(20n)
})
