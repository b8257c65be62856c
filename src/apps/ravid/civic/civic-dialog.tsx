// The dialogs of the four civic buildings. Each shows one part of the network, with links to take part.
import { type FunctionComponent, useId } from 'react'
import { announce } from '#common/events.ts'
import { Button } from '#ui/controls/button.tsx'
import type { CivicKey } from '../layout/places.ts'
import { LargeDialog } from '../panel/large-dialog.tsx'
import { CityHall } from './city-hall.tsx'
import styles from './civic.module.css'
import { InternetCafe } from './internet-cafe.tsx'
import { Library } from './library.tsx'
import { MarketHall } from './market-hall.tsx'

/** `openPage` and `openApp` also close the dialog, because the page or app opens in its place. */
export interface CivicLinks {
  readonly openPage: (url: string, title: string) => void
  readonly openApp: (id: string) => void
  /** Closes the dialog. */
  readonly leave: () => void
}

/**
 * `Rooms` is a component and not an element, so the dialog can hand it the links when it renders.
 * `color` is drawn as the border of the dialog's header.
 */
interface House {
  readonly name: string
  readonly lead: string
  readonly color: string
  readonly Rooms: FunctionComponent<CivicLinks>
}

/**
 * The `Record` type makes the compiler ask for a house for each `CivicKey`. The key is also part
 * of the picture's address: `hall` loads `./ravid/hall.webp`.
 */
const HOUSES: Readonly<Record<CivicKey, House>> = {
  hall: {
    name: 'City hall',
    lead: "The town board, with Brevhold's towns to visit, and Quenrix's polls, cast and counted on chain.",
    color: '#b5563c',
    Rooms: CityHall,
  },
  library: {
    name: 'The library',
    lead: "Dravo on the shelves: every page of the network's library, read right here.",
    color: '#6f9a84',
    Rooms: Library,
  },
  market: {
    name: 'The market',
    lead: "Quenrix's market: what people have for sale, on the shelves. Each one opens on the market to buy.",
    color: '#3f8a5e',
    Rooms: MarketHall,
  },
  net: { name: 'The internet cafe', lead: 'The web, and the sites on chain.', color: '#4fb6d6', Rooms: InternetCafe },
}

interface CivicDialogProps {
  readonly civic: CivicKey
  readonly openApp: (id: string) => void
  readonly onClose: () => void
}

/**
 * Looks up the house by its key and gives its rooms two wrapped links, which close the dialog
 * before they pass the request on. `leave` is `onClose` itself, for rooms that open something by
 * their own means.
 */
export default function CivicDialog({ civic, openApp, onClose }: CivicDialogProps) {
  // The heading carries this id and the dialog is labelled by it, so assistive technology can name
  // the dialog after the house.
  const id = useId()
  const { name, lead, color, Rooms } = HOUSES[civic]
  return (
    <LargeDialog labelledBy={id} onClose={onClose} className={styles.house}>
      <header style={{ borderColor: color }}>
        <img src={`./ravid/${civic}.webp`} alt="" className={styles.front} />
        <h2 id={id} className={styles.name}>
          {name}
        </h2>
        <Button kind="main" onClick={onClose}>
          Back outside
        </Button>
      </header>
      <div className={styles.rooms}>
        <p className="quiet">{lead}</p>
        <Rooms
          openPage={(url, title) => {
            // Closing comes before the announcement. The event carries only the address and the
            // title; showing the page is up to whoever listens for it.
            onClose()
            announce('quenrix:open', { url, title })
          }}
          openApp={(app) => {
            // The order is the same as for pages: the dialog goes first, then the app is asked for
            // by its id.
            onClose()
            openApp(app)
          }}
          leave={onClose}
        />
      </div>
    </LargeDialog>
  )
}
