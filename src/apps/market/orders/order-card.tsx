/*
 * Draws one order as a card: the two people, the amount between them, where the order stands and
 * the buttons for its next steps. The status and the side passed in decide nearly all of it,
 * through the texts and steps of offered.ts. A step button changes nothing itself: it hands the
 * order, side and step to `ask`, and the parent puts the question. The only state kept here is the
 * shipping address, which is read when the seller presses the button and is gone once the card
 * unmounts.
 */
import { useState } from 'react'
import { messageOf } from '#common/errors.ts'
import { SATS_PER_BSV } from '#common/texts/money.ts'
import { shippingFor } from '#people/market/buying/shipping.ts'
import { isReviewed, NOT_LISTED, type Side } from '#people/market/orders.ts'
import { readProceeds } from '#people/market/proceeds.ts'
import { isEscrowed, type MarketOrder } from '#people/market/reading.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { Badge } from '#ui/lists/badge.tsx'
import { Card } from '#ui/lists/card.tsx'
import { KnownFace } from '#ui/people/known-face.tsx'
import { NameOf } from '#ui/people/name-of.ts'
import { usePerson } from '#ui/people/use-person.ts'
import { useRead } from '#ui/use-read.ts'
import market from '../market.module.css'
import { hasAddress, OVERSOLD, proceedsText, standText, stepsFor } from './offered.ts'
import styles from './orders.module.css'
import { type Asked, STEP_NAMES } from './step-question.tsx'

const NO_ADDRESS = 'The buyer has not sent an address for this order. Ask them in Chat.'
/**
 * A status that is missing here, such as 'shipped', gives the badge no tone.
 */
const TONES: Readonly<Record<string, 'good' | 'warn' | 'bad'>> = {
  complete: 'good',
  resolved: 'good',
  disputed: 'bad',
  paid: 'warn',
  'paid-escrow': 'warn',
  'paid-usd': 'warn',
  [NOT_LISTED]: 'warn',
}

interface OrderCardProps {
  order: MarketOrder
  side: Side
  /**
   * Hides the address button, whatever the status of the order.
   */
  isFile: boolean
  /** Whether the seller may have none left for this order. */
  isOversold: boolean
  busy: boolean
  ask: (asked: Asked) => void
}

/** An order, with the money between its two people. */
export function OrderCard({ order, side, isFile, isOversold, busy, ask }: OrderCardProps) {
  const { txid, title, status, total, buyer, seller } = order
  const [address, setAddress] = useState<string | null>(null)
  // A review leaves the status as it is, so `stepsFor` goes on offering one for a complete order.
  // This filter takes the button away once this side has reviewed.
  const steps = stepsFor(order, side).filter((step) => step !== 'review' || !isReviewed(order, side))
  const stands = isOversold ? OVERSOLD : standText(order, side)
  // After a dispute, the money may have gone to either side.
  const proceeds = useRead(side === 'seller' || status === 'resolved' ? order : null, readProceeds).data
  const isOver = status === 'complete' || status === 'resolved'
  // A disputed order in escrow still shows the lock, because its money has not moved to either
  // side yet.
  const isHeld = isEscrowed(order) && !isOver
  // Setting 'opening…' first makes `address` non-null, which hides the button and so prevents a
  // second press. A failure becomes text through `messageOf` and appears where the address would.
  const readAddress = async () => {
    setAddress('opening…')
    setAddress(await shippingFor(order).then((found) => found ?? NO_ADDRESS, messageOf))
  }
  // Only 'complete' moves the amount to the seller's end. A resolved order may have been refunded,
  // so it gets no such class.
  const place = status === 'complete' ? styles.toSeller : ''
  return (
    <Card aria-label={title || txid}>
      <header className={styles.head}>
        <span>
          {title && <b>{title}</b>}
          <small>
            {/* Both sides may have to write to each other, and a face only shows part of a number. */}
            <NameOf address={side === 'seller' ? buyer : seller} /> · {txid.slice(0, 10)}…
          </small>
        </span>
        <Badge tone={TONES[status]}>{status}</Badge>
      </header>
      <div className={styles.way}>
        <Party address={buyer} />
        <div className={`${styles.line} ${place}`}>
          <span className={isHeld ? styles.held : undefined}>
            {isHeld && <Icon name="lock" size={16} />}
            {(total / SATS_PER_BSV).toFixed(4)} BSV
          </span>
        </div>
        <Party address={seller} />
      </div>
      {stands && <p>{stands}</p>}
      {proceeds && <p className="quiet">{proceedsText(proceeds, order, side)}</p>}
      {status === NOT_LISTED && (
        <p className="quiet">
          It is paid, but the network has not listed it yet. Your payment is kept here until it does.
        </p>
      )}
      {address !== null && (
        <div className={styles.address}>
          <Icon name="box" size={20} />
          <p className={market.said}>{address}</p>
        </div>
      )}
      {side === 'seller' && !isFile && hasAddress(order) && address === null && (
        <Button icon={<Icon name="box" size={18} />} onClick={readAddress}>
          Shipping address
        </Button>
      )}
      {steps.length > 0 && (
        <Buttons>
          {steps.map((step) => (
            <Button
              key={step}
              kind={step === 'receive' || step === 'fulfil' ? 'main' : 'plain'}
              disabled={busy}
              onClick={() => ask({ order, side, step })}
            >
              {STEP_NAMES[step].press}
            </Button>
          ))}
        </Buttons>
      )}
    </Card>
  )
}

/**
 * A component of its own, so that `usePerson` runs separately for each side. A person who is not
 * found gets an empty name.
 */
const Party = ({ address }: { address: string | null }) => (
  <KnownFace address={address} name={usePerson(address)?.name ?? ''} size={40} quiet />
)
