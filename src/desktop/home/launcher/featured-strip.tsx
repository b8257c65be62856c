import type { AppEntry } from '#apps/app.ts'
import { useFeaturedApps } from '#ui/icons/featured-apps.ts'
import { Glyph } from '../catalogue/glyph.tsx'
import { useDesk } from '../desk.ts'
import styles from './featured-strip.module.css'

interface FeaturedStripProps {
  onOpen: (entry: AppEntry) => void
  /** Over a wallpaper, not in a sheet. */
  sky?: boolean
  /** Without its heading, which screen readers still get. */
  bare?: boolean
}

/** The few apps that the network shows first. */
export function FeaturedStrip({ onOpen, sky = false, bare = false }: FeaturedStripProps) {
  const { catalogue } = useDesk()
  const { apps } = useFeaturedApps()
  const tiles = apps.flatMap(({ id, note }) => {
    const entry = catalogue.entryOf(id)
    return entry ? [{ entry, note: note || entry.note }] : []
  })
  if (tiles.length === 0) return null
  return (
    <section aria-label="Featured" className={sky ? styles.onSky : undefined}>
      {!bare && <h2 className={styles.heading}>Featured</h2>}
      <ul className={styles.strip}>
        {tiles.map(({ entry, note }) => (
          <li key={entry.id}>
            <button type="button" title={entry.note} onClick={() => onOpen(entry)}>
              <Glyph entry={entry} />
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
