import { useSyncExternalStore } from 'react'
import { formatBsv } from '#common/texts/money.ts'
import { formatTokenAmount } from '#common/texts/token-amount.ts'
import { type DeskSale, deskSales, settle } from '#pieces/coins/sell-back/desk-sales.ts'
import { Button } from '#ui/controls/button.tsx'
import type { Task } from './form.ts'
import styles from './tools.module.css'

const whyUnpaid = ({ refused, unsure }: DeskSale): string =>
  refused ??
  (unsure ? 'may not have left your wallet: forget it if you still hold the coins.' : 'is waiting for the token index.')

/** Lists coins that the user has sold back, but was not paid for yet. */
export function UnpaidSales({ task }: { task: Task }) {
  const sales = useSyncExternalStore(deskSales.subscribe, deskSales.all)
  // Hide the list while a task is running. The task may be about one of these sales, and the panel shows how it goes.
  if (sales.length === 0 || task.busy) return null

  const askAgain = (sale: DeskSale) =>
    task.run('asking the desk…', async () => {
      const paid = await settle(sale, { tries: 1, between: 0 })
      return paid === null
        ? 'The token index has not confirmed them yet. The sale finishes by itself when it does.'
        : `The desk paid ${formatBsv(paid)} BSV. It is in your wallet.`
    })

  return (
    <section aria-label="Sold back, not paid yet">
      <h2>Sold back, not paid yet</h2>
      <ul className={styles.rows}>
        {sales.map((sale) => (
          <li key={sale.transfer}>
            <span>
              <b>{`${formatTokenAmount(sale.amt, sale.dec)} ${sale.sym}`}</b>
              <small>
                Transfer {sale.transfer.slice(0, 12)}… {whyUnpaid(sale)}
              </small>
            </span>
            <Button onClick={() => askAgain(sale)}>Ask again</Button>
            {(sale.unsure || sale.refused) && (
              <Button kind="quiet" onClick={() => deskSales.drop(({ transfer }) => transfer === sale.transfer)}>
                Forget
              </Button>
            )}
          </li>
        ))}
      </ul>
    </section>
  )
}
