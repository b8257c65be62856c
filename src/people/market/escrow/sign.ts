// Signs for the money in an escrow. It can move when two of the three agree: buyer, seller and arbiter.
import { escrowMove } from '#chain/seats/escrow-move.ts'
import { isOutpoint, splitOutpoint } from '#chain/tx/outpoint.ts'
import { Failure } from '#common/errors.ts'
import { count, like, MISFIT, maybe, record, text, words } from '#common/shape.ts'
import { bodyOf, jsonPost, type ReaderAnswer, readerAnswer, refusalOf } from '#reader/answer.ts'
import { sidesOf } from '../on-chain.ts'
import { learnName } from './key-names.ts'

/** "release" pays the seller, "refund" pays the buyer back. */
export type Outcome = 'release' | 'refund'

const State = record({ state: words })
const Held = record({
  outpoint: (value: unknown) => (isOutpoint(value) ? value : MISFIT),
  script: like(/^(?:[0-9a-f]{2})+$/i),
  sats: count,
  fee: count,
  keyID: text,
  seller: text,
  buyer: text,
  roots: record({ buyerRoot: text, sellerRoot: text, arbiterRoot: text }),
})

/** The largest fee for the miners, in satoshis. A higher one would waste the money of buyer or seller. */
const FEE_MAX = 1_000

const refusal = (answer: ReaderAnswer) => refusalOf(answer, `the reader said ${answer.status}`)

export interface Signed {
  /** Whether the money has left the escrow. If not, a second party still has to sign. */
  moved: boolean
  text: string
}

/** Signs to release or refund an escrow. If `payeeOf` is set, only signs if the money goes to that address. */
export async function escrowSign(order: string, outcome: Outcome, payeeOf?: string): Promise<Signed> {
  const path = `/api/escrow/${order}`
  const answer = await readerAnswer(path)
  if (!answer.ok || answer.body.error) throw refusal(answer)
  const { state } = bodyOf(answer, State)
  if (state !== 'held') return { moved: true, text: `This escrow was already ${state}.` }

  const escrow = bodyOf(answer, Held)
  const me = await window.quenrix.wallet.identityAddress()
  const role = (['buyer', 'seller', 'arbiter'] as const).find((one) => escrow.roots[`${one}Root`] === me.pub)
  const payee = outcome === 'release' ? escrow.seller : escrow.buyer
  // Only sign if the money comes from this order, and goes to its buyer or seller.
  const sides = await sidesOf(order)
  if (
    splitOutpoint(escrow.outpoint).txid !== order ||
    escrow.fee > FEE_MAX ||
    payee !== (outcome === 'release' ? sides.seller : sides.buyer) ||
    (payeeOf && payee !== payeeOf)
  )
    throw new Failure('refused', 'The network would send this money to somebody else, so nothing was signed.')
  learnName(escrow.keyID, escrow.script, sides.order, sides.keys)
  const { hash } = escrowMove(escrow, payee)
  const { sig } = await window.quenrix.wallet.escrowSign({ hash: [...hash], keyID: escrow.keyID })
  if (!role) throw new Failure('refused', 'Only the buyer, the seller or the arbiter signs this escrow.')

  const told = await readerAnswer(`${path}/sign`, jsonPost({ outcome, role, sig: `${sig}41` }))
  if (!told.ok) throw refusal(told)
  const { done } = bodyOf(told, record({ done: maybe(words) }))
  if (done) return { moved: true, text: done === 'release' ? 'Released to the seller.' : 'Refunded to the buyer.' }
  return { moved: false, text: `Your ${outcome} is signed; it moves when the other side signs too.` }
}
