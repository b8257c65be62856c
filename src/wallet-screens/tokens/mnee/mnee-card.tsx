/*
 * Shows the MNEE total over all given addresses, and lets the user send from the active identity
 * or copy its address to receive. MneeCard reads balances and fees and hands them to MneeSendForm,
 * which checks the typed address and amount, asks for confirmation of larger sums, and sends.
 * After a payment the form waits and then calls onSent, which makes the card read the balance
 * again. The form calculates in MNEE's atomic units and converts to dollars for display and for
 * the send call.
 */
import { useEffect, useRef, useState } from 'react'
import {
  type FeeBand,
  MNEE,
  MNEE_ICON_OUTPOINT,
  mneeFee,
  mneeFromAtomic,
  mneeToAtomic,
} from '#chains/catalogue/mnee-amounts.ts'
import { mneeFeesText, mneeMoney, mneeMostText, readMneeBalances, readMneeFees } from '#chains/catalogue/mnee-reader.ts'
import { looksLikeAddress } from '#common/addresses/looks-like-address.ts'
import { later } from '#common/clock.ts'
import { amountIn } from '#common/texts/typed-amount.ts'
import { withoutStop } from '#common/texts/without-stop.ts'
import type { Identity } from '#common/types/facade-wallet.ts'
import { picUrl } from '#people/pictures/references.ts'
import { CoinMark } from '#ui/coins/coin-mark.tsx'
import { Button, IconButton } from '#ui/controls/button.tsx'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Icon } from '#ui/icon.tsx'
import { Details } from '#ui/lists/details.tsx'
import { AddressText } from '#ui/money/address-text.tsx'
import { AmountField } from '#ui/money/amount-field.tsx'
import { useSecondLook } from '#ui/money/second-look.tsx'
import { ErrorLine, Notice } from '#ui/notice.tsx'
import { useRead } from '#ui/use-read.ts'
import { useTask } from '#ui/use-task.ts'
import { mneeSentText } from '../../send/mnee-sent.ts'
import styles from './mnee.module.css'

/** How long MNEE takes to update the balance after a payment. */
const REREAD_AFTER_MS = 3_000
/** Above this many dollars, the user has to confirm a payment. */
const ASKED_ABOVE = 5

interface MneeCardProps {
  ids: readonly Identity[]
  /** The addresses that may hold MNEE. */
  addrs: readonly string[]
}

/** Shows the user's MNEE, a dollar coin on BSV, with a form to send it and the address to receive it. */
export function MneeCard({ ids, addrs }: MneeCardProps) {
  const active = ids.find((identity) => identity.active)
  // Without addresses the key is null, and the header shows a total of 0 instead of the "…" that
  // stands for a balance still to come.
  const balance = useRead(addrs.length > 0 ? addrs : null, readMneeBalances)
  // Addresses with nothing on them are left out, so the split by wallet appears only if at least
  // two hold some.
  const by = balance.data?.by.filter(({ dollars }) => dollars > 0) ?? []
  // Just the active identity's share, because the form sends from that one. With 3 dollars there
  // and 7 at another address, the header says 10 but the form accepts no more than 3, fee
  // included. It is 0 until the balance is read, so amounts count as too much until then.
  const held = by.find(({ address }) => address === active?.identityAddress)?.dollars ?? 0
  const feesRead = useRead('fees', readMneeFees)
  const fees = feesRead.data ?? []
  // Also show why the fees can't be read: without them, nothing can be sent.
  const error = balance.error ?? feesRead.error
  // The balance is read each time, the fees just after a failure: fees that were read once stay in
  // use.
  const readAgain = () => {
    balance.again()
    if (feesRead.error) feesRead.again()
  }
  // An address without a matching identity is shown by its first eight characters.
  const labelOf = (address: string) =>
    ids.find(({ identityAddress }) => identityAddress === address)?.label ?? `${address.slice(0, 8)}…`

  return (
    <section aria-label="MNEE" className={styles.card}>
      <header className={styles.head}>
        <CoinMark src={picUrl(MNEE_ICON_OUTPOINT)} letter="$" size={36} />
        <h2>
          MNEE <small>dollars on BSV</small>
        </h2>
        <b>{balance.data ? mneeMoney(balance.data.dollars) : addrs.length > 0 ? '…' : mneeMoney(0)}</b>
        <IconButton label="Read it again" disabled={balance.reading && addrs.length > 0} onClick={readAgain}>
          <Icon name="resync" size={19} />
        </IconButton>
      </header>
      {by.length > 1 && (
        <p className={styles.hint}>
          {by.map(({ address, dollars }) => `${labelOf(address)}: ${mneeMoney(dollars)}`).join(' · ')}
        </p>
      )}
      <ErrorLine text={error && `MNEE could not be read just now (${withoutStop(error)}).`} />
      <div>
        <Details row name="Send">
          <MneeSendForm held={held} walletName={active?.label ?? 'this wallet'} fees={fees} onSent={balance.again} />
        </Details>
        {active && (
          <Details row name="Receive">
            <div className={styles.receive}>
              <p>To receive MNEE, give your Quenrix address:</p>
              <CopyButton kind="quiet" text={active.identityAddress} />
              <code>{active.identityAddress}</code>
              {fees.length > 0 && <p className={styles.fees}>Sending MNEE costs a fee on top: {mneeFeesText(fees)}.</p>}
            </div>
          </Details>
        )}
      </div>
    </section>
  )
}

interface SendFormProps {
  /** The dollars that the active identity holds. */
  held: number
  /**
   * Used in the message that says the amount is too much.
   */
  walletName: string
  /**
   * Empty until the fees have been read.
   */
  fees: readonly FeeBand[]
  /**
   * Called some time after a successful payment, not at once, because the new balance takes a
   * while to appear.
   */
  onSent: () => void
}

function MneeSendForm({ held, walletName, fees, onSent }: SendFormProps) {
  const [recipient, setRecipient] = useState('')
  const [amount, setAmount] = useState('')
  const task = useTask()
  // Holds the function that cancels the pending reread. It starts as one that does nothing, so the
  // cleanup can call it even if nothing was sent.
  const stopWaiting = useRef(() => {})
  // The ref is read inside the cleanup, at unmount. Passing stopWaiting.current itself would keep
  // the empty function from the first render, and the timer would go on after the form is gone.
  useEffect(() => () => stopWaiting.current(), [])

  const to = recipient.trim()
  const isAddress = looksLikeAddress(to)
  const units = Number(amountIn(amount, MNEE))
  // Taken from the units, not from the typed text, so that the question, the payment and the
  // message afterwards agree on one amount.
  const dollars = mneeFromAtomic(units)
  // Null means that there is nothing valid to send, and disables the button. An amount of 0, or
  // one that is not a number, ends up here too.
  const fee = units > 0 ? mneeFee(units, fees) : null
  // The fee comes on top of the amount, so the two together must fit. Sending everything that is
  // held fails as soon as the fee is above 0.
  const isTooMuch = fee !== null && units + fee > mneeToAtomic(held)

  // Uses the address and amount of the render in which the button was pressed. A payment confirmed
  // in the second look is therefore the one that its question named.
  const send = async () => {
    const isSent = await task.run('Sending: MNEE co-signs it and puts it on chain…', async () =>
      mneeSentText(await window.quenrix.mnee.send(to, dollars), dollars, to),
    )
    // After a failure the fields keep their text, so the user can try again without typing it
    // anew.
    if (!isSent) return
    setRecipient('')
    setAmount('')
    // Keeps the cancel function of this timer for the cleanup above.
    stopWaiting.current = later(REREAD_AFTER_MS, onSent)
  }

  const { look, asking } = useSecondLook()
  // Exactly 5 dollars are sent without a question; 5.01 dollars are asked about first.
  const press = () =>
    dollars > ASKED_ABOVE
      ? look({
          satoshis: null,
          question: (
            <>
              Send {mneeMoney(dollars)} MNEE to <AddressText address={to} whole end="?" />
            </>
          ),
          yes: 'Send now',
          go: send,
        })
      : void send()

  return (
    <div className={styles.send}>
      <Field
        label="Send MNEE to"
        placeholder="Send to an address"
        mono
        value={recipient}
        disabled={task.busy}
        onChange={setRecipient}
        error={to && !isAddress ? 'MNEE goes to a Bitcoin SV address, one that starts with a 1.' : null}
      />
      <AmountField
        label="Amount in dollars"
        placeholder="0.00"
        unit={MNEE}
        value={amount}
        disabled={task.busy}
        onChange={setAmount}
        error={
          isTooMuch
            ? `That is more than the ${mneeMoney(held)} MNEE in ${walletName} with MNEE's fee.${mneeMostText(held, fees)}`
            : null
        }
        means={() =>
          fee !== null && `leaves your wallet: ${mneeMoney(mneeFromAtomic(units + fee))}, MNEE's fee included`
        }
      />
      <Button kind="main" busy={task.busy} disabled={!isAddress || fee === null || isTooMuch} onClick={press}>
        {task.busy ? 'Sending…' : 'Send'}
      </Button>
      {task.busy && <Notice>{task.working}</Notice>}
      {task.done && <Notice tone="good">{task.done}</Notice>}
      <ErrorLine text={task.error} />
      {asking}
    </div>
  )
}
