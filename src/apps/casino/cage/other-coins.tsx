/*
 * Draws the part of the cage where a player pays with SOL, HYPE or BELLS. Apart from the typed
 * address, what it shows comes from bank.partner, and its buttons and choices act by calling the
 * partner's methods. While partner.order is null the form for a new order shows; a successful
 * start fills it, and the same section turns into the view of that order until close empties it
 * again. The partner turns errors from start, callOff and buy into the text of note, which is why
 * their promises are dropped here with void.
 */
import { useState } from 'react'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import { QrCode } from '#ui/coins/qr-code.tsx'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Choices } from '#ui/controls/choices.tsx'
import { CopyButton } from '#ui/controls/copy-button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { formatDollars } from '../rules/money.ts'
import type { Bank } from './bank.ts'
import { Terms } from './buy-chips.tsx'
import styles from './cage.module.css'
import {
  type CageCoin,
  type CageOrder,
  COIN_CHAINS,
  isPayFromAddress,
  minutesToPay,
  openOrderText,
  orderStatusText,
} from './orders.ts'
import { CAGE_AMOUNTS } from './pot.ts'
import { placesText } from './price.ts'

const COINS: Readonly<Record<CageCoin, string>> = { SOL: 'SOL', HYPE: 'HYPE', BELLS: 'BELLS' }

/**
 * The part of the cage that sells chips for another coin. The partner first turns the coin into BSV in the player's
 * wallet.
 */
export function OtherCoins({ bank }: { bank: Bank }) {
  // The note sits outside both views because it can outlive an order: callOff first clears the
  // order and then sets its note, so "Called off. Nothing was paid." appears under the fresh form.
  const { order, note } = bank.partner
  return (
    <section className={styles.part} aria-label="Pay with another coin">
      {order ? <Order bank={bank} order={order} /> : <NewOrder bank={bank} />}
      {note && <p role="status">{note}</p>}
    </section>
  )
}

function NewOrder({ bank }: { bank: Bank }) {
  const { partner, isFree, agreed } = bank
  const { coins, coin, isBusy } = partner
  const [address, setAddress] = useState('')
  // While coins is still null, the last test is true, so nothing can be ordered before Zorta has
  // answered. That test is also needed afterwards, because SOL is preselected whether or not Zorta
  // takes it now. The address is checked against the chosen coin, so changing the coin can turn
  // the buttons off again.
  const isOff = isBusy || !agreed || !isPayFromAddress(coin, address) || !coins?.includes(coin)
  return (
    <>
      <p>
        Zorta Pay turns your coin into BSV in your wallet, and your wallet buys the chips from the pot.
        {isFree && ' Chips are on the house for you; this pays anyway, to try Zorta.'}
      </p>
      {!coins && <p>Asking Zorta…</p>}
      {coins?.length === 0 && <p>Zorta isn't taking coins right now.</p>}
      {coins && coins.length > 0 && (
        <>
          <Choices
            label="The coin you pay with"
            options={COINS}
            value={coin}
            onChange={(chosen) => partner.choose(chosen)}
            isOff={(one) => !coins.includes(one)}
          />
          <Field
            label={`The ${COIN_CHAINS[coin]} address you pay from (refunds go back there)`}
            placeholder={coin === 'HYPE' ? '0x…' : 'Your address'}
            mono
            value={address}
            onChange={setAddress}
          />
          {isFree && bank.asksTerms && <Terms bank={bank} />}
          <div className={styles.amounts}>
            {CAGE_AMOUNTS.map((dollars) => {
              // Quotes are kept per coin and amount, so one that failed switches off only its own
              // button. The label is shortened for reading, but start looks up the full price
              // itself.
              const price = partner.price(dollars)
              return (
                <Button key={dollars} disabled={isOff || !price} onClick={() => void partner.start(dollars, address)}>
                  {formatDollars(dollars)}
                  <small>{price ? `${placesText(price, coin)} ${coin}` : '…'}</small>
                </Button>
              )
            })}
          </div>
        </>
      )}
    </>
  )
}

function Order({ bank: { partner }, order }: { bank: Bank; order: CageOrder }) {
  const { payWith, amount, payTo, toSat, dollars, status, done } = order
  const { isBusy } = partner
  // Null hides the amount, the address and the code together. The partner reports a change after
  // each look, so the minutes count down even when the status stays the same.
  const minutes = minutesToPay(order)
  const isTooLate = status === 'waiting' && minutes === null
  // A finished order stays in the partner until OK calls close, so the player gets to read how it
  // ended.
  if (done) {
    return (
      <>
        <p>{orderStatusText(order)}</p>
        <Button onClick={() => partner.close()}>OK</Button>
      </>
    )
  }
  return (
    <>
      {minutes !== null && (
        <>
          <p>
            Send exactly{' '}
            <b>
              {amount} {payWith}
            </b>{' '}
            on {COIN_CHAINS[payWith]} within {counted(minutes, 'minute')}, to
          </p>
          <code className={styles.address}>{payTo}</code>
          <Buttons>
            <CopyButton text={payTo} />
            <CopyButton text={amount}>Copy the amount</CopyButton>
          </Buttons>
          <div className={styles.code}>
            <QrCode text={payTo} label="The address as a code to scan" />
          </div>
        </>
      )}
      <p>
        {openOrderText(order)}.
        {!isTooLate &&
          ` Zorta pays ${groupDigits(toSat)} sats into your wallet, then your wallet buys ${formatDollars(dollars)} in chips.`}
      </p>
      <Buttons>
        {status === 'waiting' && (
          <Button disabled={isBusy} onClick={() => void partner.callOff()}>
            Call it off
          </Button>
        )}
        {status === 'completed' && (
          <Button kind="main" busy={isBusy} onClick={() => void partner.buy()}>
            Buy the chips
          </Button>
        )}
      </Buttons>
    </>
  )
}
