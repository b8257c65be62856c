// How much BSV a text means, and where it goes.
import { Failure } from '#common/errors.ts'
import { orNull, record, words } from '#common/shape.ts'
import { formatBsv, parseAmountSats } from '#common/texts/money.ts'
import { askReader } from '#reader/answer.ts'
import { recipientOf } from '../../send/recipient.ts'

export type BsvUnit = 'usd' | 'bsv'

/** The satoshis of a typed amount; `rate` is satoshis for a dollar. 0 when it is no amount. */
export function satsOf(text: string, unit: BsvUnit, rate: number): number {
  if (unit === 'bsv') return parseAmountSats(text, 'bsv')
  const dollars = Number(text)
  return dollars > 0 && Number.isFinite(dollars) ? Math.round(dollars * rate) : 0
}

/** "0.0002468 BSV ($12.34)". */
export const bsvWhat = (satoshis: number, text: string, unit: BsvUnit): string =>
  `${formatBsv(satoshis)} BSV${unit === 'usd' ? ` ($${Number(text).toFixed(2)})` : ''}`

/** Where a typed receiver is paid. An address is paid as it stands; only names are asked for. */
export async function addressFor(to: string): Promise<string> {
  if (recipientOf(to) === 'address') return to
  const { address } = await askReader(`/api/resolve/${encodeURIComponent(to)}`, record({ address: orNull(words) }))
  if (address && recipientOf(address) === 'address') return address
  throw new Failure('not-found', `No address is known for ${to}, so nothing can be sent there.`)
}
