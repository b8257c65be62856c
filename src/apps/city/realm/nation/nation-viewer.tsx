/*
 * Shows the realm of any address in a dialog, with its flag, its holder, its counts, its head and
 * a row for each city up to a limit. `NationViewer` reads the realm and deals with waiting and
 * failure, and `Realm` draws what was read. A holder need not have founded a nation, so the
 * drawing must cope with a null nation. Pressing a city hands its plot to the caller, who decides
 * what to open and when to close the dialog.
 */
import { withoutStop } from '#common/texts/without-stop.ts'
import { FlagView } from '#games/nations/flag-view.tsx'
import { eraOfYear } from '#games/nations/name-ideas.ts'
import { fetchRealm, type RealmView } from '#games/nations/realm.ts'
import { TaskDialog } from '#ui/dialogs/task-dialog.tsx'
import { Card } from '#ui/lists/card.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useRead } from '#ui/use-read.ts'
import { CityIcon } from '../../icons/city-icon.tsx'
import { HeadBlock } from '../../leader/head-stats.tsx'
import { countNoun } from '../../words.ts'
import { MapButton } from './map-button.tsx'
import styles from './nation.module.css'
import { realmCounts, realmWho } from './realm-words.ts'

/**
 * Indexed by the result of `eraOfYear`, so the order and number of entries must match the eras it
 * returns; an index outside the list would print "undefined".
 */
const ERA_WORDS = ['1880s', '1910s', '1950s', 'today'] as const
/**
 * Limits the rows of a very large realm. Of 75 cities, the first 60 in the order received are
 * listed and the other 15 get no row.
 */
const CITIES_MOST = 60

interface NationViewerProps {
  /** The address of the realm's holder. */
  who: string
  /**
   * Called with the plot of the city that was pressed. The dialog does not close itself then.
   */
  onOpen: (plot: string) => void
  onClose: () => void
}

/** Somebody's realm: who leads it, and the cities that one can visit. */
export function NationViewer({ who, onOpen, onClose }: NationViewerProps) {
  // The wrapper passes on the address alone, so no other argument of the reader reaches
  // `fetchRealm`. No realm is treated as empty, because one without a nation or cities still has
  // something to show.
  const realm = useRead(who, (address) => fetchRealm(address), { isEmpty: () => false })
  return (
    <TaskDialog title={realm.data?.nation?.name ?? 'A nation'} onClose={onClose}>
      {realm.data ? (
        <Realm view={realm.data} onOpen={onOpen} />
      ) : realm.state === 'failed' ? (
        <p role="alert">It could not be read just now ({withoutStop(realm.error)}).</p>
      ) : (
        <Spinner label="Reading…" />
      )}
    </TaskDialog>
  )
}

/**
 * Each use of `nation` has a fallback: no flag, "No nation" as the heading, and no motto.
 */
function Realm({ view, onOpen }: { view: RealmView; onOpen: (plot: string) => void }) {
  const { nation, head, picture, realm } = view
  return (
    <>
      <header className={styles.realm}>
        <FlagView flag={nation?.flag ?? null} h={84} title={nation ? `The flag of ${nation.name}` : undefined} />
        <h3>{nation?.name ?? 'No nation'}</h3>
        {nation?.motto && <p>“{nation.motto}”</p>}
        <small>
          Held by {realmWho(view)}
          <br />
          {realmCounts(view)}
        </small>
      </header>
      {head && (
        <Card>
          <HeadBlock picture={picture} who={realmWho(view)} head={head} nation={nation?.name ?? null} />
        </Card>
      )}
      {realm.cities.length > 0 ? (
        <Rows label="Cities">
          {realm.cities.slice(0, CITIES_MOST).map(({ parcel, name, pop, year }) => {
            // False for every city if there is no nation or no capital. A capital without a name
            // on plot 170.1 is titled "Plot 170.1 · capital".
            const isCapital = parcel === nation?.capital
            return (
              <Row
                key={parcel}
                picture={<CityIcon name={isCapital ? 'hall' : 'city'} size={30} />}
                title={`${name || `Plot ${parcel}`}${isCapital ? ' · capital' : ''}`}
                line={`Plot ${parcel} · ${countNoun(pop, 'person', 'people')} · ${ERA_WORDS[eraOfYear(year)]}`}
                side={<span className={styles.go}>Visit</span>}
                onPress={() => onOpen(parcel)}
              />
            )
          })}
        </Rows>
      ) : (
        <p className="quiet">No city of theirs is saved on chain yet.</p>
      )}
      <MapButton view={view}>Their land on the map</MapButton>
    </>
  )
}
