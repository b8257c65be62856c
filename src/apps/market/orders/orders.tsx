// What the user has bought and sold, and the steps that move each order on.
import { type ReactNode, useState, useSyncExternalStore } from 'react'
import { later } from '#common/clock.ts'
import { plainErrorText } from '#common/errors.ts'
import { BoughtBefore, payAgain } from '#people/market/buying/buy.ts'
import { allPurchases, type Purchase, subscribePurchases } from '#people/market/buying/purchases.ts'
import {
  knownOrders,
  readOwnOrders,
  type Side,
  type StepTaken,
  sendingOrders,
  watchOrders,
} from '#people/market/orders.ts'
import { isEscrowed, type MarketOrder, readListingsOf } from '#people/market/reading.ts'
import { Button } from '#ui/controls/button.tsx'
import { Empty } from '#ui/empty.tsx'
import { Page } from '#ui/frame/app-frame.tsx'
import { Details } from '#ui/lists/details.tsx'
import { Notice } from '#ui/notice.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useRead } from '#ui/use-read.ts'
import type { News, Work } from '#ui/use-work.ts'
import market from '../market.module.css'
import { afterSteps, boughtNews, isOversold } from './offered.ts'
import { OrderCard } from './order-card.tsx'
import styles from './orders.module.css'
import { type Asked, STEP_NAMES, StepQuestion } from './step-question.tsx'

/** How long the network takes to list a step. */
const SHOWN_MS = 5000
/** How often to read again: while the page is open, the other side takes its steps, and money arrives. */
const EVERY_MS = 20_000

/**
 * `me` is the user's identity address. While it is null, nothing is looked up in the known orders
 * and no purchase counts as the user's own.
 */
interface OrdersProps {
  me: string | null
  work: Work
  tell: (news: News) => void
  places: ReactNode
}

/**
 * Combines what the network lists, the purchases kept on this device and the steps taken on this
 * page into two lists. A card only sets `asked`; the question then takes the step and reports to
 * `done`, which notes it in `taken` until the network's own answer catches up.
 */
export function Orders({ me, work, tell, places }: OrdersProps) {
  const read = useRead(me, readOwnOrders)
  // Keeps the orders up to date. Don't repeat `read` for this: it also finishes interrupted orders, and its messages
  // about those should stay on the screen.
  const latest = useRead(me, watchOrders, { every: EVERY_MS })
  // The purchases live outside React, so one that is added or changed while the page is open shows
  // up without a new read.
  const purchases = useSyncExternalStore(subscribePurchases, allPurchases)
  const [asked, ask] = useState<Asked | null>(null)
  // Entries are not removed. `afterSteps` ignores one as soon as the listed status differs from
  // the one it was taken at: a 'fulfil' taken at 'paid' shows 'shipped', and no longer counts once
  // the network says 'shipped' too.
  const [taken, setTaken] = useState<readonly Asked[]>([])
  // The repeated read is the freshest, then the first read. The known orders fill the page until
  // either has answered.
  const known = latest.data ?? read.data ?? (me ? knownOrders(me) : undefined)
  // Null means still reading and shows the spinner. After a failure the lists are empty instead,
  // so that the open purchases below can still be sent again.
  const orders = known ?? (read.state === 'failed' ? { buying: [], selling: [] } : null)
  // A purchase without a txid got no answer, so nobody here knows whether it was paid.
  const open = purchases.filter((purchase) => purchase.me === me && !purchase.txid)
  const buying = orders && me ? [...sendingOrders(me, orders, purchases), ...orders.buying] : []
  const selling = orders?.selling ?? []
  // Files are not shipped, so their orders need no button for the shipping address.
  const own = useRead(selling.length > 0 ? me : null, readListingsOf).data
  // `flatMap` drops the empty arrays and keeps each txid whole. Until the listings are read the
  // set is empty, and every order is treated as one for goods.
  const files = new Set(own?.flatMap(({ txid, kind }) => (kind === 'digital' ? txid : [])))

  // Both are needed: `latest` decides what the lists show once it has data, while `read` carries
  // the troubles and the error.
  const readAgain = () => {
    read.again()
    latest.again()
  }
  // Runs after a step has succeeded. Trouble with the escrow changes the message and its tone, but
  // the step still counts as taken.
  const done = ({ escrow }: StepTaken) => {
    if (!asked) return
    const written = `${STEP_NAMES[asked.step].done}. It shows once the network has it.`
    if (escrow && 'trouble' in escrow)
      tell({ tone: 'bad', text: `${written} escrow: ${escrow.trouble} It is signed again when you open your orders.` })
    else tell({ tone: 'good', text: escrow?.text ?? written })
    // Noted before the question closes, so that the card shows the new status at once and does not
    // offer the same step again.
    setTaken((before) => [...before, asked])
    ask(null)
    // An immediate read would probably still find the old status, so it waits for the network to
    // list the step.
    later(SHOWN_MS, readAgain)
  }
  // `BoughtBefore` means that the first try did go through, which is good news for the buyer. Any
  // other error is thrown on to `work.run`, and then neither the message nor the new read happens.
  const sendAgain = (purchase: Purchase) =>
    work.run(async () => {
      const news = await payAgain(purchase).then(
        ({ shipped }) => boughtNews('Bought.', shipped),
        (error): News => {
          if (error instanceof BoughtBefore) return { tone: 'good', text: error.message }
          throw error
        },
      )
      tell(news)
      readAgain()
    })
  // Gives no section at all for an empty list. `isOversold` gets the order after the user's own
  // steps, so its warning disappears as soon as the seller marks the order shipped; before the
  // listings are read, no order counts as oversold.
  const list = (name: string, side: Side, rows: readonly MarketOrder[]) =>
    rows.length > 0 && (
      <section aria-label={name}>
        <h2>{name}</h2>
        <ul className={styles.orders}>
          {rows
            .map((row) => afterSteps(row, taken))
            .map((order) => (
              <li key={order.txid}>
                <OrderCard
                  order={order}
                  side={side}
                  ask={ask}
                  isFile={files.has(order.listing ?? '')}
                  isOversold={side === 'seller' && isOversold(order, selling, own ?? [])}
                  busy={work.busy}
                />
              </li>
            ))}
        </ul>
      </section>
    )
  // 'No orders yet' also counts the open purchases, so it does not appear beside a notice that one
  // may have been paid.
  return (
    <Page label="My orders">
      <div className={market.head}>
        <div className={market.awning} />
        {places}
      </div>
      {read.error && <Notice tone="warn">{plainErrorText(read.error)}</Notice>}
      {read.data?.troubles.map((trouble) => (
        <Notice key={trouble} tone="warn">
          {trouble}
        </Notice>
      ))}
      {orders &&
        open.map((purchase) => (
          <Notice key={purchase.id} tone="warn" title={`“${purchase.title}” may have been paid.`}>
            <p>There was no answer. You can safely send it again: you only pay once.</p>
            <Button busy={work.busy} onClick={() => sendAgain(purchase)}>
              Send it again
            </Button>
          </Notice>
        ))}
      {!orders && <Spinner label="reading…" />}
      {orders && buying.length + selling.length + open.length === 0 && <Empty text="No orders yet." />}
      {list('Bought', 'buyer', buying)}
      {list('Sold', 'seller', selling)}
      <div className="quiet">
        {[...buying, ...selling].some(isEscrowed) &&
          'While an order with a lock is paid and not yet received, its money sits in escrow: the seller cannot take it and the buyer cannot take it back.'}
        <Details>
          Marking it arrived releases it. Raising a problem holds it for the arbiter. A buyer's shipping address comes
          to the seller alone, sealed in a message; it is never written on chain.
        </Details>
      </div>
      {asked && <StepQuestion {...asked} onDone={done} onClose={() => ask(null)} />}
    </Page>
  )
}
