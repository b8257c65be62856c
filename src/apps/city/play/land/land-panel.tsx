// The land around a city: who holds it, and which plots are free to claim.

import { useEffect, useEffectEvent, useRef, useState } from 'react'
import { later } from '#common/clock.ts'
import { shortAddress } from '#common/texts/short-text.ts'
import { quoteOf } from '#games/land/quote.ts'
import { FlagView } from '#games/nations/flag-view.tsx'
import { fetchNations, type NationEntry } from '#games/nations/nations.ts'
import { Button } from '#ui/controls/button.tsx'
import { ReadView } from '#ui/read-view.tsx'
import { useRead } from '#ui/use-read.ts'
import { CityIcon } from '../../icons/city-icon.tsx'
import { countNoun, formatCityCount } from '../../words.ts'
import type { CityGame } from '../game.ts'
import { type AroundDistrict, type PlotPrice, readAround } from './around.ts'
import { ClaimButton, ClaimNews } from './claim-parts.tsx'
import { DistrictGrid } from './district-grid.tsx'
import styles from './land.module.css'
import { useClaims } from './use-claims.ts'

/**
 * The wait before the reader is asked again, in milliseconds.
 */
const LATER_MS = 3_500
/**
 * How many reads may follow the first by themselves. After that, the panel makes do with what it
 * has.
 */
const READS_MORE = 4

/** Reads the land around a city. If the reader does not know all of it yet, asks again a few times. */
function useAround(parcel: string, me: string | null) {
  // An answer never counts as empty, so that `Land` is drawn even when the list of districts has
  // nothing in it.
  const read = useRead([parcel, me] as const, ([plot, who], signal) => readAround(plot, who, signal), {
    isEmpty: () => false,
  })
  // Kept in a ref because counting the reads should not draw the panel again.
  const more = useRef(0)
  // An effect event, so that the effect below can use the latest `read` without depending on it.
  const readMore = useEffectEvent(() => {
    more.current++
    read.again()
  })
  const { data } = read
  // Runs for each new answer, not on a fixed beat. While districts are unread, each answer sets
  // off the next read: the counter goes from 0 to 4, then the reading stops even if some are still
  // missing. What `later` returns serves as the cleanup.
  useEffect(() => (data?.unread && more.current < READS_MORE ? later(LATER_MS, readMore) : undefined), [data])
  // Used after a claim. Setting the counter back allows another full round of automatic reads,
  // even if the first one was used up.
  const readAnew = () => {
    more.current = 0
    read.again()
  }
  return { read, readAnew }
}

export function LandPanel({ game }: { game: CityGame }) {
  const { parcel } = game.sim
  const { read, readAnew } = useAround(parcel, game.me)
  return (
    <ReadView
      read={read}
      loading="Reading the land around…"
      failed="The land around could not be read just now."
      empty=""
    >
      {({ districts }) => <Land game={game} districts={districts} onClaimed={readAnew} />}
    </ReadView>
  )
}

interface LandProps {
  game: CityGame
  districts: readonly AroundDistrict[]
  onClaimed: () => void
}

/**
 * One quote and one run of claims serve every button in here. While a claim is running, the button
 * for a single district and the one for all the land are both disabled.
 */
function Land({ game, districts, onClaimed }: LandProps) {
  const { sim, city, me, leave } = game
  const [picked, setPicked] = useState<number | null>(null)
  const nations = useNationsBySeat()
  const claims = useClaims(onClaimed)
  // All free plots in one list, district by district. The last button claims them together.
  const free = districts.flatMap((district) => district.free)
  // Asks the price of the first free plot only, and that price then stands for each of the others.
  // With no free plot the key is null, since there is nothing to price.
  const quote = useRead(free[0] === undefined ? null : ([free[0], me] as const), ([plot, who]) => quoteOf(plot, who), {
    isEmpty: () => false,
  })
  // While the quote is loading or has failed, the price is unknown rather than zero. The buttons
  // then show no sum, and pressing one asks for the quote again instead of paying.
  const price: PlotPrice = quote.data ?? { free: false, sats: null, usd: null }
  // Looked up by height at every render, so the card shows the newest reading of the district. It
  // is undefined if nothing is picked.
  const shown = districts.find(({ height }) => height === picked)

  const asked = { price, isBusy: claims.run?.busy === true, onClaim: claims.pay, onAskPrice: quote.again }
  return (
    <>
      <p>
        The land around {sim.parcel} on the map of Velmora.{' '}
        {free.length > 0
          ? `${countNoun(free.length, 'plot')} here ${free.length === 1 ? 'is' : 'are'} held by nobody and can be claimed.`
          : 'Every plot around here is held.'}
      </p>
      <DistrictGrid
        districts={districts}
        nations={nations}
        picked={picked}
        onPick={(height) => setPicked(height === picked ? null : height)}
      />
      {shown ? (
        <section className={styles.card} aria-label={`District ${shown.height}`}>
          <About district={shown} nation={nations.get(shown.height)} />
          {shown.free.length > 0 && (
            <ClaimButton
              {...asked}
              ids={shown.free}
              icon="plus"
              what={
                shown.free.length === 1 ? 'Claim it' : `Claim its ${countNoun(shown.free.length, 'unclaimed plot')}`
              }
              afterPaying="claim"
            />
          )}
          {shown.yours
            .filter((plot) => plot !== sim.parcel)
            .slice(0, OPENED)
            .map((plot) => (
              <Button key={plot} icon={<CityIcon name="city" size={18} />} onClick={() => leave(plot)}>
                Open {plot}
              </Button>
            ))}
        </section>
      ) : (
        <p className="quiet">{aroundHint(districts)}</p>
      )}
      {free.length > 0 && (
        <>
          <ClaimButton
            {...asked}
            ids={free}
            icon="land"
            what={`Claim all ${countNoun(free.length, 'unclaimed plot')} around`}
            afterPaying="claim them"
          />
          <small className="quiet">
            Claimed plots are deeds of your own, each with its card in your wallet; the cards cost only the network's
            fee, about {DEED_CARD_FEE} sats each.
            {!city && " This is someone else's city; the land you claim around it is yours."}
          </small>
        </>
      )}
      {claims.run && <ClaimNews run={claims.run} onDismiss={claims.dismiss} onPay={claims.pay} />}
    </>
  )
}

/**
 * At most this many of the player's other plots in a district get a button that opens them.
 */
const OPENED = 4
/**
 * In sats, for the note under the button only. The sum on the button does not include it.
 */
const DEED_CARD_FEE = 450

function aroundHint(districts: readonly AroundDistrict[]): string {
  const mine = districts.reduce((sum, district) => sum + district.mine, 0)
  // Counts districts, not plots. With 5 plots held and 3 of them the player's, a district counts;
  // with 3 held and all 3 the player's, it doesn't.
  const others = districts.filter(({ founded, mine: own }) => founded > own).length
  return [
    mine > 0 && `${countNoun(mine, 'plot')} around here ${mine === 1 ? 'is' : 'are'} yours.`,
    others > 0 && `${countNoun(others, 'district')} ${others === 1 ? 'has' : 'have'} someone else's land.`,
    'Tap a district to see it.',
  ]
    .filter(Boolean)
    .join(' ')
}

/** The nations, by the districts whose seats they hold. If they can't be read, the land shows without them. */
function useNationsBySeat(): ReadonlyMap<number, NationEntry> {
  // The empty default covers both the time before the answer and a failed read.
  const { data = [] } = useRead('nations', () => fetchNations())
  // A nation with several seats gets an entry for each: seats 7 and 9 both lead to the same
  // nation.
  return new Map(data.flatMap((entry) => entry.seats.map((height) => [height, entry] as const)))
}

function About({ district, nation }: { district: AroundDistrict; nation: NationEntry | undefined }) {
  // For an unread district, the counts may just be the zeros that `around.ts` fills in. That is
  // why the figures below are shown only if `read` is true.
  const { height, read, biome, underwater, parcels, founded, mine, seat, vykes } = district
  // With 5 plots held and 3 of them the player's, this reads "5 held (3 yours)".
  const held =
    founded > 0
      ? `${formatCityCount(founded)} held${mine > 0 ? ` (${formatCityCount(mine)} yours)` : ''}`
      : 'none held yet'
  // `mine` is checked before the address, which is an empty string if the reader left it out.
  const holder = !seat ? "nobody's yet" : seat.mine ? 'yours' : `held by ${shortAddress(seat.holder)}`
  return (
    <div>
      <h3>
        District {height}{' '}
        <small>{[biome?.toLowerCase(), underwater && 'under the sea'].filter(Boolean).join(', ')}</small>
      </h3>
      {read ? (
        <p>
          {countNoun(parcels, 'plot')}, {held}. Its Seat: {holder}.
          {nation && (
            <>
              {' '}
              In <FlagView flag={nation.nation.flag} h={13} /> <b>{nation.nation.name}</b>.
            </>
          )}
          {vykes && " This is the vykes' district: its plots go to Glimwick holders, from the map."}
        </p>
      ) : (
        <p>The reader is reading this block; ask again in a moment.</p>
      )}
    </div>
  )
}
