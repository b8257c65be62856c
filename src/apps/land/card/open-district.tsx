/*
 * Shows the card of the opened district and moves the map so that the district stays visible
 * beside or above it. The plots are read for the height and the user's address, then corrected by
 * what the user has just paid for. That corrected copy feeds the owner, the price, the buy buttons
 * and the list of plots. While a founding step belongs to this district, its progress or result
 * takes the place of everything that can be bought, and pressing OK brings the offers back.
 */
import { useEffect, useRef, useState } from 'react'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import { biomePicture, type District, titleCase } from '#games/land/district.ts'
import { flagDataUrl } from '#games/nations/flag.ts'
import { capitalDistrict } from '#games/nations/nation.ts'
import { landPictureUrl } from '#games/pixels/landscapes.ts'
import { calledAt } from '#people/called-at.ts'
import { Button } from '#ui/controls/button.tsx'
import { Notice } from '#ui/notice.tsx'
import { Spinner } from '#ui/spinner.tsx'
import { useRead } from '#ui/use-read.ts'
import type { Facts } from '../data/facts.ts'
import { districtWords } from '../data/words.ts'
import { FoundCity } from '../deeds/found-city.tsx'
import { isUnderWay } from '../deeds/founding.ts'
import { useFacts, useLand, useStore } from '../use-land.ts'
import { BuyButtons } from './buy-buttons.tsx'
import styles from './card.module.css'
import { DeedView } from './deed-view.tsx'
import { DistrictCard } from './district-card.tsx'
import { DistrictMarket } from './district-market.tsx'
import { FoundingSteps } from './founding-steps.tsx'
import { priceWords } from './offer.ts'
import { ParcelList } from './parcel-list.tsx'
import { type Parcels, readParcels, withPaid } from './parcels.ts'

/** The district that the user opened: what it is like, who holds it, and what can be bought and sold there. */
export function OpenDistrict({ district }: { district: District }) {
  const { data, map, own, founding } = useLand()
  const facts = useFacts()
  const { address, round } = useStore(own)
  const { step, paid } = useStore(founding)
  const { height } = district
  const card = useRef<HTMLElement>(null)
  // The id of the plot whose deed is shown on top of the card. The list of plots sets it, and
  // closing the deed sets it back to null.
  const [viewed, setViewed] = useState<string | null>(null)
  // The address is part of what is asked because the price depends on it: founding can be free for
  // one user and limited for another. The reading function uses `asked`, not the current props, so
  // the plots belong to the height they were requested for.
  const parcels = useRead({ height, address }, (asked) => readParcels(asked.height, asked.address), { version: round })
  // Undefined until the plots are read. If none of the free plots was paid for, this is the very
  // object that was read; otherwise it is a copy in which they are taken.
  const known = parcels.data && withPaid(parcels.data, paid)

  // Tells the map how much of it the card leaves uncovered. This runs again for another height,
  // since the same card stays mounted when the user goes from one district to the next.
  useEffect(() => {
    const sheet = card.current
    if (!sheet?.parentElement) return
    const { parentElement } = sheet
    // Wait until the card has a size. It has none while the window is opening.
    const sized = new ResizeObserver(() => {
      if (sheet.offsetWidth === 0) return
      // One measurement per district is enough. If the observer went on, unfolding the list of
      // plots would resize the card and move the map under the user.
      sized.disconnect()
      const box = parentElement.getBoundingClientRect()
      // Inside this callback, `own` is the card's rectangle and hides the store of the same name.
      const own = sheet.getBoundingClientRect()
      // A gap of more than 40 pixels on the left means that the card is a column. If the parent is
      // 1200 wide and the card starts at 840, the free part is 840 wide and has the full height.
      // If the card spans the width and starts 500 below the top, the free part is the full width
      // and 500 high.
      const isBeside = own.left - box.left > 40
      map.reveal(height, {
        width: isBeside ? own.left - box.left : box.width,
        height: isBeside ? box.height : own.top - box.top,
      })
    })
    sized.observe(sheet)
    // Also covers a card that is closed, or gets another district, before it ever had a size.
    return () => sized.disconnect()
  }, [map, height])

  // The dot keeps districts apart whose numbers begin alike: a step for plot 45.0 belongs to
  // district 45, and "4." does not match it. A step in another district leaves this card as it is.
  const here = step?.parcel.startsWith(`${height}.`) ? step : null
  const picture = biomePicture(district)
  // The array ends after the last district with a founded plot, so a later height gives undefined,
  // which counts as 0.
  const founded = facts.founded.founded[height] ?? 0
  const nation = nationOf(facts, height)
  return (
    <DistrictCard
      ref={card}
      title={`District ${groupDigits(height)}`}
      note={[
        district.age && `Age ${district.age}`,
        counted(district.parcels, 'plot'),
        founded > 0 ? `${groupDigits(founded)} founded` : 'none founded yet',
      ]
        .filter(Boolean)
        .join(' · ')}
      lines={districtWords(facts, height).slice(1)}
      picture={picture && { src: landPictureUrl(picture), alt: district.biome ?? picture }}
      facts={[
        [
          <span key="nature">
            <b>{titleCase(district.biome || district.terrain || '')}</b>
            {district.elevation && ` · ${district.elevation}`}
          </span>,
          null,
        ],
        ['Owner', <Owner key="owner" parcels={known} address={address} />],
        ...(nation ? [['Nation', nation] as const] : []),
        ['Price', priceWords(known)],
      ]}
      brief={here !== null}
      onClose={() => {
        // The step is kept in `founding`, not in the card. If it were left there, its message
        // would be back when the same district is opened again.
        founding.endStep()
        data.closeDistrict()
      }}
    >
      {here && <FoundingSteps step={here} />}
      {here?.at === 'done' && <FoundCity parcels={[here.parcel]} />}
      {here && !isUnderWay(here) && (
        <Button wide kind="main" onClick={() => founding.endStep()}>
          OK
        </Button>
      )}
      {/* Don't offer plots until the user has pressed OK. Otherwise, a double tap on OK could buy another plot. */}
      {!here && (
        <>
          {known?.free.length !== 0 && <BuyButtons parcels={known} />}
          <DistrictMarket height={height} parcels={parcels.data} />
          <Nature district={district} />
          {parcels.error && (
            <Notice tone="warn">
              {parcels.error}{' '}
              <Button kind="quiet" busy={parcels.reading} onClick={parcels.again}>
                try again
              </Button>
            </Notice>
          )}
          {parcels.state === 'loading' && <Spinner label="reading the plots…" />}
          {known && <ParcelList parcels={known} onView={setViewed} />}
        </>
      )}
      {viewed && <DeedView parcel={viewed} onClose={() => setViewed(null)} />}
    </DistrictCard>
  )
}

/**
 * The owner of a district is the founder of its first row, the Seat. It gets the corrected plots,
 * so a Seat that was just paid for no longer counts as free.
 */
function Owner({ parcels, address }: { parcels: Parcels | undefined; address: string | null }) {
  if (!parcels) return '…'
  const founder = parcels.rows[0]?.founder
  if (!founder) return 'nobody yet'
  if (founder === address) return 'you'
  // Without a known name, the first 8 characters of the address are shown, and the title holds all
  // of it.
  return calledAt(founder) ?? <code title={founder}>{founder.slice(0, 8)}…</code>
}

/** Shows the nation that holds the district's first plot, the Seat; null if no nation does. */
function nationOf({ realms }: Facts, height: number) {
  // The value is an index into `nations`, and 0 is a valid one. That is why the next line compares
  // with undefined instead of testing whether the value is truthy.
  const seat = realms.seats.get(height)
  const entry = seat === undefined ? undefined : realms.nations[seat]
  if (!entry) return null
  return (
    <span className={styles.nation}>
      <img src={flagDataUrl(entry.nation.flag)} alt="" width={21} height={14} />
      <span>
        <b>{entry.nation.name}</b>
        {entry.number !== null && ` (#${entry.number})`}
        {capitalDistrict(entry.nation) === height && ', its capital'}
      </span>
    </span>
  )
}

function Nature({ district }: { district: District }) {
  const { describe, terrain, temperature, moisture, elevation, settlement, wealth, landmarks } = district
  // Leaving out missing values first avoids a stray slash: "cold" and "wet" give "cold/wet", and
  // "cold" alone stays "cold". With neither, the text is empty and the next line drops it.
  const climate = [temperature, moisture].filter(Boolean).join('/')
  const more = [terrain, climate, elevation, settlement, wealth].filter(Boolean)
  return (
    <>
      {describe && <p>{describe}</p>}
      {more.length > 0 && <p className="quiet">{more.join(' · ')}</p>}
      {landmarks.map(({ kind, name, note }) => (
        <p key={`${kind}${name}`} className={styles.landmark}>
          <b>{name || titleCase(kind)}</b>: {note}
        </p>
      ))}
    </>
  )
}
