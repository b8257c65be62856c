import { useState } from 'react'
import { hearing } from '#common/paying/hearing.ts'
import type { SendRequest, SendResult } from '#common/types/payments.ts'
import { useIsShown } from '#ui/use-is-shown.ts'
import { asMadeBefore, type Made, noteOf, payByName, payPaymail } from './made-payment.ts'
import { missedPayment } from './missed-payment.ts'
import type { Recipient } from './recipient.ts'
import type { Paid } from './sent.tsx'
import { type Trouble, troubleOf } from './trouble.ts'

export interface Order {
  kind: Recipient
  to: string
  satoshis: number
  everything: boolean
  /** The wallets that pay. */
  from: readonly string[]
  /** Whether the amount was typed in dollars. A minute later, the same dollars are a different number of satoshis. */
  inDollars: boolean
}

interface Ways {
  onSend: (request: SendRequest) => Promise<SendResult>
  onPay: (pay: () => Promise<Paid>) => Promise<Paid>
  /** Says how a payment went if its sender has left this screen. */
  onNote: (text: string, isError?: boolean) => void
  /** The wallet that takes the change. */
  changeSourceId: string | undefined
}

const missed = missedPayment<Made>()

/**
 * Makes payments, and keeps what the sender has to see: whether one is being sent, what was paid, and what went wrong.
 */
export function usePayment({ onSend, onPay, onNote, changeSourceId }: Ways) {
  const [sending, setSending] = useState<'address' | 'person' | null>(null)
  const [trouble, setTrouble] = useState<Trouble | null>(null)
  const [made, setMade] = useState<Made | null>(null)
  const isShown = useIsShown()

  const send = async ({ kind, to, satoshis, everything, from }: Order): Promise<Made> => {
    if (kind !== 'address')
      return { paid: await onPay(() => (kind === 'paymail' ? payPaymail : payByName)(to, satoshis)) }
    const request = { to, satoshis, fromSourceIds: [...from], sweep: everything }
    return { result: await onSend({ ...request, ...(changeSourceId && { changeSourceId }) }), to }
  }

  /**
   * Returns "made" if the sender now sees what was paid, and "unsure" if the payment may have gone out: the form must
   * then ask for exactly the same amount again. Otherwise returns null.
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
      // If the wallet was locked in the meantime, a payment to a person is noted elsewhere, and the next press finds it
      // there. Don't note it here as well, or the user would be told twice.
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
