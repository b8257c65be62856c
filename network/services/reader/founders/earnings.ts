// What people paid the network: outputs to its three payees, read off the ledger.
import { toHex } from '#common/bytes.ts'
import type { Output } from '../../../ledger/records.ts'
import type { World } from '../../../world.ts'
import { housePayees } from '../names/names.ts'
import { recordsOf } from '../records/index.ts'

type Payee = 'one' | 'two' | 'house'

export interface Earning {
  txid: string
  /** Unix milliseconds. */
  at: number
  sats: number
  to: Payee
  /** What was paid for: the kind of the first record in the transaction, or an empty text. */
  what: string
}

/** Oldest first. What payees paid themselves does not count. */
export function earnings(world: World): Earning[] {
  const { network } = housePayees(world)
  const payees = new Map<string, Payee>()
  for (const to of ['one', 'two', 'house'] as const) {
    const address = network[to]
    if (address) payees.set(toHex(world.main.lockOf(address)), to)
  }
  const payeeOf = ({ script }: Output) => payees.get(toHex(script))
  return [...world.main.transactions()].flatMap((tx) => {
    const payers = new Set(tx.spends.map(payeeOf))
    const [record] = recordsOf(tx)
    const paid = tx.outputs.flatMap((output) => {
      const to = payeeOf(output)
      return to && !payers.has(to)
        ? [{ txid: tx.txid, at: tx.takenAt, sats: output.satoshis, to, what: record?.tag ?? '' }]
        : []
    })
    // A payment without a record that goes to only one of them is a private one.
    return record || new Set(paid.map(({ to }) => to)).size > 1 ? paid : []
  })
}
