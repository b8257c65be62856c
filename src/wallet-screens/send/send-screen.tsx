import { useState } from 'react'
import { announce } from '#common/events.ts'
import { payingSince } from '#common/paying/paying-now.ts'
import { bsvDecimalText, formatBsv, SATS_PER_BSV } from '#common/texts/money.ts'
import { inOurDigits, readingNote } from '#common/texts/typed-amount.ts'
import { MONEY_UNITS, satsOf } from '#common/texts/typed-money.ts'
import type { SendRequest, SendResult } from '#common/types/payments.ts'
import type { PublicSource, WalletState } from '#common/types/wallet.ts'
import { useBsvPrice } from '#ui/coins/bsv-price.ts'
import { Button } from '#ui/controls/button.tsx'
import { Check } from '#ui/controls/check.tsx'
import { TaskFoot } from '#ui/frame/task-page.tsx'
import { wantsSecondLook } from '#ui/money/second-look.tsx'
import { Notice } from '#ui/notice.tsx'
import { useOnline } from '#ui/page/use-online.ts'
import { usePersonCalled } from '#ui/people/use-person.ts'
import { UploadProgress } from '#ui/upload-progress.tsx'
import { useRead } from '#ui/use-read.ts'
import { asBefore, buttonAmount, feeText, moneyText, restText, simpleFee } from './amount.ts'
import { AmountPart, type TypedAmount } from './amount-part.tsx'
import { FeeRow } from './fee-row.tsx'
import { PaymentAsk } from './payment-ask.tsx'
import { ReceiverField } from './receiver-field.tsx'
import { type Recipient, recipientOf } from './recipient.ts'
import styles from './send.module.css'
import { type Paid, PaidPage, SentPage } from './sent.tsx'
import { TestCoinsPanel } from './test-coins/test-coins-panel.tsx'
import { TroubleNotice } from './trouble/trouble-notice.tsx'
import { usePayment } from './use-payment.ts'
import { useSendingProgress } from './use-sending-progress.ts'
import { useUnsurePayments } from './use-unsure-payments.ts'

interface SendScreenProps {
  /** What these wallets can spend now, in satoshis. */
  spendableOf: (sourceIds: readonly string[]) => number
  /** The wallets that pay. */
  sourceIds: string[]
  /** The wallets whose balance the user has seen. */
  shownSourceIds: readonly string[]
  /** How many satoshis of the shown balance are on watched addresses. */
  watched?: number
  /** The wallet of the active identity. Payments to people and paymails can only come from this wallet. */
  identitySourceId?: string
  /** The wallet that takes the change. */
  changeSourceId?: string
  sources: readonly PublicSource[]
  /** Whether the app is busy with a task for the user, such as a payment. */
  busy: boolean
  /** Whether the balance is being read. */
  refreshing: boolean
  onSend: (request: SendRequest) => Promise<SendResult>
  /** Runs a payment to a person or a paymail. */
  onPay?: (pay: () => Promise<Paid>) => Promise<Paid>
  onState: (state: WalletState) => void
  /** Tells the user how a payment went if they have left this screen. */
  onNote: (text: string, isError?: boolean) => void
}

/** After this time, the user can stop the payment. Most payments are signed much sooner. */
const STOP_AFTER_SECONDS = 5

const NO_AMOUNT: TypedAmount = { text: '', unit: 'bsv', everything: false }

/** Sends BSV to an address, a person or a paymail. */
export default function SendScreen(props: SendScreenProps) {
  const { spendableOf, sourceIds, shownSourceIds, identitySourceId, changeSourceId, sources, busy, refreshing } = props
  const { onSend, onPay = (pay) => pay(), onState, onNote, watched = 0 } = props
  const [recipient, setRecipient] = useState('')
  const [typed, setTyped] = useState(NO_AMOUNT)
  /**
   * The satoshis that the user is asked to confirm; null if they are not being asked. The amount stays the same if the
   * price changes in the meantime.
   */
  const [asked, setAsked] = useState<number | null>(null)
  const payment = usePayment({ onSend, onPay, onNote, changeSourceId })
  const { made, trouble } = payment
  const isSending = payment.sending !== null
  const isOnline = useOnline()
  const usd = useBsvPrice()?.usd
  const feeRate = useRead('fee rate', () => window.quenrix.wallet.feeRate()).data ?? 0
  const unsure = useUnsurePayments(isSending)
  const progress = useSendingProgress(payment.sending === 'address')

  const { text, unit, everything } = typed
  const to = inOurDigits(recipient).trim()
  const kind = recipientOf(to)
  const who = usePersonCalled(kind === 'person' ? to : '')
  const isByName = kind === 'person' || kind === 'paymail'
  const payerIds = isByName && identitySourceId && sourceIds.length > 1 ? [identitySourceId] : sourceIds
  const spendable = spendableOf(payerIds)
  const paying = sources.filter(({ id }) => payerIds.includes(id))
  const satoshis = everything ? spendable : asBefore(satsOf(text, unit, usd ? SATS_PER_BSV / usd : 0), unit, to, unsure)

  const onlyOne = payerIds === sourceIds ? '' : `: people are paid from ${paying[0]?.label} only`
  /** How much the user can spend. Also in dollars if they type dollars. */
  const ready = unit === 'usd' ? moneyText(spendable, usd) : `${formatBsv(spendable)} BSV`
  const whereRest = restText({ others: spendableOf(shownSourceIds) - spendable, watched }, onlyOne)
  const lack = everything
    ? null
    : satoshis > spendable
      ? sentences(`That is more than the ${ready} you have ready to spend.`, whereRest)
      : satoshis > 0 && satoshis + simpleFee(feeRate) > spendable
        ? sentences('That leaves nothing for the fee.', !isByName && 'Press Max to send all there is.')
        : null
  const why = whyNot({ kind, everything, satoshis, isOnline })
  const isAmbiguous = !everything && readingNote(text, MONEY_UNITS[unit]) !== null

  const pay = async (sats: number) => {
    setAsked(null)
    const inDollars = unit === 'usd'
    const end = await payment.pay({ kind, to, satoshis: sats, everything, from: payerIds, inDollars })
    if (end === 'made') {
      setRecipient('')
      setTyped({ ...NO_AMOUNT, unit })
    }
    // The payment may have gone out. Fill in its exact BSV, so that another try is the same payment: dollars would be a
    // different amount once the price changes.
    if (end === 'unsure' && inDollars && !everything) setTyped({ ...typed, text: bsvDecimalText(sats), unit: 'bsv' })
  }

  if (made) {
    const page = { usdPerBsv: usd, onAgain: payment.forgetMade }
    return 'paid' in made ? <PaidPage paid={made.paid} {...page} /> : <SentPage {...made} sources={sources} {...page} />
  }

  const receiver = (
    <ReceiverField
      text={recipient}
      kind={kind}
      who={who}
      isOwn={sources.some((one) => one.kind !== 'watch' && one.keys.some(({ address }) => address === to))}
      disabled={isSending}
      failed={trouble !== null}
      onChange={(next) => {
        payment.forgetTrouble()
        setRecipient(next)
      }}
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

  const label = isSending ? (
    // Hide the seconds from screen readers, which would read out each of them.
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
    `Send ${buttonAmount(text, unit, satoshis, usd)}`
  )
  /**
   * Whether to tell the user to look at their activity before they pay again. A person or a paymail might get the money
   * twice.
   */
  const looksFirst = trouble?.unsure === true && kind !== 'address'

  return (
    <>
      {paying.length > 0 && paying.every(({ kind }) => kind === 'watch') && (
        <Notice tone="warn" title="This wallet is only watched.">
          Quenrix has its addresses, not its keys, so nothing can be sent from it. Choose another wallet above.
        </Notice>
      )}
      <AmountPart
        typed={typed}
        satoshis={satoshis}
        spendable={spendable}
        usdPerBsv={usd}
        // The balance is already without the payment while its payee is being told.
        error={isSending ? null : lack}
        help={
          satoshis === 0
            ? sentences(`${ready} ready to spend.`, whereRest)
            : usd
              ? null
              : 'Its value is not known just now.'
        }
        disabled={isSending}
        failed={trouble !== null}
        onChange={(next) => {
          payment.forgetTrouble()
          setTyped(next)
        }}
      />
      {receiver}
      {trouble ? (
        <TroubleNotice trouble={trouble} />
      ) : (
        <FeeRow feePerKb={feeRate} usdPerBsv={usd} paidFrom={paying.map(({ label }) => label)}>
          <Check
            label={`Send everything (${formatBsv(spendable)} BSV, minus the fee)`}
            checked={everything}
            onChange={(next) => setTyped({ ...typed, everything: next })}
            disabled={isSending}
          />
        </FeeRow>
      )}
      <TaskFoot stays>
        <p role="status" className={styles.status}>
          {isSending
            ? progress?.step && `Now ${progress.step}.`
            : (why ?? (refreshing && "Your balance is being refreshed. You can send now; it won't wait."))}
        </p>
        {isSending && <UploadProgress />}
        {looksFirst && (
          <Button kind="main" wide onClick={() => announce('quenrix:tab', 'activity')}>
            Activity
          </Button>
        )}
        <Button
          kind={looksFirst ? 'quiet' : 'main'}
          wide
          busy={isSending}
          disabled={!isSending && (why !== null || lack !== null || busy)}
          onClick={() => (wantsSecondLook(satoshis, usd) || isAmbiguous ? setAsked(satoshis) : void pay(satoshis))}
        >
          {label}
        </Button>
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

/** Returns why the send button is disabled; null if it is enabled, or if another text already says why. */
function whyNot({ kind, everything, satoshis, isOnline }: Wish): string | null {
  if (!isOnline) return 'There is no connection. What you typed is kept.'
  if (everything && (kind === 'person' || kind === 'paymail')) return 'To send everything, use an address.'
  if (kind === 'unknown') return 'Type an address, name, #number or paymail.'
  if (kind === 'mistyped') return 'Check the address.'
  if (satoshis === 0) return kind === 'nobody' ? 'Type how much, and who gets it.' : 'Type how much.'
  return kind === 'nobody' ? 'Say who gets it.' : null
}

const sentences = (...all: readonly (string | false | null | undefined)[]): string => all.filter(Boolean).join(' ')
