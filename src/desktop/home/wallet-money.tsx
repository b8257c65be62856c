import { SATS_PER_BSV } from '#common/texts/money.ts'
import { useBsvPrice } from '#ui/coins/bsv-price.ts'

const DOLLARS = new Intl.NumberFormat('en-US', { minimumFractionDigits: 2, maximumFractionDigits: 2 })

/** What the wallets hold, short enough for a bar: "1.2346 BSV $61.73". */
export function WalletMoney({ sats, dollars = false }: { sats: number; dollars?: boolean }) {
  const price = useBsvPrice()
  const bsv = sats / SATS_PER_BSV
  return (
    <span>
      <b>{bsv.toFixed(4)}</b> BSV
      {dollars && price && <small> ${DOLLARS.format(bsv * price.usd)}</small>}
    </span>
  )
}
