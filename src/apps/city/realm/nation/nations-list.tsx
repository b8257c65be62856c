/*
 * Lists the known nations with the player's own at the top, and opens the viewer for the one
 * pressed. The fetched list is reordered and then cut to a first few until the player asks for the
 * rest. The viewer is given just the entry's address and reads the realm itself. A city picked
 * there closes the viewer and is passed on to the caller.
 */
import { useState } from 'react'
import { FlagView } from '#games/nations/flag-view.tsx'
import { OFFICE_TITLES } from '#games/nations/head.ts'
import { fetchNations, type NationEntry } from '#games/nations/nations.ts'
import { Button } from '#ui/controls/button.tsx'
import { Row, Rows } from '#ui/lists/row.tsx'
import { countNoun } from '../../words.ts'
import { ClanTag } from '../clan/clan-tag.tsx'
import { NationViewer } from './nation-viewer.tsx'
import { realmWho } from './realm-words.ts'
import { useRealmRead } from './use-realm-read.ts'

/**
 * How many nations are listed before the player asks for all of them.
 */
const SHOWN = 8

/**
 * An entry is the player's if either its address or the nation's author matches. Without an
 * address nothing matches, so no row is marked and the order stays as fetched.
 */
const isOf = (me: string | null, { addr, nation }: NationEntry) => me !== null && (addr === me || nation.author === me)

/** All nations, the player's own first. */
const nationsFor = (me: string | null, all: readonly NationEntry[]): NationEntry[] => [
  ...all.filter((entry) => isOf(me, entry)),
  ...all.filter((entry) => !isOf(me, entry)),
]

/**
 * Builds a row's second line. The title of an office goes before the holder's name, and without
 * one no stray space is left.
 */
const about = (entry: NationEntry): string =>
  [
    `${entry.title ? `${OFFICE_TITLES[entry.title]} ` : ''}${realmWho(entry)}`,
    countNoun(entry.seats.length, 'district'),
    countNoun(entry.cities, 'city', 'cities'),
    countNoun(entry.people, 'person', 'people'),
  ].join(' · ')

/** Lists all nations. Shows nothing while none are known. */
export function NationsList({ me, onOpen }: { me: string | null; onOpen: (plot: string) => void }) {
  const list = useRealmRead('all', (_, force) => fetchNations(force))
  const [isWhole, setWhole] = useState(false)
  // The address whose realm is open in the viewer; null while the viewer is closed.
  const [viewed, setViewed] = useState<string | null>(null)
  // A list that is still being read, or could not be, counts as empty, so the section stays hidden
  // without an error.
  const nations = nationsFor(me, list.data ?? [])
  // Has to come after the hooks above, since React needs the same hooks to run on every render.
  if (nations.length === 0) return null
  // With 12 nations this gives 8 rows and a button "All 12 nations"; with 8 or fewer everything is
  // shown and there is no button.
  const shown = isWhole ? nations : nations.slice(0, SHOWN)
  return (
    <section data-realm="all">
      <h2>
        Nations of Velmora <small className="quiet">({nations.length})</small>
      </h2>
      <Rows label="Nations of Velmora">
        {shown.map((entry) => (
          <Row
            key={entry.addr}
            picture={<FlagView flag={entry.nation.flag} h={26} />}
            title={
              <>
                {entry.clan && <ClanTag {...entry.clan} />} {entry.nation.name}
                {isOf(me, entry) && ' · yours'}
              </>
            }
            line={about(entry)}
            onPress={() => setViewed(entry.addr)}
          />
        ))}
      </Rows>
      {shown.length < nations.length && <Button onClick={() => setWhole(true)}>All {nations.length} nations</Button>}
      {viewed !== null && (
        <NationViewer
          who={viewed}
          onClose={() => setViewed(null)}
          onOpen={(plot) => {
            // Closes the viewer before the caller opens the plot, so the dialog is not left
            // standing over it.
            setViewed(null)
            onOpen(plot)
          }}
        />
      )}
    </section>
  )
}
