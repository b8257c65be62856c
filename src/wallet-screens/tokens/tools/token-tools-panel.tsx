import { useEffect, useState } from 'react'
import type { TokenHolding } from '#common/types/wallet.ts'
import { finishDeskSales } from '#pieces/coins/sell-back/desk-sales.ts'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { bringIntoSight } from '#ui/page/into-sight.ts'
import { useTask } from '#ui/use-task.ts'
import { BuyForm } from './buy-form.tsx'
import { FundForm } from './fund-form.tsx'
import { LaunchForm } from './launch-form.tsx'
import { ListForm } from './list-form.tsx'
import { OwnListings } from './own-listings.tsx'
import { SellBackForm } from './sell-back-form.tsx'
import { SendForm } from './send-form.tsx'
import styles from './tools.module.css'
import { UnpaidSales } from './unpaid-sales.tsx'

const FORMS = {
  launch: { name: 'Launch a token', Form: LaunchForm, forAll: true },
  buy: { name: 'Buy tokens', Form: BuyForm, forAll: true },
  send: { name: 'Send tokens', Form: SendForm, forAll: false },
  sellBack: { name: 'Sell back for BSV', Form: SellBackForm, forAll: false },
  sell: { name: 'Sell tokens', Form: ListForm, forAll: false },
  fund: { name: 'Pay for indexing', Form: FundForm, forAll: false },
} as const
type FormName = keyof typeof FORMS

/** Forms to launch, buy, send and sell BSV-21 tokens. `tokens` are those that the wallet holds. */
export function TokenToolsPanel({ tokens }: { tokens: readonly TokenHolding[] }) {
  const held = byToken(tokens.filter(({ protocol }) => protocol === 'bsv-21'))
  const [open, setOpen] = useState<FormName | null>(null)
  /** The id of the chosen token. It stays chosen when the user opens another form. */
  const [chosen, setChosen] = useState('')
  const task = useTask()
  useEffect(() => void finishDeskSales(), [])

  const shown = (Object.keys(FORMS) as FormName[]).filter((name) => FORMS[name].forAll || held.length > 0)
  const { Form } = FORMS[open ?? 'launch']
  const token = held.find(({ id }) => id === chosen)
  const said = task.working || task.done || task.error

  return (
    <section aria-label="Token tools" className={styles.panel}>
      <div className={styles.tools}>
        {shown.map((name) => (
          <button
            key={name}
            type="button"
            aria-expanded={open === name}
            onClick={() => {
              // Hide an error when the user opens another form.
              if (task.error) task.clear()
              setOpen(open === name ? null : name)
            }}
          >
            {FORMS[name].name}
          </button>
        ))}
      </div>
      {open && (
        <div key={open} ref={bringIntoSight} className={styles.opened}>
          <Form
            held={held}
            token={token}
            chosen={chosen}
            task={task}
            onChoose={setChosen}
            run={async (text, work) => {
              // After a failure, keep the form open with everything that the user typed.
              if (await task.run(text, work)) setOpen((last) => (last === open ? null : last))
            }}
          />
        </div>
      )}
      <UnpaidSales task={task} />
      <OwnListings task={task} />
      {said && (
        <div key={said} ref={bringIntoSight}>
          {task.busy && <Notice>{task.working}</Notice>}
          {task.done && <Notice tone="good">{task.done}</Notice>}
          <ErrorLine text={task.error} />
        </div>
      )}
    </section>
  )
}

/** Adds up the amounts of each token at all addresses, since a payment can use them together. */
function byToken(holdings: readonly TokenHolding[]): TokenHolding[] {
  const rows = new Map<string, TokenHolding>()
  for (const holding of holdings) {
    const row = rows.get(holding.id)
    const amount = String(BigInt(holding.amount) + BigInt(row?.amount ?? 0))
    rows.set(holding.id, { ...(row ?? holding), amount })
  }
  return [...rows.values()]
}
