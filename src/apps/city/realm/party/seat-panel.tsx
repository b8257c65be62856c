import { useState } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { Check } from '#ui/controls/check.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { useAction } from '#ui/use-action.ts'
import styles from './party.module.css'
import { setPartyOpen } from './party.ts'

/** The switch of party mode for every nation: only the holder of seat 1 sees it. */
export function SeatPanel({ open: isOpen }: { open: boolean }) {
  // Keep the first value: after the press, the panel still has to say what that press did.
  const [open] = useState(isOpen)
  const [hasLawyer, setHasLawyer] = useState(false)
  const [done, setDone] = useState('')
  const turn = useAction(async () => {
    await setPartyOpen(!open)
    setDone(open ? 'Closed: locked deeds go back to their holders.' : 'Opened: it counts within a minute.')
  })
  const note = turn.busy ? (open ? 'Closing…' : 'Opening…') : done
  return (
    <section className={styles.seat}>
      <b>Seat #1: party mode for every nation</b>
      {open ? (
        <p className="quiet">Every locked deed goes back to its holder.</p>
      ) : (
        <Check
          label="A lawyer has read party mode (deeds at stake on a game can count as gambling in some places)"
          checked={hasLawyer}
          onChange={setHasLawyer}
        />
      )}
      <Button disabled={note !== '' || (!open && !hasLawyer)} onClick={() => turn.run()}>
        {open ? 'Close party mode' : 'Open party mode'}
      </Button>
      <em role="status">{note}</em>
      <ErrorLine text={turn.error} />
    </section>
  )
}
