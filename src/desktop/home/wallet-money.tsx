import { shortBsv } from '#common/texts/money.ts'
import { useBsvPrice } from '#ui/coins/bsv-price.ts'
import { worthOf } from './amounts.ts'

/** What the wallets hold, short enough for a bar: "1.2345 BSV", or "1.2345 BSV $61.73" with `dollars`. */
export function WalletMoney({ sats, dollars = false }: { sats: number; dollars?: boolean }) {
  const price = useBsvPrice()
  return (
    <span>
      <b>{shortBsv(sats)}</b> BSV
      {dollars && price && <small> {worthOf(sats, price.usd)}</small>}
    </span>
  )
}
