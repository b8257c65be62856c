/*
 * Asks the network for its gift address, lets the user pick or type an amount in dollars, and pays
 * it in BSV after a yes. The amount in satoshis is worked out anew on each render from the dollars
 * and a price. Two things keep a gift from being paid twice: payGift joins presses made while a
 * payment is open, and Giving holds the price of a gift whose outcome is unsure, so that another
 * try asks for the same satoshis.
 */
import { useState } from 'react'
import { agreeToNetwork } from '#chain/payments/known-payees.ts'
import { isCalledOff } from '#common/errors.ts'
import { count, or, record, words, yes } from '#common/shape.ts'
import { formatBsv, SATS_PER_BSV } from '#common/texts/money.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { amountIn, USD } from '#common/texts/typed-amount.ts'
import { onePurchase } from '#people/paying/one-purchase.ts'
import { alreadyPaid, payOnce } from '#people/paying/pay-once.ts'
import { askReader } from '#reader/answer.ts'
import { useBsvPrice } from '#ui/coins/bsv-price.ts'
import { Button } from '#ui/controls/button.tsx'
import { Choices } from '#ui/controls/choices.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { Details } from '#ui/lists/details.tsx'
import { AmountField } from '#ui/money/amount-field.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useRead } from '#ui/use-read.ts'
import { Block } from '../block.tsx'
import type { Desk } from '../desk.ts'
import styles from '../settings.module.css'

const TITLE = 'Support the house'
/**
 * The keys are the same text that the amount field holds. JavaScript lists such whole-number keys
 * in rising order, so the choices appear as 1, 5, 20.
 */
const AMOUNTS: Readonly<Record<string, string>> = { 1: '$1', 5: '$5', 20: '$20' }

/**
 * A missing or odd number of gifts counts as 0. An answer that fails on the other fields is an
 * error, which readDonations turns into null.
 */
const Donations = record({ enabled: yes, address: words, gifts: or(count, 0) })

/**
 * Returns the address for gifts, and the number of gifts so far; null if the network takes no gifts, or did not answer.
 */
const readDonations = () => askReader('/api/donate', Donations).catch(() => null)

/**
 * Only the parts of the desk that a gift needs, so a caller can pass a small object.
 */
type GiftDesk = Pick<Desk, 'busy' | 'running' | 'perform'>

/**
 * Pays a gift. While it is being paid, another press for the same dollars is the same gift, even if the price has
 * changed.
 */
const payGift = onePurchase(
  async (to: string, satoshis: number, _dollars: number) => {
    // Must come before the payment: if the user refuses the address, this throws and nothing is
    // sent.
    await agreeToNetwork('gift', { payTo: to }, satoshis)
    return payOnce({ to, satoshis })
  },
  ([to, , dollars]) => [to, dollars],
)

/** Lets the user give money to the network, which pays for people without a wallet. */
export function HouseGiftBlock({ desk }: { desk: GiftDesk }) {
  const { state, data } = useRead('donations', readDonations)
  if (state === 'loading') return <Spinner label="Reading…" />
  // Refused gifts and a failed read look the same here, since both give null.
  if (!data) return <Block alone title={TITLE} hint="The house is not taking gifts right now." />
  const { gifts, address } = data
  const soFar = gifts > 0 ? ` ${groupDigits(gifts)} ${gifts === 1 ? 'gift' : 'gifts'} so far.` : ''
  return (
    <Block
      alone
      title={TITLE}
      hint={`The house pays for what people do here without a wallet of their own. A gift keeps it going.${soFar}`}
    >
      <Giving address={address} desk={desk} />
    </Block>
  )
}

function Giving({ address, desk: { busy, running, perform } }: { address: string; desk: GiftDesk }) {
  // The text of the amount, shared by the choices and the field. A typed 7 is valid, though it
  // matches no choice.
  const [amount, setAmount] = useState('5')
  const [asking, setAsking] = useState(false)
  const price = useBsvPrice()
  /**
   * The price of BSV for a gift that may have gone out; null if there is none. Another try uses the same price, so that
   * it is the same payment.
   */
  const [unsureRate, setUnsureRate] = useState<number | null>(null)
  // The held price wins over the live one. A stale live price is not used, and the button then
  // waits for a rate.
  const rate = unsureRate ?? (price && !price.stale ? price.usd : null)
  // amountIn counts in cents: '5' gives 500, and so 5 dollars.
  const dollars = Number(amountIn(amount, USD)) / 100
  // $5 at $25 a BSV is 0.2 BSV, or 20,000,000 satoshis. Without a rate this is 0, which disables
  // the button.
  const satoshis = rate ? Math.round((dollars / rate) * SATS_PER_BSV) : 0
  const isGiving = running === 'gift'

  const sum = `$${dollars.toFixed(2)} (${formatBsv(satoshis)} BSV)`

  const change = (dollars: string) => {
    // Another amount is another gift, so it gets the live price again.
    setUnsureRate(null)
    setAmount(dollars)
  }
  const give = () => {
    // Closes the question first, so that it cannot be answered twice.
    setAsking(false)
    return perform('gift', async () => {
      // The address, satoshis and dollars are those of the render in which the user said yes. A
      // price that arrives during the payment does not change them.
      const { txid, isFromBefore } = await payGift(address, satoshis, dollars).catch((failure) => {
        // A gift that was called off is over, so the next one may use a new price. After any other
        // failure the money may be gone, and the rate is held.
        setUnsureRate(isCalledOff(failure) ? null : rate)
        throw failure
      })
      // The payment is settled, so the next gift starts from the live price.
      setUnsureRate(null)
      // The payment had already been made by an earlier try, so the user is told that instead of
      // being thanked for a new one.
      if (isFromBefore) return alreadyPaid('Your gift')
      return `Thank you. $${dollars.toFixed(2)} (${groupDigits(satoshis)} sats) went to the house: ${txid.slice(0, 10)}…`
    })
  }
  return (
    <>
      <div className={styles.amounts}>
        <Choices label="Amount of the gift" options={AMOUNTS} value={amount} onChange={change} disabled={isGiving} />
      </div>
      <div className={styles.gift}>
        <AmountField
          label="Amount in dollars"
          hideLabel
          unit={USD}
          disabled={isGiving}
          value={amount}
          onChange={change}
        />
        <Button
          kind="main"
          busy={isGiving}
          disabled={!isGiving && (busy || satoshis === 0)}
          onClick={() => setAsking(true)}
        >
          {isGiving ? 'Sending…' : satoshis > 0 ? `Give ${sum}` : rate ? 'Give' : 'Waiting for the rate…'}
        </Button>
      </div>
      {rate !== null && satoshis > 0 && (
        <Details>
          <p>
            {groupDigits(satoshis)} sats at ${rate.toFixed(2)} a BSV, to <code>{address}</code>
          </p>
        </Details>
      )}
      {asking && (
        <Ask
          question={`Give ${sum} to the house?`}
          line="This cannot be taken back."
          yes="Give it"
          onYes={() => void give()}
          onClose={() => setAsking(false)}
        />
      )}
    </>
  )
}
