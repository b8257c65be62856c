/*
 * Sends MNEE from the active identity's address and checks that the amount and its fee both fit
 * into what that address holds. The typed text becomes atomic units, which choose the fee from a
 * list that is read separately. Until a fee is known the payment cannot be reviewed, and a failed
 * read offers another try. After a payment the balances are reloaded with a short delay, and the
 * form stays open under a notice.
 */
import { MNEE, mneeFee, mneeFromAtomic, mneeToAtomic } from '#chains/catalogue/mnee-amounts.ts'
import { mneeMoney, mneeMostText, readMneeFees } from '#chains/catalogue/mnee-reader.ts'
import { later } from '#common/clock.ts'
import { amountIn } from '#common/texts/typed-amount.ts'
import type { CoinsHub } from '#ui/coins/coins-hub.ts'
import { Button } from '#ui/controls/button.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { useRead } from '#ui/use-read.ts'
import { mneeSentText } from '../../send/mnee-sent.ts'
import { isBsvReceiver, receiverWarning } from './receiver.ts'
import styles from './send.module.css'
import { SendFrame } from './send-frame.tsx'
import { type Busy, type Payment, useFreshBalance, useSendForm } from './use-send-form.ts'

const RELOAD_MS = 3_000

/**
 * Sends MNEE, a dollar coin on BSV, from the active identity's address. The sender pays MNEE's fee on top of the
 * amount.
 */
export function MneeSendForm({ hub, ...busy }: Busy & { hub: CoinsHub }) {
  const { active, mnee } = hub
  const form = useSendForm(busy)
  useFreshBalance(form, hub.reload)
  const fees = useRead('fees', readMneeFees)
  const { to, amount, sent } = form

  const units = Number(amountIn(amount, MNEE))
  const dollars = mneeFromAtomic(units)
  const fee = mneeFee(units, fees.data ?? [])
  // MNEE at the wallet's other addresses does not count, because the payment comes from this one.
  // An address without an entry holds 0.
  const held = mnee?.by.find(({ address }) => address === active?.identityAddress)?.dollars ?? 0
  // With $5.00 held, 4.99 fits exactly if the fee is $0.01, and 5.00 does not. A null fee counts
  // as 0 here, which is harmless because `ready` demands a known fee.
  const tooMuch = units > 0 && units + (fee ?? 0) > mneeToAtomic(held)
  const isAddress = isBsvReceiver(to)

  const prepare = (): Payment => ({
    what: `${mneeMoney(dollars)} MNEE`,
    to,
    facts: { Fee: mneeMoney(mneeFromAtomic(fee ?? 0)) },
    // `to` and `dollars` are those of the render in which the review was prepared, so later typing
    // does not change what is sent.
    send: async () => {
      const receipt = await window.quenrix.mnee.send(to, dollars)
      later(RELOAD_MS, hub.reload)
      return { text: mneeSentText(receipt, dollars, to) }
    },
  })

  return (
    <>
      {sent && <Notice tone="good">{sent.text}</Notice>}
      <SendFrame
        form={form}
        to={{
          label: 'Send MNEE to',
          placeholder: 'a BSV address (starts with 1)',
          warning: receiverWarning(to, 'MNEE goes to a Bitcoin SV address, one that starts with a 1.'),
        }}
        amount={{
          label: 'MNEE to send, in dollars',
          placeholder: '0.00',
          unit: MNEE,
          error:
            mnee && tooMuch
              ? `That is more than the ${mneeMoney(held)} MNEE in ${active?.label || 'this wallet'}, with MNEE's fee.${mneeMostText(held, fees.data ?? [])}`
              : null,
        }}
        help={
          <>
            {units > 0 && fee !== null && `MNEE's own fee: ${mneeMoney(mneeFromAtomic(fee))}. `}
            {mnee ? mneeMoney(held) : '…'} MNEE in {active?.label || "the wallet you're on"}.
          </>
        }
        ready={isAddress && units > 0 && fee !== null && !tooMuch}
        prepare={prepare}
        progress="MNEE co-signs it and puts it on chain."
      />
      {fees.state === 'failed' && (
        <div className={styles.fees}>
          <ErrorLine text="MNEE's fee could not be read, so nothing can be sent just now." />
          <Button busy={fees.reading} onClick={fees.again}>
            Try again
          </Button>
        </div>
      )}
    </>
  )
}
