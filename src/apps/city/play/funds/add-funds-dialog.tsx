/*
 * Sells the player money for a city that is already in play. The amount the city may still take in
 * is read once, when the dialog opens, and decides which choices appear, which one is picked first
 * and what the lead text promises. Paying goes through `usePayment` to the game's `addFunds`, and
 * success closes the dialog. With no choice left, an explanation takes the place of the choices
 * and the pay button is gone.
 */
import { useState } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { Sheet } from '#ui/dialogs/dialog.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { CityIcon } from '../../icons/city-icon.tsx'
import { FUNDS_LIMITS } from '../../saves/funds.ts'
import { formatCityCount, formatCityMoney } from '../../words.ts'
import { openPanel } from '../controls.ts'
import { DEFAULT_FUND, FUNDS_NOTE, FundChoices } from '../founding/fund-choices.tsx'
import type { CityGame } from '../game.ts'
import styles from './funds.module.css'
import { fundChoices, fundsLeft } from './short-of-money.ts'
import { usePayment } from './use-payment.ts'

/**
 * `most` is the largest amount on offer, or 0 if there is none, in which case the hints about
 * adding funds are left out. With the treasury at -8,000, an offer of up to 20,000 promises to pay
 * off the debt and keep building, while one of up to 5,000 promises a part of it.
 */
function Lead({ funds, most }: { funds: number; most: number }) {
  const mayAdd = most > 0
  if (funds >= 0)
    return (
      <p>
        The treasury has <b>{formatCityMoney(funds)}</b>.
        {mayAdd && funds < FUNDS_LIMITS.min && ' Add funds to keep building.'}
      </p>
    )
  return (
    <p>
      <b>The treasury is {formatCityMoney(-funds)} in the red.</b>
      {mayAdd &&
        (most > -funds
          ? ' Add funds to pay it off and keep building.'
          : ' Funds pay off a part of it; a loan or higher taxes help with the rest.')}
    </p>
  )
}

const EVERY_YEAR = 'Each year it can take in as much as its taxes brought in the year before, and at least $10,000.'
const EXHAUSTED =
  'The city has taken in all the money it can this year. In January it can take in as much as its taxes bring in this year, and at least $10,000.'

/** Buys dollars for the treasury. */
export function AddFundsDialog({ game }: { game: CityGame }) {
  const { sim, controls, change, open, addFunds } = game
  // The clock stands still while this dialog is open, so no new year can change the amount that can be added.
  const [left] = useState(() => fundsLeft(sim))
  // Empty when too little is left for the smallest payment, as with 800; 3,500 gives the single
  // choice 3,000.
  const choices = fundChoices(left)
  const mayAdd = choices.length > 0
  // Falls back to the last choice, which is the largest because the list ascends: 12,000 out of
  // 5,000 and 12,000. The 0 for an empty list can't be paid, as the button is then missing.
  const [dollars, setDollars] = useState(choices.includes(DEFAULT_FUND) ? DEFAULT_FUND : (choices.at(-1) ?? 0))
  const close = () => open(null)
  // `close` comes after the await, so a failed payment leaves the dialog open and its error can be
  // read there.
  const payment = usePayment(async () => {
    await addFunds(dollars)
    close()
  })
  // `busy` covers this dialog's own payment. It has to be ruled out below, or the player's own
  // press would be reported as another payment on its way.
  const { busy, isPaid } = payment
  // Whether another payment is under way: one made from a message over the city, or an earlier one that is only
  // arriving now.
  const isUnderWay = !busy && Boolean(game.city?.paying)
  const sats = `${formatCityCount(dollars)} sats`

  return (
    <Sheet
      title="Add funds"
      icon={<CityIcon name="money" size={28} />}
      busy={busy}
      onClose={close}
      actions={
        <>
          {controls.panel !== 'budget' && (
            <Button
              icon={<CityIcon name="budget" size={20} />}
              disabled={busy}
              onClick={() => {
                close()
                // Passes a function rather than a value, so the panel is opened on the controls as
                // they are then, not as they were at this render.
                change((now) => openPanel(now, 'budget'))
              }}
            >
              Budget
            </Button>
          )}
          <Button disabled={busy} onClick={close}>
            {isPaid ? 'Close' : 'Cancel'}
          </Button>
          {mayAdd && !isPaid && (
            <Button wide kind="main" busy={busy} disabled={isUnderWay} onClick={() => payment.run()}>
              {busy
                ? `Paying ${sats}…`
                : isUnderWay
                  ? 'A payment is on its way…'
                  : `Add ${formatCityMoney(dollars)} (${sats})`}
            </Button>
          )}
        </>
      }
    >
      <div className={styles.funds}>
        <Lead funds={sim.funds} most={choices.at(-1) ?? 0} />
        {mayAdd ? (
          <>
            <FundChoices value={dollars} onPick={setDollars} disabled={busy || isPaid} choices={choices} />
            <small>{FUNDS_NOTE}</small>
            {left !== null && (
              <small>{`This year the city can take in ${formatCityMoney(left)} more. ${EVERY_YEAR}`}</small>
            )}
          </>
        ) : (
          <p>{EXHAUSTED}</p>
        )}
        <ErrorLine text={payment.error} />
      </div>
    </Sheet>
  )
}
