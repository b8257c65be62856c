/*
 * Checks that a payment under way outlives a restart through storage alone, and stops counting
 * once the chain's own count has passed its nonce.
 */
import '../../../test/page-in-node.ts'
import { expect, test, vi } from 'vitest'
import { ethereum } from './rpc.ts'
import { postEvm } from './under-way.ts'

test('after the app was closed, a payment under way still reserves its nonce and its money until a block has it', async () => {
  let counted = 0
  vi.stubGlobal('fetch', async (_: string, init: RequestInit) => {
    const { method } = JSON.parse(String(init.body))
    return Response.json({ result: method === 'eth_getTransactionCount' ? `0x${counted}` : '0xhash' })
  })
  const account = { from: '0xown', payee: '0xthem', maxFeePerGas: 1n }
  await postEvm(ethereum, { ...account, raw: '0xraw', hash: '0xhash', nonce: 0n, takes: { coins: 5n, usdc: 7n } })
  // Drops the loaded modules, so the import below starts afresh and can know the payment only from
  // storage.
  vi.resetModules()
  const next = await import('./under-way.ts')
  const look = async () => {
    const taken = await next.takenBefore(ethereum, '0xown')
    const nonce = await next.nextNonce(ethereum, '0xown')
    return { nonce, ...taken(nonce) }
  }
  expect(await look()).toEqual({ nonce: 1n, coins: 5n, usdc: 7n })
  // Now `0n >= 2n` fails in `takenBefore`, so nothing is subtracted any more, though the entry was
  // not dropped.
  counted = 2
  expect(await look()).toEqual({ nonce: 2n, coins: 0n, usdc: 0n })
})
