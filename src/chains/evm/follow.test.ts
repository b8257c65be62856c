import '../../../test/page-in-node.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { listen } from '#common/events.ts'
import { hosts } from '#common/hosts.ts'
import { useRequest } from '#common/request.ts'
import { followPayments } from './follow.ts'
import { type PaymentUnderWay, underWay } from './under-way.ts'

const LOOK_MS = 15_000
const MINUTE_MS = 60_000

/**
 * What the nodes say about the payment, whose nonce is 2. `counted` is how many of the account's payments are in
 * blocks.
 */
interface Said {
  counted: number
  receipt?: object | null
  transaction?: object | null
}
const BEHIND: Said = { counted: 1, transaction: {} }
const FAILED: Said = { counted: 3, receipt: { status: '0x0' }, transaction: { blockNumber: '0x9' } }
const REPLACED: Said = { counted: 3, transaction: null }

/** No node knows of the payment yet, but it may still go through. */
const NOTHING: Said = { counted: 0 }

let said: Said
/** What all nodes except the first one say. If not set, they say the same as the first one. */
let othersSay: Said | undefined
let told: string[] = []
let ends: (() => void)[] = []

const payment = (): PaymentUnderWay => ({
  network: 'Ethereum',
  from: '0xown',
  payee: `0x${'b'.repeat(40)}`,
  raw: '0xraw',
  hash: '0xhash',
  nonce: '2',
  coins: '1',
  usdc: '0',
  at: Date.now() - 16 * MINUTE_MS,
})

beforeEach(async () => {
  vi.useFakeTimers()
  told = []
  othersSay = undefined
  const restore = useRequest(async (url, init) => {
    const { method } = JSON.parse(String(init?.body))
    const { counted, receipt = null, transaction = null } = (url !== hosts.ethereum[0] && othersSay) || said
    const answers: Record<string, unknown> = {
      eth_getTransactionCount: `0x${counted}`,
      eth_getTransactionReceipt: receipt,
      eth_getTransactionByHash: transaction,
    }
    return Response.json({ result: answers[method] ?? null })
  })
  underWay.add(payment())
  ends = [restore, listen('quenrix:told', ({ text }) => told.push(text)), followPayments()]
  // Let the first look pass: it comes without a pause.
  await hear(NOTHING, 0)
})
afterEach(() => {
  for (const end of ends) end()
  underWay.drop(() => true)
  vi.useRealTimers()
})

/** Sets what the nodes answer, and lets this many looks pass. */
async function hear(answers: Said, looks: number): Promise<void> {
  said = answers
  await vi.advanceTimersByTimeAsync(looks * LOOK_MS)
}

test.each([
  ['fails', FAILED, /failed: only the fee is gone/],
  ['is replaced', REPLACED, /did not go out after all/],
])('a user who was told that a payment waits for an earlier one is also told if it %s', async (_, end, news) => {
  await hear(BEHIND, 10)
  expect(told).toEqual([expect.stringMatching(/is waiting for an earlier payment/)])
  await hear(end, 3)
  expect(told.slice(1)).toEqual([expect.stringMatching(news)])
  expect(underWay.all()).toEqual([])
})

test('nobody is told to pay again after a single look, whatever the looks before it said', async () => {
  await hear(BEHIND, 2)
  await hear(REPLACED, 1)
  expect(told).toEqual([])
})

test.each([
  ['failed', FAILED],
  ['was replaced', REPLACED],
])('nobody is told that a payment %s because a single node says so', async (_, lie) => {
  othersSay = NOTHING
  await hear(lie, 170)
  expect(told).toEqual([])
  // An hour after the payment, its payer is told to look.
  await hear(lie, 10)
  expect(told).toEqual([expect.stringMatching(/may not have gone out/)])
  expect(underWay.all()).toEqual([])
})

test('a payment that is followed again takes three more looks before the user is told anything', async () => {
  await hear(REPLACED, 3)
  expect(told).toHaveLength(1)
  underWay.add(payment())
  await hear(REPLACED, 1)
  expect(told).toHaveLength(1)
  await hear(REPLACED, 2)
  expect(told).toHaveLength(2)
})

test('a payment that failed is not taken for one that arrived while its receipt cannot be read', async () => {
  await hear({ ...FAILED, receipt: null }, 1)
  await hear(FAILED, 3)
  expect(told).toEqual([expect.stringMatching(/failed/)])
})

test('a payment in a block is no longer followed if the nodes keep no receipts', async () => {
  await hear({ ...FAILED, receipt: null }, 3)
  expect(underWay.all()).toEqual([])
  expect(told).toEqual([])
})

test('a payment is still followed while one node has it in a block and another still has it waiting', async () => {
  othersSay = { counted: 3, transaction: {} }
  await hear(FAILED, 5)
  expect(underWay.all()).toHaveLength(1)
  othersSay = undefined
  await hear(FAILED, 3)
  expect(told).toEqual([expect.stringMatching(/failed/)])
})
