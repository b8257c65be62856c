import type { AppEntry } from '#apps/app.ts'
import { Pill } from '#ui/controls/pill.tsx'
import { AppGlyph } from '#ui/icons/app-glyph.tsx'
import { useFeaturedApps } from '#ui/icons/featured-apps.ts'
import { useDesk } from '../desk.ts'
import { pickFeatured } from '../home.ts'
import styles from './featured-strip.module.css'

interface FeaturedStripProps {
  onOpen: (entry: AppEntry) => void
  /** Whether the strip is on a wallpaper, and not in a sheet. */
  sky?: boolean
  /** Leaves out the heading and the founders' button. */
  bare?: boolean
}

/** The few apps that the network shows first. */
export function FeaturedStrip({ onOpen, sky = false, bare = false }: FeaturedStripProps) {
  const { catalogue, isFeaturer } = useDesk()
  const { apps } = useFeaturedApps()
  const tiles = apps.flatMap(({ id, note }) => {
    const entry = catalogue.entryOf(id)
    return entry ? [{ entry, note: note || entry.note }] : []
  })
  if (tiles.length === 0) return null
  return (
    <section aria-label="Featured" className={sky ? styles.onSky : undefined}>
      {!bare && (
        <div className={styles.head}>
          <h2 className={styles.heading}>Featured</h2>
          {isFeaturer && (
            <Pill title="Pick what every Quenrix shows first" onClick={() => pickFeatured(true)}>
              ★ Pick
            </Pill>
          )}
        </div>
      )}
      <ul className={styles.strip}>
        {tiles.map(({ entry, note }) => (
          // If an app is cut off at the edge, scroll until all of it is in sight.
          <li key={entry.id} onFocus={({ target }) => target.scrollIntoView({ block: 'nearest', inline: 'nearest' })}>
            <button type="button" title={entry.note} onClick={() => onOpen(entry)}>
              <AppGlyph entry={entry} />
              <span>
                <b>{entry.name}</b>
                <small>{note}</small>
              </span>
            </button>
          </li>
        ))}
      </ul>
    </section>
  )
}
