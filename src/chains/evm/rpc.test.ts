import { expect, test } from 'vitest'
import { useRequest } from '#common/request.ts'
import { ethereum, evmFees } from './rpc.ts'

const GWEI = 1_000_000_000n
const hex = (wei: bigint) => `0x${wei.toString(16)}`

test.each([
  [2n * GWEI, 2n * GWEI],
  // A node that lies, or is wrong: the tip is paid in full, whatever the others offer.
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
  expect(fees).toEqual({ maxPriorityFeePerGas: paid, maxFeePerGas: 60n * GWEI + paid })
})
