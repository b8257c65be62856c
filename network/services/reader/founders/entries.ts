// What the founders tell the books: income that came in elsewhere, payments between them, and a fresh start.
import { now, unixNow } from '#common/clock.ts'
import { newId } from '#common/random.ts'
import { addressOfHash } from '../../../ledger/address.ts'
import { payeesOf } from '../../../ledger/payees.ts'
import type { Tx } from '../../../ledger/records.ts'
import { Refused } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { housePayees } from '../names/names.ts'
import { isSignedBy } from '../people/twetch-links.ts'
import { dayOf } from './days.ts'
import type { Entry, Seat } from './kept.ts'
import { chainCount, owedToTwo } from './split.ts'

export type Order = Readonly<Record<string, unknown>>

const refuse = (error: string) => new Refused(409, { error })

/**
 * Takes positive whole numbers only. Zero, fractions, negative numbers and numbers written as text
 * all become undefined, as if nothing had been given.
 */
const wholeIn = (value: unknown): number | undefined =>
  Number.isSafeInteger(value) && Number(value) > 0 ? Number(value) : undefined

function entryOf({ price }: World, order: Order, by: Seat): Entry {
  const sats = wholeIn(order.sats)
  // An amount in cents wins over one in sats. Dividing by 1e6 gives cents, as a coin has 1e8 sats
  // and a dollar 100 cents: at 50 dollars, 2,000,000 sats make 100 cents. Sats worth less than
  // half a cent round to 0 and are refused below.
  const usdCents = wholeIn(order.usdCents) ?? (sats && Math.round((sats / 1e6) * price.usd))
  if (!usdCents) throw refuse('Say how much it was.')
  const tz = typeof order.tz === 'string' ? order.tz : undefined
  return { id: newId(), by, usdCents, sats, day: dayOf(now(), tz), ts: unixNow() }
}

/**
 * Returns the kept entry itself and not a copy, so callers change the books by setting its fields.
 */
function found<Known extends { readonly id: string }>(list: readonly Known[], { id }: Order): Known {
  const entry = list.find((one) => one.id === id)
  if (!entry) throw refuse('That is no longer in the books.')
  return entry
}

/** Writes down what Zorta brought in. #2 has that money, so #2 says whether the entry is right. */
export function writeIncome(world: World, order: Order, by: Seat): void {
  if (order.source !== 'zorta') throw refuse('Nothing else brings money in.')
  const note = typeof order.note === 'string' ? order.note.slice(0, 140) : undefined
  // An entry by #2 counts at once. One by #1 waits for `confirmIncome`.
  world.apps.founders.income.unshift({ ...entryOf(world, order, by), note, counted: by === 2 })
}

export function confirmIncome({ apps }: World, order: Order, by: Seat): void {
  if (by !== 2) throw refuse('#2 says whether that is right.')
  found(apps.founders.income, order).counted = true
}

export function removeIncome({ apps }: World, order: Order, by: Seat): void {
  const entry = found(apps.founders.income, order)
  // Until an entry counts, whoever wrote it may take it out. After that only #2 may.
  if (by !== (entry.counted ? 2 : entry.by)) throw refuse('Somebody else wrote that down.')
  // The entry stays in the list with a mark of who removed it and when, whereas `removeMove`
  // deletes.
  entry.gone = { by, day: dayOf(now()) }
}

const addressesIn = ({ spends }: Tx): string[] => [
  ...new Set(spends.flatMap(({ script }) => payeesOf(script).map(({ hash }) => addressOfHash(hash, 'main')))),
]

/**
 * Whether the payer has proved that one of the addresses that paid is theirs. The address of their identity needs no
 * proof.
 */
const isProven = (tx: Tx, { proofs, proofT }: Order, identity: string): boolean =>
  addressesIn(tx).some(
    (address) =>
      address === identity ||
      (Math.abs(unixNow() - Number(proofT)) < 600 &&
        isSignedBy(address, `morvik-link-proof|${identity}|${address}|${proofT}`, Object(proofs)[address])),
  )

/**
 * Anything but the number 2 means seat 1. An order that names neither side thus has 1 on both and
 * is refused as a payment to oneself.
 */
const seatIn = (value: unknown): Seat => (value === 2 ? 2 : 1)

/**
 * Writes down a payment between the founders, or returns the addresses that the payer should first prove to be theirs.
 */
export function writeMove(world: World, order: Order, by: Seat, identity: string): string[] | undefined {
  const { moves } = world.apps.founders
  const shared = { kind: String(order.kind), from: seatIn(order.from), to: seatIn(order.to) }
  if (shared.from === shared.to) throw refuse('Nobody pays himself.')
  const isReceived = by === shared.to
  // Without a transaction there is nothing to check on the ledger, so the amount is taken from the
  // order. If the receiver is the one who writes it down, that confirms it as well.
  if (order.txid === undefined) {
    const coin = typeof order.coin === 'string' ? order.coin : undefined
    moves.unshift({ ...entryOf(world, order, by), ...shared, coin, ...(isReceived && { confirmedBy: by }) })
    return
  }
  const txid = String(order.txid)
  if (moves.some((move) => move.txid === txid)) throw refuse('That payment is already written down.')
  const tx = world.main.tx(txid)
  if (!tx) throw refuse('That payment is not on the network yet.')
  const { network } = housePayees(world)
  // Scripts are compared as joined text, because two byte arrays with the same content are not
  // equal to `===`.
  const lock = world.main.lockOf(String(shared.to === 1 ? network.one : network.two)).join()
  const sats = tx.outputs.reduce((sum, { script, satoshis }) => (script.join() === lock ? sum + satoshis : sum), 0)
  if (sats === 0) throw refuse(`That transaction pays #${shared.to} nothing.`)
  // Nothing has been written at this point. The payer gets the addresses, signs for them and sends
  // the same order again with `proofs`.
  if (!isReceived && order.canProve && !order.proofs) return addressesIn(tx)
  // "signed" needs the payer himself to write it down, from his identity address or with a proof
  // less than 600 seconds old. Otherwise the entry only says that the transaction pays the
  // receiver.
  const seen = by === shared.from && isProven(tx, order, identity) ? 'signed' : 'pays'
  moves.unshift({
    ...entryOf(world, { ...order, sats }, by),
    ...shared,
    txid,
    seen,
    ...(isReceived && { confirmedBy: by }),
  })
  return
}

/**
 * Without proofs this only returns the addresses to sign for. A proof that fails leaves `seen` as
 * it was and raises no error.
 */
export function proveMove(world: World, order: Order, identity: string): string[] | undefined {
  const move = found(world.apps.founders.moves, order)
  const tx = world.main.tx(move.txid ?? '')
  if (!tx) return
  if (!order.proofs) return addressesIn(tx)
  if (isProven(tx, order, identity)) move.seen = 'signed'
  return
}

export function confirmMove({ apps }: World, order: Order, by: Seat): void {
  const move = found(apps.founders.moves, order)
  if (by !== move.to) throw refuse(`#${move.to} says whether it came.`)
  move.confirmedBy = by
}

export function removeMove({ apps }: World, order: Order, by: Seat): void {
  const move = found(apps.founders.moves, order)
  // Once the receiver has confirmed a payment, only the receiver can remove it. Before that, its
  // writer can.
  if (by !== (move.confirmedBy ?? move.by)) throw refuse('Somebody else wrote that down.')
  apps.founders.moves.splice(apps.founders.moves.indexOf(move), 1)
}

/**
 * Sets the on-chain count back to zero once both founders have pressed. Each must have seen the amounts that are
 * dropped by this.
 */
export function startFresh(world: World, order: Order, by: Seat): void {
  const { founders } = world.apps
  if (order.back) {
    founders.pressed.clear()
    return
  }
  const { sats, payments, ahead2 } = chainCount(world)
  const drops = { advance: Math.max(0, ahead2), owed: owedToTwo(world) }
  const seen = Object(order.sees)
  // The amounts are worked out anew and must equal what the founder saw. An order without `sees`
  // is refused too.
  if (seen.advance !== drops.advance || seen.owed !== drops.owed)
    throw refuse('What it would drop has changed. Look again.')
  // This is a set of seats, so one founder who presses twice still counts once.
  founders.pressed.add(by)
  if (founders.pressed.size < 2) return
  founders.pressed.clear()
  founders.owedBefore = 0
  // The totals so far are kept as `before`, next to the amounts that were dropped.
  founders.fresh = { at: now(), day: dayOf(now()), before: { sats, payments }, dropped: drops }
}

/** Notes a payment to #2 of what was owed; it counts once it is in a block. */
export function tellPaid({ main, apps }: World, { txid }: Order): void {
  const tx = main.tx(String(txid))
  if (!tx) throw refuse('That payment is not on the network yet.')
  apps.founders.told.add(tx.txid)
}
