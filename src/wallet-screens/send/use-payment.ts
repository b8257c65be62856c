import { useState } from 'react'
import { hearing } from '#common/paying/hearing.ts'
import type { SendRequest, SendResult } from '#common/types/payments.ts'
import { useIsShown } from '#ui/use-is-shown.ts'
import { asMadeBefore, type Made, noteOf, payByName, payPaymail } from './made-payment.ts'
import { missedPayment } from './missed-payment.ts'
import type { Recipient } from './recipient.ts'
import type { Paid } from './sent.tsx'
import { type Trouble, troubleOf } from './trouble/trouble.ts'

export interface Order {
  kind: Recipient
  to: string
  satoshis: number
  everything: boolean
  /** The wallets that pay. */
  from: readonly string[]
  /** Whether the user typed the amount in dollars. The satoshis then differ a little when they type it again. */
  inDollars: boolean
}

interface Ways {
  onSend: (request: SendRequest) => Promise<SendResult>
  onPay: (pay: () => Promise<Paid>) => Promise<Paid>
  /** Tells the user how a payment went if they have left this screen. */
  onNote: (text: string, isError?: boolean) => void
  /** The wallet that takes the change. */
  changeSourceId: string | undefined
}

const missed = missedPayment<Made>()

/** Makes payments for the send screen. Holds the payment that was made, or the error. */
export function usePayment({ onSend, onPay, onNote, changeSourceId }: Ways) {
  const [sending, setSending] = useState<'address' | 'person' | null>(null)
  const [trouble, setTrouble] = useState<Trouble | null>(null)
  const [made, setMade] = useState<Made | null>(null)
  const isShown = useIsShown()

  const send = async ({ kind, to, satoshis, everything, from, inDollars }: Order): Promise<Made> => {
    if (kind !== 'address')
      return {
        paid: await onPay(() => (kind === 'paymail' ? payPaymail : payByName)(to, satoshis, { isExact: !inDollars })),
      }
    const request = { to, satoshis, fromSourceIds: [...from], sweep: everything }
    return { result: await onSend({ ...request, ...(changeSourceId && { changeSourceId }) }), to }
  }

  /**
   * Returns "made" if the payment is now shown to the user, "unsure" if it failed but may have gone out, and otherwise
   * null.
   */
  const pay = async (order: Order): Promise<'made' | 'unsure' | null> => {
    setTrouble(null)
    const before = missed.take(order)
    if (before) {
      setMade(asMadeBefore(before.made, before.at))
      return 'made'
    }
    setSending(order.kind === 'address' ? 'address' : 'person')
    const isHeard = hearing()
    try {
      const now = await send(order)
      if (isShown()) {
        setMade(now)
        return 'made'
      }
      // After a lock, the wallet itself tells the user about a payment to a person. Don't remember that payment here as
      // well.
      if (order.kind === 'address' || isHeard()) missed.note(order, now)
      onNote(noteOf(now))
      return null
    } catch (failure) {
      const met = troubleOf(failure)
      if (isShown()) setTrouble(met)
      else onNote([met.title, met.text].filter(Boolean).join(' '), true)
      return met.unsure ? 'unsure' : null
    } finally {
      setSending(null)
    }
  }

  return { sending, trouble, made, pay, forgetTrouble: () => setTrouble(null), forgetMade: () => setMade(null) }
}
