// A payment that a node took is in no block yet. The node may forget it, and one that another phone made from the same phrase may take
// its place: it is handed over until a block has it, and its payer hears when that will never be.
import { pause } from '#common/clock.ts'
import { announce } from '#common/events.ts'
import { pick } from '#common/json.ts'
import { shortId } from '#common/texts/short-text.ts'
import { call, submit } from '../send/json-rpc.ts'
import { isReplaced } from '../send/taken.ts'
import { type EvmNetwork, isSpentEvm, postEvm, type SignedPayment, takenByEvm } from './rpc.ts'

const LOOK_MS = 15_000
const LOOKS = 240
/** An endpoint that is behind may count the account's payments, and not know them all. */
const SURE_AFTER = 3

/** Whether any endpoint has it: one may keep no receipts, or be behind, and who is told to send it again pays twice. */
async function isKnown(network: EvmNetwork, { hash }: SignedPayment): Promise<boolean> {
  const askAt = (url: string) =>
    call({ ...network, endpoints: () => [url] }, 'eth_getTransactionByHash', [hash]).catch(() => null)
  return (await Promise.all(network.endpoints().map(askAt))).some(Boolean)
}

/** Gives the payment to the network, and goes on looking after it. */
export async function postFollowed(network: EvmNetwork, signed: SignedPayment): Promise<string> {
  const id = await postEvm(network, signed)
  void follow(network, signed)
  return id
}

async function follow(network: EvmNetwork, signed: SignedPayment): Promise<void> {
  const tell = (why: string) =>
    announce('quenrix:told', {
      tone: 'bad',
      text: `Your payment to ${shortId(signed.payee)} on ${network.name} ${why}`,
    })
  let misses = 0
  for (let looks = 0; looks < LOOKS; looks++) {
    await pause(LOOK_MS)
    const isSpent = await isSpentEvm(network, signed).catch(() => null)
    const receipt = await call(network, 'eth_getTransactionReceipt', [signed.hash]).catch(() => undefined)
    if (pick(receipt, 'status') === '0x0') return tell('failed there: only the fee is gone.')
    if (receipt) return
    if (isSpent === null || receipt === undefined) continue
    misses = isSpent && !(await isKnown(network, signed)) ? misses + 1 : 0
    if (misses === SURE_AFTER)
      return tell('did not go after all: another one, perhaps from another phone, took its place. Send it again.')
    if (!isSpent && !isReplaced(takenByEvm(network, signed), signed))
      await submit(network, 'eth_sendRawTransaction', [signed.raw]).catch(() => {})
  }
  tell('may be in no block yet. Look at it on an explorer before you send it again.')
}
