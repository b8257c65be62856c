// The state that the send forms in this folder share: the receiver, the amount, and the payment that the user reviews
// before it is sent.
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { every } from '#common/clock.ts'
import { cleanErrorText } from '#common/errors.ts'
import { type Trouble, troubleOf } from '../../send/trouble/trouble.ts'

/** While `busy` is set, the user can't close the dialog or change its tab. */
export interface Busy {
  busy: boolean
  setBusy: (busy: boolean) => void
}

/**
 * A payment for the user to review. It stays the same if the price changes in the meantime, so the user pays what they
 * reviewed.
 */
export interface Payment {
  /** The amount as text: "0.5 SOL". */
  what: string
  to: string
  /** The receiver's address, if the user typed a name. */
  address?: string
  /** A warning that the address may be wrong. */
  doubt?: string
  /** More facts for the review, by label: the fee, for example. */
  facts?: Readonly<Record<string, string>>
  send: () => Promise<Sent>
}

export interface Sent {
  text: string
  /** The payment's page on an explorer. */
  page?: string
}

export function useSendForm({ busy, setBusy }: Busy) {
  const [to, setTo] = useState('')
  const [amount, setAmount] = useState('')
  const [max, setMax] = useState(false)
  const [payment, setPayment] = useState<Payment | null>(null)
  const [preparing, setPreparing] = useState(false)
  const [sent, setSent] = useState<Sent | null>(null)
  const [trouble, setTrouble] = useState<Trouble | null>(null)
  /**
   * How often the user has edited the form. If they edit it while a payment is being prepared, that payment is dropped.
   */
  const edits = useRef(0)
  const sending = useRef(false)

  const edited = () => {
    edits.current += 1
    setPreparing(false)
    // Hide the error when the user edits the form. But keep the warning that a payment may have gone out.
    setTrouble((last) => (last?.unsure ? last : null))
    if (!sending.current) setPayment(null)
  }
  const clear = () => {
    setTo('')
    setAmount('')
    setMax(false)
  }

  return {
    to: to.trim(),
    toText: to,
    amount,
    max,
    payment,
    preparing,
    sent,
    trouble,
    busy,
    setTo: (text: string) => {
      edited()
      setTo(text)
    },
    setAmount: (text: string) => {
      edited()
      setAmount(text)
      setMax(false)
    },
    setMax: (on: boolean) => {
      edited()
      setMax(on)
    },
    review: async (prepare: () => Promise<Payment> | Payment) => {
      const edit = edits.current
      setTrouble(null)
      setSent(null)
      setPreparing(true)
      try {
        const prepared = await prepare()
        if (edit === edits.current) setPayment(prepared)
      } catch (failure) {
        // Preparing a payment sends nothing, so this error is never about money that may have gone out.
        if (edit === edits.current) setTrouble({ text: cleanErrorText(failure), unsure: false })
      }
      if (edit === edits.current) setPreparing(false)
    },
    back: edited,
    pay: async () => {
      if (!payment || sending.current) return
      sending.current = true
      setBusy(true)
      setTrouble(null)
      try {
        setSent(await payment.send())
        clear()
      } catch (failure) {
        setSent(null)
        setTrouble(troubleOf(failure))
      }
      sending.current = false
      setPayment(null)
      setBusy(false)
    },
    again: () => setSent(null),
  }
}

export type SendForm = ReturnType<typeof useSendForm>

/**
 * How often to read the balance. A new reading cancels the one that is running, which may need more than 20 seconds if
 * a service is silent.
 */
const LOOK_MS = 60_000

/** Keeps the balance up to date while a payment may have gone out, since the user is told to check the balance. */
export function useFreshBalance({ trouble }: SendForm, reload: () => void): void {
  const isUnsure = trouble?.unsure === true
  const look = useEffectEvent(reload)
  useEffect(() => {
    if (!isUnsure) return
    look()
    return every(LOOK_MS, () => look())
  }, [isUnsure])
}
