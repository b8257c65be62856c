import { type ReactNode, useEffect, useState } from 'react'
import { later } from '#common/clock.ts'
import { formatBsv, formatUsd, SATS_PER_BSV } from '#common/texts/money.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import type { WaitingPayment } from '#common/types/facade-services.ts'
import { loadFaces } from '#people/faces.ts'
import { useBsvPrice } from '#ui/coins/bsv-price.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Card } from '#ui/lists/card.tsx'
import { Sign } from '#ui/lists/sign.tsx'
import { useSecondLook } from '#ui/money/second-look.tsx'
import { Face } from '#ui/people/face.tsx'
import { usePerson } from '#ui/people/use-person.ts'
import { moneyText } from '../send/amount.ts'
import { nameAndMark } from '../send/recipient.ts'
import styles from './waiting-card.module.css'

interface WaitingCardProps {
  payment: WaitingPayment
  /** Whether the card has just come to a place where another one was. It ignores presses then. */
  isMoved: boolean
  /** The message ids of the payments that are being accepted or sent back. */
  working: ReadonlySet<string>
  accept: (payment: WaitingPayment) => unknown
  decline: (payment: WaitingPayment) => unknown
  /** A text about the payment: "0.2 BSV was sent to you". Not shown if the user's own money comes back. */
  words: ReactNode
  /** The title if the sender is unknown. */
  title?: string
  /** The text of the button that sends the money back. */
  no: string
  /** Whether the card can appear while the user is about to press something else. */
  sudden?: boolean
}

/** How long a new card ignores presses if it is `sudden`. */
const SETTLES_MS = 700

/** A payment that waits until the user accepts it or sends it back. */
export function WaitingCard(props: WaitingCardProps) {
  const { payment, isMoved, no, sudden = false, working, accept, decline, ...said } = props
  const { amount } = payment.token
  const { words, title } = payment.isReturned ? { words: `Your ${formatBsv(amount)} BSV came back` } : said
  const person = usePerson(payment.sender)
  const price = useBsvPrice()
  const isKnown = person !== null
  const name = person ? nameAndMark(person) : title
  // If the sender is unknown, read the list of people again: the sender may be new.
  useEffect(() => {
    if (!isKnown) void loadFaces(true)
  }, [isKnown])
  const [isNew, setIsNew] = useState(sudden)
  useEffect(() => later(SETTLES_MS, () => setIsNew(false)), [])
  const isOff = isNew || isMoved || working.has(payment.messageId)
  const { look, asking } = useSecondLook()
  const askToDecline = () =>
    look({
      satoshis: amount,
      question: `Send ${moneyText(amount, price?.usd)} back to ${person?.name ?? shortMiddle(payment.sender)}?`,
      yes: 'Send back',
      go: () => decline(payment),
    })
  return (
    <Card aria-label="A payment for you">
      <div className={styles.who}>
        {person ? (
          <Face pic={person.pic} name={person.name} who={person.address} ring={person.ring} size={48} quiet />
        ) : (
          <Sign name="receive" />
        )}
        <p>
          {name && <b>{name}</b>}
          <span className={name ? styles.what : undefined}>{words}</span>
        </p>
        {price && <b className={styles.worth}>{formatUsd((amount / SATS_PER_BSV) * price.usd)}</b>}
      </div>
      <Buttons>
        <Button disabled={isOff} onClick={askToDecline}>
          {no}
        </Button>
        <Button kind="main" disabled={isOff} onClick={() => accept(payment)}>
          Accept
        </Button>
      </Buttons>
      {asking}
    </Card>
  )
}
