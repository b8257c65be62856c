import { useState } from 'react'
import { messageOf, PAID_UNTOLD } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { hosts } from '#common/hosts.ts'
import { hearing } from '#common/paying/hearing.ts'
import { payingSince } from '#common/paying/paying-now.ts'
import { bsvDecimalText, formatBsv, SATS_PER_BSV } from '#common/texts/money.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { shortMiddle } from '#common/texts/short-text.ts'
import { BSV, readingNote } from '#common/texts/typed-amount.ts'
import { MONEY_UNITS, type MoneyUnit, satsOf, typedIn } from '#common/texts/typed-money.ts'
import type { SendRequest, SendResult } from '#common/types/payments.ts'
import type { PublicSource, WalletState } from '#common/types/wallet.ts'
import { useBsvPrice } from '#ui/coins/bsv-price.ts'
import { useCoinsHub } from '#ui/coins/coins-hub.ts'
import { Button } from '#ui/controls/button.tsx'
import { Check } from '#ui/controls/check.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { PillSelect } from '#ui/controls/pill-select.tsx'
import { TaskFoot } from '#ui/frame/task-page.tsx'
import { AmountEntry } from '#ui/money/amount-entry.tsx'
import { wantsSecondLook } from '#ui/money/second-look.tsx'
import { Notice } from '#ui/notice.tsx'
import { useOnline } from '#ui/page/use-online.ts'
import { usePersonCalled } from '#ui/people/use-person.ts'
import { UploadProgress } from '#ui/upload-progress.tsx'
import { useIsShown } from '#ui/use-is-shown.ts'
import { useRead } from '#ui/use-read.ts'
import { asBefore, buttonAmount, feeText, moneyText, restText, simpleFee, UNIT_NAMES, worthText } from './amount.ts'
import { FeeRow } from './fee-row.tsx'
import { missedPayment } from './missed-payment.ts'
import { PaymentAsk } from './payment-ask.tsx'
import { ReceiverField } from './receiver-field.tsx'
import { type Recipient, recipientOf } from './recipient.ts'
import styles from './send.module.css'
import { NOT_AGAIN, type Paid, PaidPage, SentPage, wentOut } from './sent.tsx'
import { TestCoinsPanel } from './test-coins-panel.tsx'
import { type Trouble, troubleOf } from './trouble.ts'
import { TroubleNotice } from './trouble-notice.tsx'
import { useSendingProgress } from './use-sending-progress.ts'
import { useUnsurePayments } from './use-unsure-payments.ts'

interface SendScreenProps {
  /** What these wallets can spend now, in satoshis. */
  spendableOf: (sourceIds: readonly string[]) => number
  /** The wallets that pay. */
  sourceIds: string[]
  /** The wallets whose balance the user has seen. */
  shownSourceIds: readonly string[]
  /** What of that balance is only watched, in satoshis. */
  watched?: number
  /** The wallet that speaks for the user. It alone pays people and paymails. */
  identitySourceId?: string
  /** The wallet that takes the change. */
  changeSourceId?: string
  sources: readonly PublicSource[]
  /** The shell runs another task of the user. */
  busy: boolean
  /** The balance is being read. */
  refreshing: boolean
  onSend: (request: SendRequest) => Promise<SendResult>
  /** The same for a person or a paymail. */
  onPay?: (pay: () => Promise<Paid>) => Promise<Paid>
  onState: (state: WalletState) => void
  /** Says how a payment went when its sender has left this screen. */
  onNote: (text: string, isError?: boolean) => void
}

/** Most payments are signed long before. */
const STOP_AFTER_SECONDS = 5

type Outcome = { result: SendResult; to: string } | { paid: Paid }

const missed = missedPayment<Outcome>()

/** Pays an address, a person or a paymail. Everything about the payment stands there before the button is pressed. */
export default function SendScreen(props: SendScreenProps) {
  const { spendableOf, sourceIds, shownSourceIds, identitySourceId, changeSourceId, sources, busy, refreshing } = props
  const { onSend, onPay = (pay) => pay(), onState, onNote, watched = 0 } = props
  const [recipient, setRecipient] = useState('')
  const [amount, setAmount] = useState('')
  const [unit, setUnit] = useState<MoneyUnit>('bsv')
  const [everything, setEverything] = useState(false)
  /** The satoshis that are asked about: a new price must not change them between the question and the answer. */
  const [asked, setAsked] = useState<number | null>(null)
  const [sending, setSending] = useState<'address' | 'person' | null>(null)
  const [trouble, setTrouble] = useState<Trouble | null>(null)
  const [outcome, setOutcome] = useState<Outcome | null>(null)
  const isShown = useIsShown()
  const isOnline = useOnline()
  const hub = useCoinsHub()
  const usd = useBsvPrice()?.usd
  /** Satoshis for a dollar; 0 while unknown. */
  const rate = usd ? SATS_PER_BSV / usd : 0
  const feeRate = useRead('fee rate', () => window.quenrix.wallet.feeRate()).data ?? 0
  const unsure = useUnsurePayments(sending !== null)
  const progress = useSendingProgress(sending === 'address')

  const to = recipient.trim()
  const kind = recipientOf(to)
  const who = usePersonCalled(outcome && 'paid' in outcome ? outcome.paid.to : kind === 'person' ? to : '')
  const isByName = kind === 'person' || kind === 'paymail'
  const payerIds = isByName && identitySourceId && sourceIds.length > 1 ? [identitySourceId] : sourceIds
  const spendable = spendableOf(payerIds)
  const typed = satsOf(amount, unit, rate)
  const satoshis = everything ? spendable : asBefore(typed, unit, to, unsure)
  const paying = sources.filter(({ id }) => payerIds.includes(id))
  const tooMuch = !everything && satoshis > spendable
  const isAllButFee = !everything && !tooMuch && satoshis > 0 && satoshis + simpleFee(feeRate) > spendable
  const onlyOne = payerIds === sourceIds ? '' : `: people are paid from ${paying[0]?.label} only`
  /** Whoever types dollars compares dollars. */
  const ready = unit === 'usd' ? moneyText(spendable, usd) : `${formatBsv(spendable)} BSV`
  const whereRest = restText({ others: spendableOf(shownSourceIds) - spendable, watched }, onlyOne)
  const why = whyNot({ kind, everything, satoshis, isOnline })
  /** Others may read it as another amount. */
  const isOdd = !everything && readingNote(amount, MONEY_UNITS[unit]) !== null
  const canSend = why === null && !tooMuch && !isAllButFee && !busy

  const change = (edit: () => void) => {
    setTrouble(null)
    edit()
  }
  const clear = () => {
    setRecipient('')
    setAmount('')
    setEverything(false)
  }

  const payAddress = async (sats: number): Promise<Outcome> => {
    const result = await onSend({
      to,
      satoshis: sats,
      fromSourceIds: sourceIds,
      sweep: everything,
      ...(changeSourceId && { changeSourceId }),
    })
    return { result, to }
  }

  const payPerson = async (sats: number): Promise<Outcome> => ({
    paid: await onPay(() => (kind === 'paymail' ? payPaymail : payByName)(to, sats)),
  })

  const pay = async (sats: number) => {
    setAsked(null)
    setTrouble(null)
    const sent = { from: payerIds, to, satoshis: sats, inDollars: unit === 'usd' }
    const before = missed.take(sent)
    if (before) {
      setOutcome(asMadeBefore(before.made, before.at))
      return clear()
    }
    setSending(kind === 'address' ? 'address' : 'person')
    const isHeard = hearing()
    try {
      const made = await (kind === 'address' ? payAddress : payPerson)(sats)
      if (!isShown()) {
        // Behind a lock, a payment to a person is kept for the next press as it is: nobody is told twice.
        if (kind === 'address' || isHeard()) missed.note(sent, made)
        onNote(noteOf(made))
      } else {
        setOutcome(made)
        clear()
      }
    } catch (failure) {
      const met = troubleOf(failure)
      if (isShown()) setTrouble(met)
      else onNote(sentences(met.title, met.text), true)
      // Dollars would be another amount by the next price, and so another payment.
      if (met.unsure && unit === 'usd' && !everything) {
        setUnit('bsv')
        setAmount(bsvDecimalText(sats))
      }
    }
    setSending(null)
  }

  if (outcome) {
    const again = () => setOutcome(null)
    return 'paid' in outcome ? (
      <PaidPage paid={outcome.paid} usdPerBsv={usd} who={who} onAgain={again} />
    ) : (
      <SentPage {...outcome} usdPerBsv={usd} who={null} sources={sources} onAgain={again} />
    )
  }

  const receiver = (
    <ReceiverField
      text={recipient}
      kind={kind}
      who={who}
      isOwn={hub?.ids.some(({ identityAddress }) => identityAddress === to) ?? false}
      disabled={sending !== null}
      failed={trouble !== null}
      onChange={(text) => change(() => setRecipient(text))}
    />
  )
  if (kind === 'test-address') {
    return (
      <>
        {receiver}
        <TestCoinsPanel sources={sources} to={to} always onState={onState} />
      </>
    )
  }

  const label = sending ? (
    // Its name stays the same: a screen reader would say each new second.
    <>Sending…{progress?.seconds ? <span aria-hidden="true">{` ${progress.seconds} s`}</span> : ''}</>
  ) : busy ? (
    payingSince() === null ? (
      'Wait, your wallets are being read…'
    ) : (
      'The last payment is still going out…'
    )
  ) : everything ? (
    'Send everything'
  ) : (
    `Send ${buttonAmount(amount, unit, satoshis, usd)}`
  )
  /** Paid again, a person may get it twice: looking comes first. */
  const looksFirst = trouble?.unsure === true && kind !== 'address'
  const send = (
    <Button
      kind={looksFirst ? 'quiet' : 'main'}
      wide
      busy={sending !== null}
      disabled={!canSend && !sending}
      onClick={() => (wantsSecondLook(satoshis, usd) || isOdd ? setAsked(satoshis) : void pay(satoshis))}
    >
      {label}
    </Button>
  )

  return (
    <>
      {paying.length > 0 && paying.every(({ kind }) => kind === 'watch') && (
        <Notice tone="warn" title="This wallet is only watched.">
          Quenrix has its addresses, not its keys, so nothing can be sent from it. Choose another wallet above.
        </Notice>
      )}
      <div className={styles.amount}>
        <AmountEntry
          label="Amount"
          placeholder={everything ? formatBsv(spendable) : unit === 'sats' ? '0' : '0.00'}
          unit={everything ? BSV : MONEY_UNITS[unit]}
          everything={everything}
          value={everything ? '' : amount}
          onChange={(text) => change(() => setAmount(text))}
          disabled={everything || sending !== null}
          other={satoshis > 0 ? otherText(satoshis, everything ? 'bsv' : unit, usd) : null}
          error={
            tooMuch
              ? sentences(`That is more than the ${ready} you have ready to spend.`, whereRest)
              : isAllButFee
                ? sentences('That leaves nothing for the fee.', !isByName && 'Press Max to send all there is.')
                : null
          }
          help={
            satoshis === 0
              ? sentences(`${ready} ready to spend.`, whereRest)
              : !usd && 'Its value is not known just now.'
          }
        >
          {!trouble && (
            <>
              <PillSelect
                label="Unit"
                options={UNIT_NAMES.filter(([id]) => id !== 'usd' || usd || unit === 'usd')}
                value={unit}
                disabled={everything || sending !== null}
                onChange={(next) => {
                  // The same money, in other digits.
                  setAmount(typedIn(amount, [unit, next], rate))
                  setUnit(next)
                }}
              />
              <Pill
                title="Everything this wallet can spend, less the fee"
                pressed={everything}
                disabled={sending !== null || spendable === 0}
                onClick={() => setEverything(!everything)}
              >
                Max
              </Pill>
            </>
          )}
        </AmountEntry>
      </div>
      {receiver}
      {trouble ? (
        <TroubleNotice trouble={trouble} />
      ) : (
        <FeeRow feePerKb={feeRate} usdPerBsv={usd} paidFrom={paying.map(({ label }) => label)}>
          <Check
            label={`Send everything (${formatBsv(spendable)} BSV, minus the fee)`}
            checked={everything}
            onChange={setEverything}
            disabled={sending !== null}
          />
        </FeeRow>
      )}
      <TaskFoot stays>
        <p role="status" className={styles.status}>
          {sending
            ? progress?.step && `Now ${progress.step}.`
            : (why ?? (refreshing && "Your balance is being refreshed. You can send now; it won't wait."))}
        </p>
        {sending && <UploadProgress />}
        {looksFirst && (
          <Button kind="main" wide onClick={() => announce('quenrix:tab', 'activity')}>
            Activity
          </Button>
        )}
        {send}
        {progress?.canStop && (progress.seconds ?? 0) >= STOP_AFTER_SECONDS && (
          <Button kind="quiet" wide onClick={() => announce('quenrix:stop-sending')}>
            Stop
          </Button>
        )}
      </TaskFoot>
      {asked !== null && (
        <PaymentAsk
          what={everything ? `everything, ${moneyText(asked, usd)},` : moneyText(asked, usd)}
          to={to}
          who={who}
          facts={{ Fee: feeRate > 0 ? feeText(simpleFee(feeRate), usd) : 'a little' }}
          onYes={() => void pay(asked)}
          onClose={() => setAsked(null)}
        />
      )}
    </>
  )
}

interface Wish {
  kind: Recipient
  everything: boolean
  satoshis: number
  isOnline: boolean
}

/** Why the button is off, where nothing above it says so; null when it can be pressed. */
function whyNot({ kind, everything, satoshis, isOnline }: Wish): string | null {
  if (!isOnline) return 'There is no connection. What you typed is kept.'
  if (everything && (kind === 'person' || kind === 'paymail')) return 'To send everything, use an address.'
  if (kind === 'unknown') return 'Say who gets it, in one of these ways.'
  if (kind === 'mistyped') return 'Check the address.'
  if (satoshis === 0) return kind === 'nobody' ? 'Type how much, and who gets it.' : 'Type how much.'
  return kind === 'nobody' ? 'Say who gets it.' : null
}

/** The same money in the other currency. */
function otherText(satoshis: number, unit: MoneyUnit, usdPerBsv: number | undefined): string | undefined {
  if (unit === 'usd') return `${formatBsv(satoshis)} BSV`
  return usdPerBsv === undefined ? undefined : worthText(satoshis, usdPerBsv)
}

const sentences = (...all: readonly (string | false | null | undefined)[]): string => all.filter(Boolean).join(' ')

/** `before`: when it went out. */
const asMadeBefore = (made: Outcome, before: number): Outcome =>
  'paid' in made ? { paid: { ...made.paid, before } } : { ...made, result: { ...made.result, before } }

const noteOf = (made: Outcome): string => {
  const { before } = 'paid' in made ? made.paid : made.result
  if (before !== undefined) return sentences(wentOut(before), NOT_AGAIN)
  return 'paid' in made
    ? sentences(made.paid.told, made.paid.more)
    : `Sent ${formatBsv(made.result.satoshisSent)} BSV to ${shortMiddle(made.to)}.`
}

async function payPaymail(paymail: string, satoshis: number): Promise<Paid> {
  const { satoshis: paid, to, told, why, before } = await window.quenrix.paymail.send(hosts.reader, paymail, satoshis)
  return {
    to,
    satoshis: paid,
    before,
    told: `${groupDigits(paid)} sats sent to ${to}.`,
    ...(!told && {
      more: `Their wallet has not said it got it yet${why ? ` (${why})` : ''}; it is on chain all the same.`,
    }),
  }
}

async function payByName(name: string, satoshis: number): Promise<Paid> {
  const paid = (amount: number, more: string) => ({
    to: name,
    satoshis: amount,
    told: `${groupDigits(amount)} sats are on their way to ${name}.`,
    more,
  })
  try {
    const { before, amount } = await window.quenrix.pay.send(hosts.reader, name, satoshis)
    return { ...paid(amount, 'The money arrives when they accept it.'), before }
  } catch (error) {
    // As a trouble it would stand above the button that pays once more.
    if (messageOf(error) !== PAID_UNTOLD) throw error
    return paid(satoshis, PAID_UNTOLD)
  }
}
