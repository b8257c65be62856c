import { useState } from 'react'
import { codeOf } from '#common/errors.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Field } from '#ui/controls/field.tsx'
import { Sheet } from '#ui/dialogs/dialog.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import type { LandClass } from '../../sim/ground/land-class.ts'
import { formatCityCount } from '../../words.ts'
import styles from './founding.module.css'
import { DEFAULT_FUND, FUNDS_NOTE, FundChoices } from './fund-choices.tsx'
import { cityNameIdea, cleanCityName, LONGEST_NAME } from './name-ideas.ts'

interface FoundDialogProps {
  parcel: string
  land: LandClass
  onFound: (name: string, dollars: number) => Promise<void>
  onLeave: () => void
}

/** Name and money for a new city: without both there is nothing to build with. */
export function FoundDialog({ parcel, land, onFound, onLeave }: FoundDialogProps) {
  const [typed, setTyped] = useState(() => cityNameIdea(parcel, land))
  const [idea, setIdea] = useState(0)
  const [dollars, setDollars] = useState(DEFAULT_FUND)
  const [busy, setBusy] = useState(false)
  const [failure, setFailure] = useState<unknown>(null)
  const name = cleanCityName(typed)
  const sats = `${formatCityCount(dollars)} sats`
  // What may have been paid is not offered again.
  const isPaid = codeOf(failure) === 'outcome-unknown'

  const found = async () => {
    if (!name || busy || isPaid) return
    setBusy(true)
    setFailure(null)
    try {
      await onFound(name, dollars)
    } catch (error) {
      setFailure(error)
      setBusy(false)
    }
  }
  const anotherName = () => {
    setIdea(idea + 1)
    setTyped(cityNameIdea(parcel, land, idea + 1))
  }

  return (
    <Sheet
      title="Name and fund your city"
      busy={busy}
      actions={
        <Buttons>
          <Button disabled={busy} onClick={onLeave}>
            Not now
          </Button>
          {!isPaid && (
            <Button kind="main" busy={busy} disabled={!name} onClick={found}>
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
        <div className={styles.beside}>
          <Field
            label="Name"
            maxLength={LONGEST_NAME}
            autoComplete="off"
            spellCheck={false}
            disabled={busy}
            value={typed}
            onChange={setTyped}
          />
          <Button title="Another name" disabled={busy} onClick={anotherName}>
            New idea
          </Button>
        </div>
        <div>
          <span className={styles.label}>Treasury</span>
          <FundChoices value={dollars} onPick={setDollars} disabled={busy} />
          <small>{FUNDS_NOTE}</small>
        </div>
        <ErrorLine text={failure instanceof Error ? failure.message : null} />
      </div>
    </Sheet>
  )
}
