import { useState } from 'react'
import { messageOf } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { formatBsv, parseAmountSats } from '#common/texts/money.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import type { SendRequest, SendResult } from '#common/types/payments.ts'
import type { PublicSource, WalletState } from '#common/types/wallet.ts'
import { useBsvPrice } from '#ui/coins/bsv-price.ts'
import { Button } from '#ui/controls/button.tsx'
import { Check } from '#ui/controls/check.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Notice } from '#ui/notice.tsx'
import { useAction } from '#ui/use-action.ts'
import { useIsShown } from '#ui/use-is-shown.ts'
import { useRead } from '#ui/use-read.ts'
import { type AmountUnit, buttonAmount } from './amount.ts'
import { AmountField } from './amount-field.tsx'
import { PaymentSummary } from './payment-summary.tsx'
import { recipientOf, recipientText } from './recipient.ts'
import styles from './send.module.css'
import { type Paid, PaidCard, SentCard } from './sent-card.tsx'
import { TestCoinsPanel } from './test-coins-panel.tsx'
import { useSendingProgress } from './use-sending-progress.ts'

export interface SendScreenProps {
  /** What the paying wallets can spend now, in satoshis. */
  spendable: number
  /** The wallets that pay. */
  sourceIds: string[]
  /** The wallet that takes the change. */
  changeSourceId?: string | undefined
  sources: readonly PublicSource[]
  /** The shell runs another task of the user. */
  busy: boolean
  /** The balance is being read. */
  refreshing: boolean
  /** Resolves to nothing when the payment failed; the shell has said why. */
  onSend: (request: SendRequest) => Promise<SendResult | undefined>
  onState: (state: WalletState) => void
  /** Says how a payment went when its sender has left this screen. */
  onNote: (text: string, isError?: boolean) => void
}

/** Pays an address, a person or a paymail. Everything about the payment stands there before the button is pressed. */
export default function SendScreen(props: SendScreenProps) {
  const { spendable, sourceIds, changeSourceId, sources, busy, refreshing, onSend, onState, onNote } = props
  const [recipient, setRecipient] = useState('')
  const [amount, setAmount] = useState('')
  const [unit, setUnit] = useState<AmountUnit>('bsv')
  const [everything, setEverything] = useState(false)
  const [sent, setSent] = useState<SendResult | null>(null)
  const [paid, setPaid] = useState<Paid | null>(null)
  const isShown = useIsShown()
  const price = useBsvPrice()
  const feeRate = useRead('fee rate', () => window.quenrix.wallet.feeRate()).data ?? 0

  const to = recipient.trim()
  const kind = recipientOf(to)
  const satoshis = everything ? spendable : parseAmountSats(amount, unit)
  const paying = sources.filter(({ id }) => sourceIds.includes(id))
  const tooMuch = !everything && satoshis > spendable

  const clear = () => {
    setRecipient('')
    setAmount('')
    setEverything(false)
  }

  const payAddress = useAction(async () => {
    const result = await onSend({
      to,
      satoshis,
      fromSourceIds: sourceIds,
      sweep: everything,
      ...(changeSourceId && { changeSourceId }),
    })
    if (!result) return
    if (!isShown()) return onNote(`Sent ${formatBsv(result.satoshisSent)} BSV to ${shortMiddle(to)}.`)
    setSent(result)
    clear()
  })

  const payPerson = useAction(async () => {
    try {
      const outcome = await (kind === 'paymail' ? payPaymail(to, satoshis) : payByName(to, satoshis))
      if (!isShown()) return onNote([outcome.title, outcome.more].filter(Boolean).join(' '))
      setPaid(outcome)
      clear()
    } catch (failure) {
      if (isShown()) throw failure
      onNote(messageOf(failure), true)
    }
  })

  const progress = useSendingProgress(payAddress.busy)
  const sending = payAddress.busy || payPerson.busy
  const canSend =
    (kind === 'address' || ((kind === 'person' || kind === 'paymail') && !everything)) &&
    (everything || (satoshis > 0 && !tooMuch)) &&
    !busy

  if (sent) return <SentCard result={sent} sources={sources} onAgain={() => setSent(null)} />
  if (paid) return <PaidCard paid={paid} onAgain={() => setPaid(null)} />

  return (
    <div className={styles.screen}>
      <h1>Send</h1>
      {paying.length > 0 && paying.every(({ kind }) => kind === 'watch') && (
        <Notice tone="warn" title="This wallet is only watched.">
          Quenrix has its addresses, not its keys, so nothing can be sent from it. Choose another wallet above.
        </Notice>
      )}
      <Field
        label="Send to"
        placeholder="Address, name, #number or a paymail"
        mono={kind === 'address' || kind === 'test-address'}
        autoCapitalize="none"
        autoComplete="off"
        spellCheck={false}
        enterKeyHint="next"
        disabled={sending}
        value={recipient}
        onChange={(event) => {
          payPerson.clearError()
          setRecipient(event.target.value)
        }}
        error={kind === 'unknown' ? recipientText(kind, to) : payPerson.error}
        hint={recipientText(kind, to)}
      />
      {kind === 'test-address' ? (
        <TestCoinsPanel sources={sources} to={to} always onState={onState} />
      ) : (
        <>
          <AmountField
            text={everything ? '' : amount}
            onText={setAmount}
            unit={unit}
            onUnit={setUnit}
            disabled={everything || sending}
            usdPerBsv={price?.usd}
            error={tooMuch ? `That is more than the ${formatBsv(spendable)} BSV you have ready to spend.` : null}
          />
          <Check
            label={`Send everything (${formatBsv(spendable)} BSV, minus the fee)`}
            hint={
              everything && kind !== 'address' && kind !== 'nobody'
                ? 'Everything can only go to an address.'
                : undefined
            }
            checked={everything}
            onChange={setEverything}
            disabled={sending}
          />
          <PaymentSummary
            to={kind === 'unknown' ? '' : to}
            satoshis={satoshis}
            everything={everything}
            feePerKb={feeRate}
            usdPerBsv={price?.usd}
            paidFrom={paying.map(({ label }) => label)}
          />
          <Button
            kind="main"
            wide
            busy={sending}
            disabled={!canSend && !sending}
            onClick={kind === 'address' ? payAddress.run : payPerson.run}
          >
            {sending
              ? `Sending…${progress?.seconds ? ` ${progress.seconds} s` : ''}`
              : busy
                ? 'Wait, the wallet is busy…'
                : everything
                  ? 'Send everything'
                  : `Send ${buttonAmount(amount, unit)}`}
          </Button>
          <p role="status" className={styles.status}>
            {payAddress.busy
              ? progress?.step && `Now ${progress.step}.`
              : refreshing && "Your balance is being refreshed. You can send now; it won't wait."}
          </p>
        </>
      )}
    </div>
  )
}

async function payPaymail(paymail: string, satoshis: number): Promise<Paid> {
  const { satoshis: paid, to, told, why } = await window.quenrix.paymail.send(hosts.reader, paymail, satoshis)
  const title = `${groupDigits(paid)} sats sent to ${to}.`
  if (told) return { title }
  return {
    title,
    more: `Their wallet has not said it got it yet${why ? ` (${why})` : ''}; it is on chain all the same.`,
  }
}

async function payByName(name: string, satoshis: number): Promise<Paid> {
  await window.quenrix.pay.send(hosts.reader, name, satoshis)
  return {
    title: `${groupDigits(satoshis)} sats are on their way to ${name}.`,
    more: `They arrive when ${name} accepts them.`,
  }
}
