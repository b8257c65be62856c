// The player's nation on the game's home screen, or how to found one.
import { useEffect, useEffectEvent, useState } from 'react'
import { every } from '#common/clock.ts'
import { withoutStop } from '#common/texts/without-stop.ts'
import { FlagView } from '#games/nations/flag-view.tsx'
import { defaultFlag } from '#games/nations/flag-words.ts'
import { modeRisksRaids, type Nation } from '#games/nations/nation.ts'
import { fetchRealm, type RealmView } from '#games/nations/realm.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Card } from '#ui/lists/card.tsx'
import { Spinner } from '#ui/spinner.tsx'
import type { Read } from '#ui/use-read.ts'
import type { CityDeed } from '../../home/deeds.ts'
import { CityIcon } from '../../icons/city-icon.tsx'
import { HeadBlock } from '../../leader/head-stats.tsx'
import { countNoun } from '../../words.ts'
import { NationEditor } from '../editor/nation-editor.tsx'
import { TextLink } from '../parts/text-link.tsx'
import { modeLine } from '../party/mode-line.ts'
import { fetchParty, type PartyConfig } from '../party/party.ts'
import { PartyLockStatus } from '../party/party-lock-status.tsx'
import { handLocksOver } from '../party/unsent-locks.ts'
import { MapButton } from './map-button.tsx'
import styles from './nation.module.css'
import { capitalName, realmCounts, realmWho } from './realm-words.ts'
import { useRealmRead } from './use-realm-read.ts'

interface NationSectionProps {
  /** The player's address; null while it is being read, and if it could not be read. */
  me: string | null
  /**
   * If false, the section shows a hint to open a wallet, whatever the reads return.
   */
  hasWallet: boolean
  deeds: Read<CityDeed[]>
  onOpen: (plot: string) => void
}

/**
 * How often a nation that is still pending is read again: every 4 seconds.
 */
const PENDING_MS = 4_000

/**
 * Chooses between the card, the offer to found a nation, an error and a spinner. Data comes before
 * the failure state, so a realm that is at hand stays on screen even if a later read fails.
 */
export function NationSection({ me, hasWallet, deeds, onOpen }: NationSectionProps) {
  const realm = useRealmRead(me, fetchRealm)
  // The key is the same for every player, since party mode is a state of the game and not of an
  // address.
  const party = useRealmRead('party', (_, force) => fetchParty(force))
  // The editor is drawn beside the card, not inside it, so it stays open with its draft when the
  // section switches between card and founding offer.
  const [isEditing, setEditing] = useState(false)
  // The nation as the player has just changed it. This is shown until the nation has been read again.
  const [written, setWritten] = useState<{ nation: Nation; over: RealmView | undefined } | null>(null)
  // Compares by identity: the written nation holds while `realm.data` is the very object it was
  // saved over. As soon as a read brings another object, the comparison fails and the read nation
  // takes over, so `written` never has to be cleared. A read that fails and leaves the data as it
  // was keeps the new name on screen.
  const nation = written && written.over === realm.data ? written.nation : (realm.data?.nation ?? null)

  // Follows the nation shown, so a nation that was just written and is pending starts the repeated
  // reads too.
  const isPending = nation?.pending === true
  // Calls the latest `realm.again` without making it a dependency; otherwise a new function on a
  // render would restart the timer.
  const again = useEffectEvent(realm.again)
  // What `every` returns serves as the effect's cleanup, so the repetition ends when the nation is
  // no longer pending or the section goes away.
  useEffect(() => (isPending ? every(PENDING_MS, again) : undefined), [isPending])
  // Undefined until the deeds have been read, which is different from holding 0 plots.
  const plots = deeds.data?.length
  // Reads the realm again if it counts another number of plots than the player's own list, say 1
  // against 2 after a purchase. The effect runs when `plots` changes, not when the realm does, so
  // a realm that still disagrees after the new read does not cause an endless loop.
  const countAgain = useEffectEvent(() => {
    if (realm.data && plots !== undefined && realm.data.realm.deeds !== plots) realm.again()
  })
  // biome-ignore lint/correctness/useExhaustiveDependencies: the player may have got or lost plots.
  useEffect(countAgain, [plots])
  // Offer the network the locks of deeds that an earlier visit could not hand over. If this fails, the next visit tries
  // again.
  useEffect(() => void (me && handLocksOver(me, 1).catch(() => null)), [me])

  return (
    <section data-realm="own">
      <h2>Your nation</h2>
      {!hasWallet ? (
        <p className="quiet">Open a wallet to found a nation.</p>
      ) : me && realm.data && nation ? (
        <NationCard
          me={me}
          nation={nation}
          onOpen={onOpen}
          view={realm.data}
          party={party.data}
          onChange={() => setEditing(true)}
        />
      ) : me && realm.data ? (
        <FoundingCard me={me} view={realm.data} onFound={() => setEditing(true)} />
      ) : realm.state === 'failed' ? (
        <div>
          <p className="quiet">Your nation could not be read just now ({withoutStop(realm.error)}).</p>
          <Button kind="quiet" onClick={realm.again}>
            Try again
          </Button>
        </div>
      ) : (
        <Spinner label="Reading your nation…" />
      )}
      {isEditing && me && (
        <NationEditor
          me={me}
          deeds={deeds}
          view={realm.data ? { ...realm.data, nation } : null}
          onDone={(next) => {
            // Remembers which realm data the change was made over; the comparison above needs it
            // to tell when newer data has come.
            setWritten({ nation: next, over: realm.data })
            setEditing(false)
          }}
          onCancel={() => setEditing(false)}
        />
      )}
    </section>
  )
}

/**
 * `nation` is passed beside `view` because `view.nation` may still be the one from before the last
 * change.
 */
interface NationCardProps {
  me: string
  nation: Nation
  view: RealmView
  party: PartyConfig | undefined
  onOpen: (plot: string) => void
  onChange: () => void
}

/**
 * Takes the nation's details from `nation`, and uses `view` for counts, city names and the head.
 * The map button gets the two merged, so that it goes by a capital that was changed a moment ago.
 */
function NationCard({ me, nation, view, party, onOpen, onChange }: NationCardProps) {
  const { name, motto, flag, capital, mode, pending } = nation
  // Stays null without a capital. A capital whose city has no known name is shown by its plot
  // alone.
  const capitalCity = capital && capitalName(capital, view)
  return (
    <Card>
      <div className={styles.top}>
        <FlagView flag={flag} h={60} title={`The flag of ${name}`} />
        <div>
          <b>{name}</b>
          {motto && <small>“{motto}”</small>}
          <small>
            {capital ? (
              <>
                Capital:{' '}
                <TextLink onClick={() => onOpen(capital)}>
                  {capitalCity ? `${capitalCity}, plot ${capital}` : `plot ${capital}`}
                </TextLink>
              </>
            ) : (
              'No capital yet'
            )}
          </small>
          <small>{realmCounts(view)}</small>
        </div>
      </div>
      <p className={styles.mode} data-risky={modeRisksRaids(mode)}>
        {modeRisksRaids(mode) && <CityIcon name={mode === 'hard' ? 'alert' : 'army'} size={18} />}
        {modeLine(nation)}
      </p>
      {party && <PartyLockStatus me={me} nation={nation} party={party} />}
      {pending && <Spinner label="Going on chain…" />}
      {view.head && <HeadBlock picture={view.picture} who={realmWho(view)} head={view.head} nation={name} />}
      <Buttons>
        <Button icon={<CityIcon name="pencil" size={18} />} onClick={onChange}>
          Change
        </Button>
        <MapButton view={{ ...view, nation }}>On the map</MapButton>
      </Buttons>
    </Card>
  )
}

/**
 * Shows what the player already holds, under a flag derived from the address, since there is no
 * nation yet to take one from.
 */
function FoundingCard({ me, view, onFound }: { me: string; view: RealmView; onFound: () => void }) {
  const { deeds, seats, cities } = view.realm
  // Districts and cities drop out at zero, where the entry becomes false and is filtered out
  // below. The plots are always named, even if there are 0. With 1 plot, no Seats and 1 city the
  // line reads "You hold 1 plot, 1 city."
  const held = [
    countNoun(deeds, 'plot'),
    seats.length > 0 && `${countNoun(seats.length, 'district')} by their Seats`,
    cities.length > 0 && countNoun(cities.length, 'city', 'cities'),
  ]
  return (
    <Card>
      <div className={styles.top}>
        <FlagView flag={defaultFlag(me)} h={48} />
        <div>
          <b>Found your nation</b>
          <small>
            Your cities together, under one name and flag, with a capital and borders on the map of Velmora. It goes on
            chain, free.
          </small>
        </div>
      </div>
      <p className="quiet">You hold {held.filter(Boolean).join(', ')}.</p>
      <Button icon={<CityIcon name="plus" size={18} />} onClick={onFound}>
        Found your nation
      </Button>
    </Card>
  )
}
