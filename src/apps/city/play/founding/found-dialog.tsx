/*
 * Shows a sheet where the player names a city and picks the amount its treasury starts with. The
 * typed text and the chosen dollars are local state; the text is tidied at every render, and the
 * result, or null, decides the main button's label and whether it can be pressed. A press hands
 * the tidied name and the dollars to `run` from `usePayment`, which was given `onFound` and
 * reports the busy, paid and error states that the sheet reflects.
 */
import { useRef, useState } from 'react'
import { isThumbed } from '#common/thumbed.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Sheet } from '#ui/dialogs/dialog.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { CityIcon } from '../../icons/city-icon.tsx'
import type { LandClass } from '../../sim/ground/land-class.ts'
import { formatCityCount } from '../../words.ts'
import { usePayment } from '../funds/use-payment.ts'
import styles from './founding.module.css'
import { DEFAULT_FUND, FUNDS_NOTE, FundChoices } from './fund-choices.tsx'
import { NameField } from './name-field.tsx'
import { cityNameIdea, cleanCityName } from './name-ideas.ts'

interface FoundDialogProps {
  parcel: string
  land: LandClass
  onFound: (name: string, dollars: number) => Promise<void>
  onLeave: () => void
}

/** Asks for the name of a new city and for its first money. */
export function FoundDialog({ parcel, land, onFound, onLeave }: FoundDialogProps) {
  // The initializer runs at the first render alone, so idea number 0 fills the field once and
  // later renders leave the player's typing as it is.
  const [typed, setTyped] = useState(() => cityNameIdea(parcel, land))
  const [dollars, setDollars] = useState(DEFAULT_FUND)
  const { run, busy, error, isPaid } = usePayment(onFound)
  // Enter in the name field moves the focus here instead of paying, so spending money takes a
  // second, deliberate press.
  const pay = useRef<HTMLButtonElement>(null)
  // Kept apart from `typed`: storing the tidied text in the field would swallow a space at the end
  // before the next word could be typed.
  const name = cleanCityName(typed)
  const sats = `${formatCityCount(dollars)} sats`

  return (
    <Sheet
      title="Name and fund your city"
      icon={<CityIcon name="hall" size={28} />}
      busy={busy}
      actions={
        <Buttons>
          <Button disabled={busy} onClick={onLeave}>
            Not now
          </Button>
          {!isPaid && (
            <Button ref={pay} kind="main" busy={busy} disabled={!name} onClick={() => name && run(name, dollars)}>
              {busy ? `Paying ${sats}…` : `Found ${name ?? 'the city'} for ${sats}`}
            </Button>
          )}
        </Buttons>
      }
    >
      <div className={styles.founding}>
        <p>
          Plot {parcel} is cleared and the Town Hall stands. Give the city a name and money in its treasury to start
          building.
        </p>
        <NameField
          parcel={parcel}
          land={land}
          value={typed}
          onChange={setTyped}
          disabled={busy}
          // On a touch screen, the keyboard would cover the rest.
          focused={!isThumbed()}
          enter="next"
          onEnter={() => pay.current?.focus()}
        />
        <div>
          <span className={styles.label}>Treasury</span>
          <FundChoices value={dollars} onPick={setDollars} disabled={busy} />
          <small>{FUNDS_NOTE}</small>
        </div>
        <ErrorLine text={error} />
      </div>
    </Sheet>
  )
}
