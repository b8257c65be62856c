/*
 * Offers a short fixed list of plots to visit, without those where no city was found. `useRead`
 * runs the lookups, and a press passes the parcel of the plot to `onOpen`.
 */
import { Button, Buttons } from '#ui/controls/button.tsx'
import { useRead } from '#ui/use-read.ts'
import { chainGlance } from './chain-glances.ts'
import styles from './home.module.css'

const PLOTS_TO_VISIT = [
  ['0.0', 'Genesis'],
  ['170.1', 'the first payment'],
  ['630000.0', 'a halving'],
] as const

/** Returns those of `PLOTS_TO_VISIT` that have a city. */
async function builtPlots() {
  // A failed lookup counts as no city. Without the catch, one failure would reject the whole
  // `Promise.all` and hide the other plots too.
  const glances = await Promise.all(PLOTS_TO_VISIT.map(([parcel]) => chainGlance(parcel).catch(() => null)))
  // `Promise.all` keeps the order of its input, so the same index fits both lists.
  return PLOTS_TO_VISIT.filter((_, at) => glances[at])
}

export function PlotsToVisit({ onOpen }: { onOpen: (parcel: string) => void }) {
  const { data = [] } = useRead('plots', builtPlots)
  // This also covers the time before the lookups are done, so the heading never stands above an
  // empty list.
  if (data.length === 0) return null
  return (
    <section>
      <h2>Plots to visit</h2>
      <p className={styles.hint}>
        Someone else's city opens as its holder last saved it on chain. You can look around, but not build.
      </p>
      <Buttons>
        {data.map(([parcel, note]) => (
          <Button key={parcel} className={styles.plot} onClick={() => onOpen(parcel)}>
            <span>
              <b>{parcel}</b>
              <small>{note}</small>
            </span>
          </Button>
        ))}
      </Buttons>
    </section>
  )
}
