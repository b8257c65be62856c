/*
 * Checks the limits on what a payer can be charged: the tip, the reserve of gas and the most gas
 * for a contract. Each test swaps the network for canned answers through `useRequest`, and puts it
 * back even if the call fails, so that later tests don't get them.
 */
import { expect, test } from 'vitest'
import { useRequest } from '#common/request.ts'
import { ethereum, evmFees, transferGas } from './rpc.ts'

const GWEI = 1_000_000_000n
const hex = (wei: bigint) => `0x${wei.toString(16)}`

test.each([
  [2n * GWEI, 2n * GWEI],
  // A node that lies or is wrong may name a huge tip. Without a limit, all of it would be paid.
  [10n ** 14n, 50n * GWEI],
])('a tip of %d wei that a node names is paid as %d', async (named, paid) => {
  const results: Record<string, unknown> = {
    eth_getBlockByNumber: { baseFeePerGas: hex(30n * GWEI) },
    eth_maxPriorityFeePerGas: hex(named),
  }
  const putBack = useRequest(async (_, init) =>
    Response.json({ result: results[JSON.parse(String(init?.body)).method] }),
  )
  const fees = await evmFees(ethereum).finally(putBack)
  // Twice the base fee of 30 gwei plus the tip: 62 gwei in the first case, 110 in the second.
  expect(fees).toEqual({ maxPriorityFeePerGas: paid, maxFeePerGas: 60n * GWEI + paid })
})

// Only gas above 21,000 gets a fifth more: 30,000 becomes 36,000.
test.each([
  ['a wallet', 21_000n, 21_000n],
  ['a contract, which may need more by then', 30_000n, 36_000n],
])('%s, for which a node counts %d gas, is paid with %d', async (_, counted, paid) => {
  const putBack = useRequest(async () => Response.json({ result: hex(counted) }))
  expect(await transferGas(ethereum, '0xown', '0xthem', 1n).finally(putBack)).toBe(paid)
})

test('a payee whose contract uses up gas for itself is not paid', async () => {
  // Far above the limit of 500,000 gas.
  const putBack = useRequest(async () => Response.json({ result: hex(16_000_000n) }))
  await expect(transferGas(ethereum, '0xown', '0xthem', 1n).finally(putBack)).rejects.toThrow('a very high fee')
})
