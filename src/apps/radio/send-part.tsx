/*
 * Makes payments that are signed but kept off the network, and passes their bytes on to be played.
 * The wallet holds the list of waiting payments, and it is read again every five seconds and after
 * each change made here. A payment that is missing from a new reading was either ended by a button
 * here or handed on by somebody who heard it. To tell these apart, the buttons note the payment
 * before they ask the wallet. A transaction pasted as hex goes straight to the sound and is not
 * listed.
 */
import { useRef, useState } from 'react'
import { fromHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { formatBsv } from '#common/texts/money.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { amountOf, BSV } from '#common/texts/typed-amount.ts'
import type { KeptPayment } from '#common/types/payments.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Field, TextBox } from '#ui/controls/field.tsx'
import { Card } from '#ui/lists/card.tsx'
import { Details } from '#ui/lists/details.tsx'
import { AmountField } from '#ui/money/amount-field.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { useAction } from '#ui/use-action.ts'
import { useRead } from '#ui/use-read.ts'
import styles from './radio.module.css'

interface SendPartProps {
  /**
   * Takes the bare transaction; the envelope and the checks are added by the receiver of this
   * call.
   */
  onSay: (payload: Uint8Array) => void
  /** Stops the sound that is playing. */
  onHush: () => void
  tell: (status: string) => void
}

/** "14uPUKF…5kSw7". */
export const clipAddress = (text: string): string => (text.length > 14 ? `${text.slice(0, 7)}…${text.slice(-5)}` : text)

/** How often to look whether somebody who heard a payment has handed it on. */
const LOOK_AGAIN_MS = 5000

const ADDRESS = /^[13][1-9A-HJ-NP-Za-km-z]{25,34}$/

/** Lets the user make payments and play them as sound. Each stays listed until it is on the network or given up. */
export function SendPart({ onSay, onHush, tell }: SendPartProps) {
  const [to, setTo] = useState('')
  const [amount, setAmount] = useState('')
  const [raw, setRaw] = useState('')
  // What the last reading showed, to compare with the next one. It is a ref because a change to it
  // needs no new drawing.
  const shown = useRef<readonly KeptPayment[]>([])
  /** Payments that the user has just sent or given up with a button. The button itself says how that ended. */
  const ended = useRef(new Set<string>())
  const endHere = async <End,>({ txid }: KeptPayment, work: () => Promise<End>): Promise<End> => {
    // Noted before the work starts, because a reading can come in between and find the payment
    // gone already.
    ended.current.add(txid)
    try {
      // The `await` is needed: without it, a failure would leave this function without passing the
      // `catch`.
      return await work()
    } catch (error) {
      // The button failed, so if the payment disappears after all, a later reading should say so.
      ended.current.delete(txid)
      throw error
    }
  }
  const kept = useRead(
    'kept',
    async () => {
      const waiting = await window.quenrix.wallet.radioKept()
      const known = new Set(waiting.map(({ txid }) => txid))
      // Say A and B were shown and only B is waiting now: A is gone. If no button ended A,
      // somebody has handed it on, and the user is told.
      const gone = shown.current.filter(({ txid }) => !known.has(txid))
      const arrived = gone.find(({ txid }) => !ended.current.has(txid))
      if (arrived) tell(`Handed on. On the network: ${arrived.txid.slice(0, 16)}…`)
      // Remember payments that a button has ended or is ending. If the button fails although the payment went out, the
      // next reading tells the user.
      shown.current = [...waiting, ...gone.filter(({ txid }) => ended.current.has(txid))]
      return waiting
    },
    { every: LOOK_AGAIN_MS },
  )
  // The address and the amount are checked before the wallet is asked. The fields are emptied only
  // after it has made the payment, so what was typed is still there after a failure.
  const make = useAction(async () => {
    const address = to.trim()
    if (!ADDRESS.test(address)) throw new Failure('invalid', 'That is not an address to pay.')
    const satoshis = amountOf(amount, BSV, { missing: 'How much? In BSV, like 0.0001.' })
    const { rawTx } = await window.quenrix.wallet.radioPrepare(address, satoshis)
    // Two hex digits make a byte: 452 digits are 226 bytes.
    tell(`Payment ready, ${rawTx.length / 2} bytes. Not sent to the network: it goes by radio.`)
    setTo('')
    setAmount('')
    kept.again()
  })
  const sayPasted = useAction(async () => {
    const hex = raw.trim().toLowerCase()
    // Digits have to come in pairs, so an odd number of them is refused, and so is an empty field.
    // Whether the bytes are a transaction is found out later, by `onSay`.
    if (!/^([0-9a-f]{2})+$/.test(hex)) throw new Failure('invalid', 'That is not a transaction in hex.')
    onSay(fromHex(hex))
  })
  return (
    <>
      {kept.data?.map((payment) => (
        <MadePayment
          key={payment.reference}
          payment={payment}
          onSay={onSay}
          onHush={onHush}
          tell={tell}
          endHere={endHere}
          onGone={kept.again}
        />
      ))}
      <form
        className={styles.form}
        onSubmit={(event) => {
          // Otherwise the browser would submit the form itself and load the page anew.
          event.preventDefault()
          void make.run()
        }}
      >
        <Field label="To" placeholder="an address" mono value={to} onChange={setTo} />
        <AmountField
          label="Amount"
          placeholder="like 0.0001"
          unit={BSV}
          value={amount}
          onChange={setAmount}
          means={(satoshis) => `${groupDigits(Number(satoshis))} satoshis`}
        />
        <ErrorLine text={make.error} />
        <Button type="submit" kind={kept.data?.length ? 'plain' : 'main'} wide busy={make.busy}>
          {make.busy ? 'Making it…' : 'Make the payment'}
        </Button>
      </form>
      <Details name="A transaction you already have">
        <div className={styles.form}>
          <TextBox label="Its hex" placeholder="its hex, signed" mono value={raw} onChange={setRaw} />
          <ErrorLine text={sayPasted.error} />
          <Button wide onClick={sayPasted.run}>
            ▶ Send by radio
          </Button>
        </div>
      </Details>
      <p className="quiet">
        Play it out loud near another device listening in Quenrix, or into a radio's microphone. Nothing needs the
        internet until it is handed on.
      </p>
    </>
  )
}

interface MadePaymentProps extends SendPartProps {
  payment: KeptPayment
  /**
   * Wraps the wallet call of a button, so that the list doesn't also announce the payment as
   * handed on.
   */
  endHere: <End>(payment: KeptPayment, work: () => Promise<End>) => Promise<End>
  onGone: () => void
}

function MadePayment({ payment, onSay, onHush, tell, endHere, onGone }: MadePaymentProps) {
  const { reference, rawTx, satoshis, to, fee } = payment
  const commit = useAction(async () => {
    // The wallet finds the payment by its reference, while the list recognises it by its txid.
    const { txid } = await endHere(payment, () => window.quenrix.wallet.radioCommit(reference))
    tell(`Sent from here instead: ${txid.slice(0, 16)}…`)
    onGone()
  })
  const discard = useAction(async () => {
    // The sound stops first, so that a payment being let go is not played any further while the
    // wallet works.
    onHush()
    await endHere(payment, () => window.quenrix.wallet.radioDiscard(reference))
    tell('Let go. Its coins are free again. Anyone who heard it can still hand it on.')
    onGone()
  })
  // While one button works, the other is disabled, so a payment can't be sent and let go at the
  // same time from here. The working button shows that it is busy instead.
  const isBusy = commit.busy || discard.busy
  return (
    <Card>
      <p className={styles.amount}>
        <b>{formatBsv(satoshis)}</b> BSV <span className="quiet">to {clipAddress(to)}</span>
      </p>
      <p className="quiet">
        A fee of {groupDigits(fee)} satoshis. Signed, and not sent to the network: whoever hears it hands it on. Until
        then its coins are kept for it.
      </p>
      <ErrorLine text={commit.error ?? discard.error} />
      <Button kind="main" wide onClick={() => onSay(fromHex(rawTx))}>
        ▶ Send by radio
      </Button>
      <Buttons>
        <Button busy={commit.busy} disabled={isBusy && !commit.busy} onClick={commit.run}>
          Send it myself instead
        </Button>
        <Button busy={discard.busy} disabled={isBusy && !discard.busy} onClick={discard.run}>
          Let it go
        </Button>
      </Buttons>
    </Card>
  )
}
