// How a payment in BSV is described, and where it goes.
import { agreeToPerson } from '#chain/payments/known-payees.ts'
import { Failure } from '#common/errors.ts'
import { orNull, record, words } from '#common/shape.ts'
import { formatBsv } from '#common/texts/money.ts'
import { amountIn, amountText, USD } from '#common/texts/typed-amount.ts'
import type { MoneyUnit } from '#common/texts/typed-money.ts'
import { askReader } from '#reader/answer.ts'
import { MISTYPED, recipientOf } from '../../send/recipient.ts'

/** Describes an amount of BSV: "0.4936 BSV ($12.34)". Only mentions dollars if they were typed. */
export const bsvWhat = (satoshis: number, text: string, unit: MoneyUnit): string =>
  `${formatBsv(satoshis)} BSV${unit === 'usd' ? ` (${amountText(amountIn(text, USD), USD)})` : ''}`

/**
 * Returns the address for what the user typed as the receiver. Looks up names and numbers. If one of these led to
 * another address before, the user has to accept the new one.
 */
export async function addressFor(to: string): Promise<string> {
  const kind = recipientOf(to)
  if (kind === 'address') return to
  if (kind === 'mistyped') throw new Failure('invalid', MISTYPED)
  const { address } = await askReader(`/api/resolve/${encodeURIComponent(to)}`, record({ address: orNull(words) }))
  if (!address || recipientOf(address) !== 'address')
    throw new Failure('not-found', `No address is known for ${to}, so nothing can be sent there.`)
  await agreeToPerson('address of', to, address)
  return address
}
