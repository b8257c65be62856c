// The cage's window over the floor, with the cashier and everything you can get there.
import { useEffect, useSyncExternalStore } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { Sheet } from '#ui/dialogs/dialog.tsx'
import { Details } from '#ui/lists/details.tsx'
import { atmHandout, noHandout } from '../chips/chips.ts'
import type { OpenHouse } from '../house/open-house.ts'
import { CHIP_UNITS_PER_DOLLAR, formatDollars } from '../rules/money.ts'
import { bankOf } from './bank.ts'
import { BuyChips } from './buy-chips.tsx'
import styles from './cage.module.css'
import { OtherCoins } from './other-coins.tsx'
import { ThePot } from './the-pot.tsx'

interface CageProps {
  house: OpenHouse
  /** What the player holds, such as "$1,234.50". */
  chips: string
  onDone: () => void
}

/**
 * Everything shown is read from the shared `bank` object during render; the component keeps no
 * state of its own. Once an amount is pending, the free handout and the reason for refusing it
 * both disappear.
 */
export function Cage({ house, chips, onDone }: CageProps) {
  const bank = bankOf(house)
  // `bank` changes in place, so React can't notice a change by itself. It compares `version`
  // instead: a change that leaves the number as it was doesn't redraw the window.
  useSyncExternalStore(bank.subscribe, () => bank.version)
  // Leaving is tied to unmounting, so it happens however the window closes. `bankOf` has to return
  // the same object for the same house, or every render would leave and open again.
  useEffect(() => {
    bank.open()
    return () => bank.leave()
  }, [bank])
  const take = () => {
    const { given, why = '' } = atmHandout(house.identity)
    // `given` is in chip units, so it is divided to get dollars. If nothing was given, the reason
    // becomes the bank's note, and the paragraph with `why` below stays hidden while there is a
    // note, so the player doesn't read two.
    bank.say(given ? `${formatDollars(given / CHIP_UNITS_PER_DOLLAR)} in play chips. Good luck.` : why)
    if (given) house.sound('win')
  }
  const isChosen = bank.pending !== null
  // Asked anew on every render, so the button gives way to the reason as soon as a redraw finds
  // that no handout is due.
  const why = noHandout(house.identity)
  // Either one being set unfolds the section for other coins, so a running order or a message
  // about it isn't hidden.
  const { order, note } = bank.partner
  return (
    <Sheet
      title="The cage"
      onClose={onDone}
      actions={
        <Button wide onClick={onDone}>
          Done
        </Button>
      }
    >
      <div className={styles.cage}>
        <i className={styles.clerk} aria-hidden="true" />
        <p>
          <b>
            <i>$</i>
            {chips.replace('$', '')}
          </b>
          in chips
        </p>
      </div>
      {!isChosen && !why && (
        <Button kind="main" wide onClick={take}>
          Take $1,000 in play chips
        </Button>
      )}
      <p role="status" className={styles.note} hidden={!bank.note}>
        {bank.note}
      </p>
      {!isChosen && why && !bank.note && <p className={styles.note}>{why}</p>}
      {bank.sells && <BuyChips bank={bank} />}
      {bank.seats.length > 0 && <ThePot bank={bank} />}
      <div className={styles.more}>
        <Details name="Chips are for play only">
          They can't be cashed out, sent or sold, and they're worth nothing outside the casino.
          {bank.isFree !== true &&
            bank.sells &&
            " What you pay goes into the casino's pot, which only #1 and #2 together can open, and isn't refunded."}{' '}
          Your chips are kept on chain, sealed to your wallet, so a new phone gets them back.
        </Details>
        {bank.sellsForCoins && (
          <Details name="Pay with SOL, HYPE or BELLS" open={order !== null || note !== null}>
            <OtherCoins bank={bank} />
          </Details>
        )}
      </div>
    </Sheet>
  )
}
