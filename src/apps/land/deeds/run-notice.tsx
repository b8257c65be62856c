// Shows the progress and the result of a run, which founds many plots or draws their deed cards.
import { counted, groupDigits } from '#common/texts/numbers.ts'
import { biomePicture } from '#games/land/district.ts'
import { landPictureUrl } from '#games/pixels/landscapes.ts'
import { Button } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { ProgressBar } from '#ui/spinner.tsx'
import { splitParcel } from '../data/parcel-id.ts'
import { useFacts, useLand } from '../use-land.ts'
import styles from './deeds.module.css'
import { FoundCity } from './found-city.tsx'
import type { Run } from './founding.ts'

/** Shown while the run is under way. */
export function RunProgress({ run: { said, done, total } }: { run: Run }) {
  const reached = Math.min(done, total)
  const percent = total > 0 ? Math.max(3, Math.round((100 * reached) / total)) : 3
  return (
    <div role="status" className={styles.progress}>
      <p>
        {said || 'Working'}
        {total > 0 && ` · ${groupDigits(reached)} of ${groupDigits(total)}`}
      </p>
      <ProgressBar label={said || 'Working'} value={percent} />
    </div>
  )
}

/** Shows the result and, if plots were founded, their deeds. */
export function RunOutcome({ run }: { run: Run }) {
  const { founding } = useLand()
  const { failed, note, founded, offerFree, offerSome } = run
  const [title, ...rest] = note.split(/(?<=\.) /)
  return (
    <section aria-label="How it went" data-card="open" className={styles.outcome}>
      {founded.length > 0 ? (
        <Fan parcels={founded} />
      ) : (
        <span className={failed ? styles.bad : styles.good}>
          <Icon name={failed ? 'bad' : 'done'} size={32} />
        </span>
      )}
      <div role={failed ? 'alert' : 'status'}>
        <h3>{title}</h3>
        {rest.length > 0 && <p>{rest.join(' ')}</p>}
      </div>
      {offerFree.length > 0 && (
        <Button wide onClick={() => void founding.foundByHouse(offerFree)}>
          Claim without cards, free
        </Button>
      )}
      {offerFree.length === 0 && offerSome && (
        <Button wide onClick={() => void founding.foundMany(offerSome.ids, offerSome.sats)}>
          Found {counted(offerSome.ids.length, 'plot')} for {groupDigits(offerSome.sats)} sats
        </Button>
      )}
      {founded.length > 0 && <FoundCity parcels={founded} />}
      <Button wide kind="main" data-back onClick={() => founding.dismiss()}>
        OK
      </Button>
    </section>
  )
}

const SHOWN = 5

function Fan({ parcels }: { parcels: readonly string[] }) {
  const { store } = useFacts()
  const shown = parcels.slice(0, SHOWN)
  return (
    <div className={styles.fan} aria-hidden="true">
      {shown.map((parcel, at) => {
        const district = store.get(splitParcel(parcel)[0])
        const picture = district && biomePicture(district)
        const turn = 13 * (at - (shown.length - 1) / 2)
        // The middle card is on top.
        const depth = shown.length - Math.abs(2 * at - shown.length + 1)
        return (
          <figure key={parcel} style={{ '--turn': `${turn}deg`, zIndex: depth } as object}>
            {picture ? <img src={landPictureUrl(picture)} alt="" /> : <i />}
            <b>Plot {parcel}</b>
            <small>Grand Velmora</small>
          </figure>
        )
      })}
    </div>
  )
}
