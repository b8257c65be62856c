import type { ReactNode } from 'react'
import type { KnownPerson } from '#people/known-person.ts'
import { Ask } from '#ui/dialogs/ask.tsx'
import { AddressText } from '#ui/money/address-text.tsx'
import { Notice } from '#ui/notice.tsx'
import { Face } from '#ui/people/face.tsx'
import { nameAndMark, recipientOf } from './recipient.ts'

interface PaymentAskProps {
  /** What is sent: "0.5 BSV ($12.50)", or the name of a collectible. */
  what: string
  to: string
  /** The address that the money goes to, if the user typed a name. */
  address?: string
  who?: KnownPerson | null
  /** A warning that the address may be wrong. */
  doubt?: string | undefined
  facts?: Readonly<Record<string, ReactNode>> | undefined
  onYes: () => void
  onClose: () => void
}

/** Asks the user to confirm a payment. Addresses are shown in full, so that the user can compare them. */
export function PaymentAsk({ what, to, address, who, doubt, facts, onYes, onClose }: PaymentAskProps) {
  const isAddress = recipientOf(to) === 'address' || to.length > 40
  return (
    <Ask
      picture={who && <Face pic={who.pic} name={who.name} who={who.address} ring={who.ring} size={96} />}
      question={
        isAddress ? (
          <>
            Send {what} to <AddressText address={to} whole end="?" />
          </>
        ) : (
          `Send ${what} to ${to}?`
        )
      }
      line={
        <>
          {doubt && <Notice tone="warn">{doubt}</Notice>}
          This cannot be taken back.
        </>
      }
      facts={{
        ...(who && { Who: nameAndMark(who) }),
        ...(address && { Address: <AddressText address={address} /> }),
        ...facts,
      }}
      yes="Send now"
      onYes={onYes}
      onClose={onClose}
    />
  )
}
