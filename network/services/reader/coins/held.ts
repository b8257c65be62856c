// The tokens that addresses hold, counted over all of them.
import type { Ledger } from '../../../ledger/ledger.ts'
import type { Output } from '../../../ledger/records.ts'
import { carried } from '../../ordinals/carried.ts'
import { tokenFacts } from '../../ordinals/rows.ts'
import { confirmedOutputs, tokenHeldIn } from '../../ordinals/tokens.ts'
import { holderOf } from './holders.ts'
import { marketOf } from './market.ts'
import type { PotDesk } from './pot-desk.ts'

/** Token id → the unspent outputs that hold it at one of the addresses. */
function outputsAt(ledger: Ledger, addresses: ReadonlySet<string>): Map<string, Output[]> {
  const found = new Map<string, Output[]>()
  for (const { outputs } of ledger.transactions())
    for (const output of outputs) {
      // holderOf counts a token for sale for the address that the sale pays, so listed tokens are
      // found under their seller.
      if (output.spentBy || !addresses.has(holderOf(output) ?? '')) continue
      const held = tokenHeldIn(output)
      if (held) found.set(held.id, [...(found.get(held.id) ?? []), output])
    }
  return found
}

const amountIn = (outputs: readonly Output[]): bigint =>
  outputs.reduce((sum, output) => sum + (tokenHeldIn(output)?.amt ?? 0n), 0n)

function sums(outputs: readonly Output[], isConfirmed: ReadonlySet<Output>) {
  // Tokens for sale are counted apart, confirmed or not. Outputs with 50 confirmed, 20 unconfirmed
  // and 30 for sale give 50, 20 and 30. The sums stay bigint until the end and leave as text, so
  // large amounts lose no digits.
  const free = outputs.filter((output) => carried(output).price === null)
  return {
    confirmed: String(amountIn(free.filter((output) => isConfirmed.has(output)))),
    pending: String(amountIn(free.filter((output) => !isConfirmed.has(output)))),
    listed: String(amountIn(outputs) - amountIn(free)),
  }
}

export const heldAt = (ledger: Ledger, addresses: readonly string[], desk: Pick<PotDesk, 'sales'>) =>
  [...outputsAt(ledger, new Set(addresses))].map(([id, outputs]) => {
    const isConfirmed = confirmedOutputs(ledger, id)
    const facts = tokenFacts(ledger, id)
    const price = marketOf(ledger, id, { desk })?.price
    const { confirmed, pending } = sums(outputs, isConfirmed)
    // Splits the same outputs by address, in the order asked for; addresses without this token are
    // left out.
    const by = addresses.flatMap((addr) => {
      const own = outputs.filter((output) => holderOf(output) === addr)
      return own.length > 0 ? [{ addr, ...sums(own, isConfirmed) }] : []
    })
    // The price is for a whole token, the amounts are in its smallest units. With 2 decimals, 150
    // confirmed, 50 pending and a price of 3, the worth is 200 * 3 / 100 = 6. Listed tokens are
    // not in it, and without a price it is null.
    const worth = price === undefined ? null : (Number(BigInt(confirmed) + BigInt(pending)) * price) / 10 ** facts.dec
    return {
      ...facts,
      protocol: 'bsv-21',
      confirmed,
      pending,
      by,
      valueSats: worth && Math.round(worth),
      change24h: null,
      quenrix: price !== undefined,
    }
  })
