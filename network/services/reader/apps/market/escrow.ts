// The escrow: money under three keys, which moves when two of them agree.
import { UnlockingScript } from '@bsv/sdk'
import { verifyHash } from '#chain/keys/curve.ts'
import { OP } from '#chain/scripts/opcodes.ts'
import { addressOfP2pkh } from '#chain/scripts/p2pkh.ts'
import { writeScript } from '#chain/scripts/write.ts'
import { escrowKey } from '#chain/seats/escrow-lock.ts'
import { escrowMove } from '#chain/seats/escrow-move.ts'
import { escrowSignFor } from '#chain/seats/signers.ts'
import { fromHex, toHex } from '#common/bytes.ts'
import { type Call, Refused, recordIn } from '../../../../service.ts'
import type { World } from '../../../../world.ts'
import { HOUSE_KEY } from '../../house.ts'
import { genuineRecords } from '../../records/index.ts'
import type { MarketDesk, Outcome } from './desk.ts'
import { type Order, ordersOf, statusOf } from './orders.ts'
import { ARBITER_ROOT } from './quotes.ts'

/** What the miners get for a move, in satoshis. */
const FEE = 60
/** In the order of their keys in the lock. */
const ROLES = ['buyer', 'seller', 'arbiter'] as const
type Role = (typeof ROLES)[number]

function heldFor(desk: MarketDesk, { txid, escrow, quote, nonce, buyer, seller }: Order) {
  if (!escrow) throw new Refused(404, { error: 'That order has no escrow.' })
  // The state is not stored anywhere but read from the chain: while nothing spends the escrow
  // there is no script here, and the money is held. Once spent, the first output tells who was
  // paid, and anyone but the seller counts as a refund.
  const to = escrow.spentBy?.tx.outputs[0]?.script
  const state = to === undefined ? 'held' : addressOfP2pkh(to) === seller ? 'released' : 'refunded'
  return {
    state,
    outpoint: `${txid}_${escrow.vout}`,
    script: toHex(escrow.script),
    sats: escrow.satoshis,
    fee: FEE,
    keyID: desk.escrowName(nonce),
    seller,
    buyer,
    roots: { buyerRoot: quote.buyerPub, sellerRoot: quote.sellerPub, arbiterRoot: ARBITER_ROOT },
  }
}

/** Keeps a signature if it is valid, and moves the money once there are two. */
function take(world: World, desk: MarketDesk, order: Order, role: Role, outcome: Outcome, sig: string): object {
  const held = heldFor(desk, order)
  // The move is built again from the order, so all signers must have signed this very transaction.
  // A release pays the seller, a refund the buyer.
  const { transaction, hash } = escrowMove(held, outcome === 'release' ? held.seller : held.buyer)
  const der = fromHex(sig)
  // Derived from the root of the role that was claimed, so a buyer's signature handed in as the
  // seller's is refused.
  const key = escrowKey(held.roots[`${role}Root`], held.keyID)
  // The signature must end in the byte 0x41, which is cut off before the check because it is not
  // part of the DER form.
  if (der.at(-1) !== 0x41 || !verifyHash(key, hash, der.slice(0, -1)))
    throw new Refused(400, { error: 'That signature does not move this escrow.' })
  // Signatures are gathered per outcome. A buyer's for a refund and a seller's for a release are
  // one each, and move nothing.
  const name = `${order.txid} ${outcome}`
  const signatures = desk.signatures.get(name) ?? new Map<string, string>()
  // Kept by role, so somebody who signs twice replaces their signature and does not count as two.
  desk.signatures.set(name, signatures.set(role, sig))
  // Taken in the order of the roles, not of arrival, because a multisig check needs signatures in
  // the order of the keys. If the arbiter signs before the buyer, the buyer's still comes first.
  const two = ROLES.flatMap((one) => signatures.get(one) ?? []).slice(0, 2)
  if (two.length < 2) return {}
  const [input] = transaction.inputs
  // The leading OP.FALSE fills the extra item that a multisig check takes off the stack.
  if (input) input.unlockingScript = UnlockingScript.fromHex(toHex(writeScript(OP.FALSE, ...two.map(fromHex))))
  world.main.accept(transaction.toUint8Array())
  return { done: outcome }
}

/** Signs for the arbiter in every disputed order that it has decided. */
export function arbitrate(world: World, desk: MarketDesk): void {
  // The arbiter's signature is one of the two, so the money moves here only if the buyer or the
  // seller has signed for the same outcome. Otherwise the signature waits in the desk, and a later
  // run just replaces it.
  for (const order of ordersOf(world, desk)) {
    const outcome = desk.verdicts.get(order.txid)
    // Leaves alone what is undecided, has no escrow, is already spent or is not in dispute.
    if (!outcome || !order.escrow || order.escrow.spentBy || statusOf(world, order) !== 'disputed') continue
    const held = heldFor(desk, order)
    // Must be built from the same recipient as in take(), or the hashes differ and the signature
    // is refused.
    const { hash } = escrowMove(held, outcome === 'release' ? held.seller : held.buyer)
    const { sig } = escrowSignFor({ identityRootKey: () => HOUSE_KEY }, { hash: [...hash], keyID: held.keyID })
    take(world, desk, order, 'arbiter', outcome, `${sig}41`)
  }
}

export function escrowRoutes(world: World, desk: MarketDesk) {
  const orderIn = ({ part }: Call): Order => {
    const order = ordersOf(world, desk).find(({ txid }) => txid === part('txid'))
    if (!order) throw new Refused(404, { error: 'The network does not know that order yet.' })
    return order
  }
  /** What went wrong, in the words of the latest complaint. */
  const whyOf = (order: Order): string =>
    String(
      genuineRecords(world.main, 'morvik-dispute').findLast(({ record }) => record.order === order.txid)?.record.body,
    )
  return {
    'GET /api/escrow/disputes': () => ({
      disputes: ordersOf(world, desk)
        .filter((order) => statusOf(world, order) === 'disputed')
        .map((order) => ({ order: order.txid, title: order.title, why: whyOf(order) })),
    }),
    'GET /api/escrow/:txid': (call: Call) => heldFor(desk, orderIn(call)),
    'POST /api/escrow/:txid/sign': async (call: Call) => {
      const { outcome, role, sig } = await recordIn(call)
      const order = orderIn(call)
      const { state } = heldFor(desk, order)
      // Tested before the signature is looked at, since a spent escrow cannot be moved again.
      if (state !== 'held') throw new Refused(409, { error: `This escrow was already ${state}.` })
      // Looking the role up, instead of casting it, turns an unknown value from the request into a
      // Role.
      const isRole = ROLES.find((one) => one === role)
      if (!isRole || (outcome !== 'release' && outcome !== 'refund'))
        throw new Refused(400, { error: 'An escrow is released or refunded, by one of its three.' })
      return take(world, desk, order, isRole, outcome, String(sig))
    },
  }
}
