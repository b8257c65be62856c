/*
 * Shows the bank's state as a counter and passes presses back to the bank, keeping no state of its
 * own. An amount goes to `bank.choose`, which sets `pending`; the amounts then give way to "Not
 * now" and "Pay", and "Pay" calls `bank.payChosen`. Free chips skip that step and go straight to
 * `bank.buy`. Nothing here subscribes to the bank, so the parent has to render again when the bank
 * changes.
 */
import { groupDigits } from '#common/texts/numbers.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Check } from '#ui/controls/check.tsx'
import { Notice } from '#ui/notice.tsx'
import { formatDollars } from '../rules/money.ts'
import type { Bank } from './bank.ts'
import styles from './cage.module.css'
import { CAGE_AMOUNTS, chipSats, SATS_PER_CHIP_DOLLAR } from './pot.ts'

/**
 * The part of the cage that sells chips for BSV from the player's own wallet. For some players, the chips are on the
 * house.
 */
export function BuyChips({ bank }: { bank: Bank }) {
  const { isGuest, isFree, isOtherPot, isLooking, isBusy, pending, spendable } = bank
  const price = `Chips cost ${SATS_PER_CHIP_DOLLAR} sats a dollar.`
  // An unknown balance is left out, so it can't be mistaken for an empty wallet.
  const held = spendable === null ? '' : ` Your wallet has ${groupDigits(spendable)} sats.`
  // While `isFree` is null, it isn't known whether a press would cost money, so the amounts are
  // off. Free chips need neither the agreement nor a matching pot.
  const isOff = isBusy || isFree === null || (!isFree && (!bank.agreed || isOtherPot))
  return (
    <section className={styles.part} aria-label="Buy chips">
      <h3>Buy chips</h3>
      <p>{isGuest ? 'Open a wallet to buy chips.' : isFree ? 'On the house for #0, #1 and #2.' : price + held}</p>
      {!isGuest && !isFree && bank.asksTerms && pending === null && <Terms bank={bank} />}
      {/* Not shown right after the payment, because the note above then says the same. */}
      {isLooking && !bank.note && (
        <Notice>Your payment for chips may have gone out. If it did, your chips arrive automatically.</Notice>
      )}
      {!isFree && isOtherPot && (
        <Notice tone="bad">
          The network names different keys for the casino's pot than this wallet knows, so chips can't be bought until
          the wallet is updated.
        </Notice>
      )}
      {!isGuest && pending === null && (
        <div className={styles.amounts}>
          {CAGE_AMOUNTS.map((dollars) => (
            <Button key={dollars} disabled={isOff} onClick={() => (isFree ? bank.buy(dollars) : bank.choose(dollars))}>
              {formatDollars(dollars)}
              {!isFree && <small>{groupDigits(chipSats(dollars))} sats</small>}
            </Button>
          ))}
        </div>
      )}
      {pending !== null && (
        <>
          <Buttons>
            <Button disabled={isBusy} onClick={() => bank.drop()}>
              Not now
            </Button>
            <Button kind="main" busy={isBusy} disabled={!bank.isRead} onClick={() => bank.payChosen()}>
              {isBusy ? 'Paying…' : `Pay ${groupDigits(chipSats(pending))} sats for ${formatDollars(pending)} in chips`}
            </Button>
          </Buttons>
          <small>
            What you pay goes into the casino's pot, which only #1 and #2 together can open, and isn't refunded.
          </small>
        </>
      )}
    </section>
  )
}

/**
 * Unticking the box also withdraws the stored agreement. The box stays visible after ticking,
 * because `asksTerms` is fixed when the visit begins.
 */
export const Terms = ({ bank }: { bank: Bank }) => (
  <Check
    label="I'm 21 or older and not in Washington State. I understand chips can't be cashed out, sent or sold."
    checked={bank.agreed}
    onChange={(isAgreed) => bank.agree(isAgreed)}
  />
)
