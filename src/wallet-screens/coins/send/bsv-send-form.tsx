import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { explorerTxUrl } from '#common/addresses/explorer-pages.ts'
import { later } from '#common/clock.ts'
import { isUnpaid } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { bsvDecimalText, formatBsv, formatUsd, SATS_PER_BSV } from '#common/texts/money.ts'
import { shortId } from '#common/texts/short-text.ts'
import { BSV } from '#common/texts/typed-amount.ts'
import { MONEY_UNITS, satsOf, typedIn } from '#common/texts/typed-money.ts'
import type { PublicSource, WalletState } from '#common/types/wallet.ts'
import { calledHere } from '#people/known-person.ts'
import type { CoinsHub, SendBsv } from '#ui/coins/coins-hub.ts'
import { Button } from '#ui/controls/button.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { usePersonCalled } from '#ui/people/use-person.ts'
import { asBefore, type Elsewhere, moneyText, restText } from '../../send/amount.ts'
import { isTestAddress, recipientOf } from '../../send/recipient.ts'
import { NOT_AGAIN, wentOut } from '../../send/sent.tsx'
import { TestCoinsPanel } from '../../send/test-coins/test-coins-panel.tsx'
import { useSendingProgress } from '../../send/use-sending-progress.ts'
import { useUnsurePayments } from '../../send/use-unsure-payments.ts'
import { addressFor, bsvWhat } from './bsv-payment.ts'
import { SendFrame, SentView } from './send-frame.tsx'
import { type Busy, type Payment, useSendForm } from './use-send-form.ts'

const RELOAD_MS = 2_500

interface BsvSendFormProps extends Busy {
  hub: CoinsHub
  sendBsv: SendBsv
  /** The satoshis that the wallet can spend. */
  spendable: number
  elsewhere: Elsewhere
  sources: readonly PublicSource[]
  onState: (state: WalletState) => void
}

/** Sends BSV to an address, a name or a number. The amount can be typed in dollars or in BSV. */
export function BsvSendForm({ hub, sendBsv, spendable, elsewhere, sources, onState, ...busy }: BsvSendFormProps) {
  const { rate } = hub
  const form = useSendForm(busy)
  const kind = recipientOf(form.to)
  const who = usePersonCalled(kind === 'person' ? form.to : '')
  const [chosen, setChosen] = useState<'usd' | 'bsv'>('usd')
  const unit = rate > 0 ? chosen : 'bsv'
  const progress = useSendingProgress(busy.busy)

  /**
   * The text for the amount's field after a change between dollars and BSV. It is empty if the unit only changed
   * because the price was lost or found: typed dollars must not turn into BSV.
   */
  const next = useRef('')
  const takeNext = useEffectEvent(() => {
    form.setAmount(next.current)
    next.current = ''
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: the change of the unit is what counts.
  useEffect(() => takeNext(), [unit])

  const { to, amount, max, sent } = form
  const unsure = useUnsurePayments(busy.busy)
  const sats = max ? spendable : satsOf(amount, unit, rate)
  const inDollars = unit === 'usd'
  const turn = () => {
    const to = inDollars ? 'bsv' : 'usd'
    next.current = max ? '' : typedIn(amount, [unit, to], rate)
    setChosen(to)
  }
  const toTestNetwork = isTestAddress(to)

  const prepare = async (): Promise<Payment> => {
    const address = await addressFor(to)
    const paid = max ? sats : asBefore(sats, unit, address, unsure)
    const what = max ? `everything, ${moneyText(paid, rate && SATS_PER_BSV / rate)},` : bsvWhat(paid, amount, unit)
    return {
      what,
      to,
      ...(address !== to && { address }),
      send: async () => {
        const { txid, before } = await sendBsv(address, paid, max).catch((error: unknown) => {
          if (!isUnpaid(error) && inDollars && !max) {
            // The payment may have gone out. Fill in its exact BSV, so that another try is the same payment: dollars
            // would be a different amount once the price changes.
            next.current = bsvDecimalText(paid)
            setChosen('bsv')
          }
          throw error
        })
        later(RELOAD_MS, hub.reload)
        const payee = address === to ? shortId(to) : to
        const text =
          before === undefined ? `Sent ${max ? 'everything' : what} to ${payee}.` : `${wentOut(before)} ${NOT_AGAIN}`
        return { text, page: txid && explorerTxUrl(txid) }
      },
    }
  }

  const help = () => {
    if (max) return `Everything: ${formatBsv(spendable)} BSV, less the fee.`
    if (sats === 0) {
      const rest = restText(elsewhere)
      return `${formatBsv(spendable)} BSV ready to spend.${rest ? ` ${rest}` : ''}`
    }
    return rate > 0 ? null : 'Its value is not known just now.'
  }
  /** The typed amount in dollars if it was typed in BSV, and the other way round. */
  const other = () => {
    if (max || sats === 0) return null
    if (inDollars) return `${formatBsv(sats)} BSV`
    return rate > 0 ? formatUsd(sats / rate) : null
  }

  if (sent) return <SentView sent={sent} where="See it on chain" onAgain={form.again} onDone={hub.close} />
  return (
    <SendFrame
      form={form}
      to={{ label: 'Who it goes to', placeholder: 'Address, $name or #number', who }}
      amount={{
        label: 'How much',
        placeholder: inDollars ? '0.00' : '0.0',
        unit: max ? BSV : MONEY_UNITS[unit],
        other: other(),
      }}
      buttons={
        <>
          {rate > 0 && (
            <Pill title="Dollars or BSV" disabled={busy.busy} onClick={turn}>
              {inDollars ? 'in BSV' : 'in $'}
            </Pill>
          )}
          <Pill
            title="Everything this wallet can spend, less the fee"
            pressed={max}
            disabled={busy.busy}
            onClick={() => form.setMax(!max)}
          >
            Max
          </Pill>
        </>
      }
      help={help()}
      instead={
        toTestNetwork ? (
          <>
            <p>That's an address on BSV's test network: only test BSV goes there, from Test BSV below.</p>
            <Button kind="main" wide disabled>
              Review
            </Button>
            <TestCoinsPanel sources={sources} onState={onState} to={to} always />
          </>
        ) : kind === 'paymail' || (kind === 'person' && calledHere(to) === null) ? (
          <PaidElsewhere onGo={hub.close} />
        ) : null
      }
      ready={to !== '' && sats > 0}
      prepare={prepare}
      progress={progress?.step}
    />
  )
}

/** Leads to the wallet's own send screen, because this form only pays addresses, and people of this network. */
function PaidElsewhere({ onGo }: { onGo: () => void }) {
  const go = () => {
    onGo()
    announce('quenrix:tab', 'send')
  }
  return (
    <>
      <p>Use the wallet's Send to pay a paymail or a key.</p>
      <Button kind="main" wide onClick={go}>
        Open Send
      </Button>
    </>
  )
}
