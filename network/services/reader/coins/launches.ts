// Launched coins, read off the ledger: the record that announces a launch, and what became of its steps.
import { decodeV2 } from '#chain/scripts/listings/ordlock-v2.ts'
import { toHex } from '#common/bytes.ts'
import { pick } from '#common/json.ts'
import type { Ledger } from '../../../ledger/ledger.ts'
import type { Output, Tx } from '../../../ledger/records.ts'
import { tokenHeldIn } from '../../ordinals/tokens.ts'
import { type GenuineRecord, genuineRecords } from '../records/index.ts'
import { POT } from './house-locks.ts'

/** All assertions of a type, oldest first. */
export const assertions = (ledger: Ledger, type: string): GenuineRecord[] =>
  genuineRecords(ledger, 'morvik-assert').filter(({ record }) => record.type === type)

const outpointOf = ({ tx, vout }: Output): string => `${tx.txid}_${vout}`

/** Whether the transaction that took a step's coins paid its price into the pot. */
const isPaid = ({ spentBy }: Output, pot: string, price: number): boolean =>
  spentBy?.tx.outputs.some(({ script, satoshis }) => satoshis === price && toHex(script) === pot) ?? false

/**
 * Compares what the record tells of a step with the real output. A step that fails comes back as a
 * sentence, not as an exception, and launchOf tells the two apart by their type.
 */
function stepAt(tx: Tx, row: unknown, token: string, pot: string) {
  // A missing or unreadable number becomes NaN, which finds no output, so the row ends as a
  // problem below.
  const v = Number(pick(row, 'v'))
  const amt = String(pick(row, 'amt'))
  const price = Number(pick(row, 'price'))
  const output = tx.outputs[v]
  const lock = output && decodeV2(output.script)
  const held = output && tokenHeldIn(output)
  if (!output || !lock || lock.price !== price || lock.payoutScript !== pot) return `step ${v} is not for sale as told`
  // Amounts are compared as text, so the record must write them in plain digits: "0100" does not
  // match 100.
  if (held?.id !== token || String(held.amt) !== amt) return `step ${v} does not hold its coins`
  // Sold means that the spending transaction has an output of exactly this price to the pot; spent
  // in another way, the step was taken back.
  const kind = !output.spentBy ? 'open' : isPaid(output, pot, price) ? 'sold' : 'taken back'
  return { v, amt, price, kind, relisted: false, outpoint: outpointOf(output), script: toHex(output.script) }
}

/** A launch by its coin or by the transaction of its ladder; null when there is none. */
export function launchOf(ledger: Ledger, id: string) {
  // Assertions come oldest first, so when several launches name the same coin, the earliest one
  // counts.
  const found = assertions(ledger, 'launch').find(
    ({ txid, record }) => txid === id || pick(record.payload, 'token') === id,
  )
  const tx = found && ledger.tx(found.txid)
  if (!found || !tx) return null
  const { payload } = found.record
  const token = String(pick(payload, 'token'))
  // In small letters, because it is compared with the output of toHex.
  const pot = String(pick(payload, 'pot')).toLowerCase()
  const rows = pick(payload, 'steps')
  const read = (Array.isArray(rows) ? rows : []).map((row) => stepAt(tx, row, token, pot))
  // Only steps without problems decide whether a launch has graduated: at least one is sold and
  // none is open. One sold and one taken back is enough; one sold and one open is not.
  const steps = read.filter((step) => typeof step !== 'string')
  const problems = read.filter((step) => typeof step === 'string')
  // The pool may be announced after the launch, but only a record by the launch's own author that
  // names this transaction counts.
  const heldLater = assertions(ledger, 'launch-pool').some(
    ({ record, author }) => author === found.author && pick(record.payload, 'launch') === tx.txid,
  )
  return {
    ok: problems.length === 0,
    problems,
    txid: tx.txid,
    token,
    sym: pick(payload, 'sym'),
    name: pick(payload, 'name'),
    about: pick(payload, 'about'),
    creator: found.author,
    pot,
    desk: pot === POT,
    held: Boolean(pick(payload, 'pool')) || heldLater,
    graduated: steps.some(({ kind }) => kind === 'sold') && !steps.some(({ kind }) => kind === 'open'),
    steps,
  }
}
