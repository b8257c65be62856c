// What all send forms have in common: two fields, a second look at what goes where, and only then the payment.
import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { every } from '#common/clock.ts'
import { cleanErrorText } from '#common/errors.ts'
import { type Trouble, troubleOf } from '../../send/trouble.ts'

/** The dialog's own flag: while it is set, the user can't close the dialog or change its tab. */
export interface Busy {
  busy: boolean
  setBusy: (busy: boolean) => void
}

/**
 * A payment for the user to review. It holds nothing that a later edit or a new price could change, so what they
 * reviewed is what is paid.
 */
export interface Payment {
  /** "0.5 SOL". */
  what: string
  to: string
  /** The address that a name leads to, if a name was typed. */
  address?: string
  /** Why the address may be the wrong one. */
  doubt?: string
  /** What else the user should know before they pay, by label. */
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
  /** Counts the edits: a payment that was prepared before the last edit no longer matches the form. */
  const edits = useRef(0)
  const sending = useRef(false)

  const edited = () => {
    edits.current += 1
    setPreparing(false)
    // The user is correcting what was wrong. But keep the warning if a payment may have gone out.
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
        // Nothing was paid yet.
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
 * How often to read the balance. Giving up a silent service takes more than 20 seconds, and each reading ends the one
 * before it.
 */
const LOOK_MS = 60_000

/**
 * Keeps reading the balance while a payment may have gone out. The user is told to look at the balance, and must not
 * see an old one.
 */
export function useFreshBalance({ trouble }: SendForm, reload: () => void): void {
  const isUnsure = trouble?.unsure === true
  const look = useEffectEvent(reload)
  useEffect(() => {
    if (!isUnsure) return
    look()
    return every(LOOK_MS, () => look())
  }, [isUnsure])
}
