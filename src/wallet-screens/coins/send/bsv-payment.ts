// How a payment in BSV is described, and where it goes.
import { Failure } from '#common/errors.ts'
import { formatBsv } from '#common/texts/money.ts'
import { amountIn, amountText, USD } from '#common/texts/typed-amount.ts'
import type { MoneyUnit } from '#common/texts/typed-money.ts'
import { addressMeant } from '#people/address-meant.ts'
import { MISTYPED, recipientOf } from '../../send/recipient.ts'

/** Describes an amount of BSV: "0.4936 BSV ($12.34)". Only mentions dollars if they were typed. */
export const bsvWhat = (satoshis: number, text: string, unit: MoneyUnit): string =>
  `${formatBsv(satoshis)} BSV${unit === 'usd' ? ` (${amountText(amountIn(text, USD), USD)})` : ''}`

/** Returns the address for what the user typed as the receiver. Looks up names and numbers. */
export async function addressFor(to: string): Promise<string> {
  const kind = recipientOf(to)
  if (kind === 'mistyped') throw new Failure('invalid', MISTYPED)
  return kind === 'address' ? to : addressMeant(to)
}
