import { useEffect, useReducer, useRef, useState } from 'react'
import { listen } from '#common/events.ts'
import { openApp } from '#common/open-app.ts'
import { inOurDigits } from '#common/texts/typed-amount.ts'
import { Button } from '#ui/controls/button.tsx'
import { AppTop } from '#ui/frame/app-frame.tsx'
import { Icon } from '#ui/icon.tsx'
import { ErrorLine } from '#ui/notice.tsx'
import { Spinner } from '#ui/spinner.tsx'
import type { Read } from '#ui/use-read.ts'
import type { LeftStatus } from '../city.tsx'
import { CityIcon } from '../icons/city-icon.tsx'
import { ClanPanel } from '../realm/clan/clan-panel.tsx'
import { NationSection } from '../realm/nation/nation-section.tsx'
import { NationsList } from '../realm/nation/nations-list.tsx'
import { readCitySummary } from '../saves/device/copy.ts'
import { plotNumberIn } from '../saves/district.ts'
import { CityCard } from './city-card.tsx'
import type { CityDeed } from './deeds.ts'
import styles from './home.module.css'
import { PlotsToVisit } from './plots-to-visit.tsx'
import { useReadWhenBack } from './use-read-when-back.ts'

/** If more cities than this came first, a phone would show the player's nation only after scrolling. */
const FEW = 3

interface HomeProps {
  /** The player's address; null while it is being read, and if it could not be read. */
  me: string | null
  deeds: Read<CityDeed[]>
  /** Why the player's address could not be read; null if nothing went wrong. */
  noIdentity: string | null
  /** Why a city could not be opened or kept on this device; "" if nothing went wrong. */
  error: string
  status: LeftStatus | null
  onOpen: (parcel: string) => void
}

export function HomeScreen({ me, deeds, noIdentity, error, status, onOpen }: HomeProps) {
  // Draw the cards again when this device has stored a city. That takes a moment for the city that the player has just
  // left.
  const [, redraw] = useReducer((count: number) => count + 1, 0)
  useEffect(() => listen('vivevizu:kept', redraw), [])
  const page = useRef<HTMLDivElement>(null)
  // Read the deeds again when the player comes back, because they may have bought land in another app.
  useReadWhenBack(page, deeds.again)
  // With this key, the list stays at its page when it moves below the nation.
  const cities = <Cities key="cities" deeds={deeds} noIdentity={noIdentity} onOpen={onOpen} />
  // The cities come above the nation if they are few, or if none of them was played on this device: new players need a
  // city before a nation. They also come first while the deeds are being read, because moving them up later would push
  // the nation away from under a thumb.
  const { data: held = [] } = deeds
  const areFirst = held.length <= FEW || held.every(({ parcel }) => !readCitySummary(parcel))
  return (
    <>
      <AppTop title="Viv Evizu" />
      <div ref={page} className={styles.home}>
        <header className={styles.hero}>
          <p>
            A city builder on your deeds. Zone land, lay roads and power lines, set the taxes, and the city grows by
            itself, from the 1880s to today. Each deed is one city, and its saves go on chain.
          </p>
          <VisitForm onOpen={onOpen} />
        </header>
        <div className={styles.news}>
          <ErrorLine text={error} />
          <div role="status">
            {status && (
              <p className={styles.status}>
                {status.busy ? <Spinner /> : <CityIcon name="chain" size={20} />}
                {status.text}
              </p>
            )}
          </div>
        </div>
        {areFirst && cities}
        <NationSection me={me} hasWallet={noIdentity === null} deeds={deeds} onOpen={onOpen} />
        {!areFirst && cities}
        {me && <ClanPanel me={me} />}
        <NationsList me={me} onOpen={onOpen} />
        <PlotsToVisit onOpen={onOpen} />
      </div>
    </>
  )
}

function VisitForm({ onOpen }: { onOpen: (parcel: string) => void }) {
  const [typed, setTyped] = useState('')
  const [isWrong, setWrong] = useState(false)
  return (
    <>
      <form
        className={styles.visit}
        onSubmit={(event) => {
          event.preventDefault()
          // The number pad of many iPhones has a comma in place of the point.
          const parcel = plotNumberIn(inOurDigits(typed).replace(',', '.'))
          setWrong(!parcel)
          if (parcel) onOpen(parcel)
        }}
      >
        <label className={styles.search}>
          <Icon name="search" size={18} />
          <input
            aria-label="A plot's number to visit"
            placeholder="Visit a plot, like 170.1"
            inputMode="decimal"
            autoComplete="off"
            enterKeyHint="go"
            value={typed}
            onChange={({ target }) => {
              setTyped(target.value)
              setWrong(false)
            }}
          />
        </label>
        <Button type="submit" disabled={!typed.trim()}>
          Visit
        </Button>
      </form>
      <ErrorLine text={isWrong ? "A plot's number has two parts, like 170.1." : null} />
    </>
  )
}

const CARDS = 24

function Cities({ deeds, noIdentity, onOpen }: Pick<HomeProps, 'deeds' | 'noIdentity' | 'onOpen'>) {
  const [wanted, setPage] = useState(0)
  const all = deeds.data ?? []
  const why = noIdentity ?? deeds.error
  const { again } = deeds
  const isRead = deeds.data !== undefined || why !== null
  const last = Math.max(0, Math.ceil(all.length / CARDS) - 1)
  const page = Math.min(wanted, last)
  const first = page * CARDS
  const shown = all.slice(first, first + CARDS)
  return (
    <section>
      <h2>
        {isRead ? 'Your cities' : 'Your cities…'}{' '}
        {all.length > 0 && <small className={styles.count}>({all.length})</small>}
      </h2>
      {why !== null && (
        <div className={styles.hint}>
          <p>Your deeds could not be read ({why.replace(/\.$/, '')}).</p>
          <Button kind="quiet" onClick={again}>
            Try again
          </Button>
        </div>
      )}
      {isRead && why === null && all.length === 0 && (
        <>
          <p className={styles.hint}>
            You hold no deeds yet. Found one in Velmora to build a city on it, or visit any plot below.
          </p>
          <Button kind="main" wide icon={<CityIcon name="land" size={20} />} onClick={() => openApp('map')}>
            Find a plot in Velmora
          </Button>
        </>
      )}
      {shown.length > 0 && (
        <div className={styles.cities}>
          {shown.map(({ parcel }) => (
            <CityCard key={parcel} parcel={parcel} onOpen={onOpen} />
          ))}
        </div>
      )}
      {last > 0 && (
        <nav className={styles.pager} aria-label="Your cities">
          <Button disabled={page === 0} onClick={() => setPage(page - 1)}>
            Back
          </Button>
          <span>
            {first + 1} to {first + shown.length} of {all.length}
          </span>
          <Button disabled={page === last} onClick={() => setPage(page + 1)}>
            More
          </Button>
        </nav>
      )}
    </section>
  )
}
