// A list of the user's plots, to sell many of them at once or take them off the market.
import { useState } from 'react'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Ask } from '#ui/dialogs/ask.tsx'
import { Notice } from '#ui/notice.tsx'
import { LandSheet } from '../card/land-sheet.tsx'
import { withoutCard } from '../deeds/own-deeds.ts'
import { useFacts, useLand, useStore } from '../use-land.ts'
import styles from './market.module.css'
import { MyDistrictRow } from './my-district-row.tsx'
import { myDistricts } from './my-plots.ts'

/**
 * Limits only the rows that are drawn. The pills above the list work on all districts, so a picked
 * plot may have no row. The text under the list spells out 500 and has to change together with
 * this number.
 */
const SHOWN = 500

interface MyPlotsPanelProps {
  readonly onClose: () => void
  /** Moves the map to a district. */
  readonly onShow: (height: number) => void
}

/**
 * Joins the user's deeds with the listings into districts, keeps the ticks, and hands the ticked
 * parcels to market.openMany or the user's own listings to market.takeBackAll. The ticks live here
 * and not in the rows, so they outlast the folding of a district.
 */
export function MyPlotsPanel({ onClose, onShow }: MyPlotsPanelProps) {
  const { map, own, market, founding } = useLand()
  const { deeds } = useStore(own)
  const { busy } = useStore(market)
  const { run } = useStore(founding)
  const { listings } = useFacts()
  // The ticks as the user last set them. This set may still hold parcels that can no longer be
  // sold, so everything below reads `picked` instead.
  const [chosen, setChosen] = useState<ReadonlySet<string>>(new Set())
  // The heights of the districts that are folded out; several can be open at once.
  const [open, setOpen] = useState<ReadonlySet<number>>(new Set())
  const [asking, setAsking] = useState(false)

  // Worked out again on each render, so a plot leaves `pickable` as soon as the listings include
  // it.
  const districts = myDistricts(deeds.values(), listings)
  const pickable = districts.flatMap((district) => district.pickable)
  // Leave out plots that were put up for sale after the user had ticked them.
  const picked = new Set(pickable.filter((parcel) => chosen.has(parcel)))
  const bare = withoutCard(deeds)
  const ownSales = market.ownListings
  // Starts from `picked` and not from `chosen`, so outdated ticks are dropped for good at the next
  // change. If A and B were ticked and A has since been listed, ticking C stores B and C. A new
  // set is made because React ignores a state that is the same object as before.
  const pick = (parcels: readonly string[], isPicked: boolean) => {
    const next = new Set(picked)
    for (const parcel of parcels) isPicked ? next.add(parcel) : next.delete(parcel)
    setChosen(next)
  }
  const toggle = (height: number) => {
    const next = new Set(open)
    // Set.delete returns false if the height was not in the set, which means that the district was
    // closed and is to be opened.
    if (!next.delete(height)) next.add(height)
    setOpen(next)
  }
  // A function, so that the map is asked at the moment of the click and not at the last render.
  // The result replaces the earlier ticks instead of adding to them.
  const inView = () => districts.filter(({ height }) => map.isInSight(height)).flatMap((district) => district.pickable)
  const all = ownSales.length
  // Conditions that fail leave `false` in the list, and the filter below removes it before
  // joining, so no stray separator appears.
  const note = [
    `${counted(deeds.size, 'plot')} in ${counted(districts.length, 'district')}`,
    all > 0 && `${groupDigits(all)} for sale`,
  ]
  const itOrThem = bare.length === 1 ? 'it' : 'them'
  return (
    <LandSheet
      title="Your plots"
      note={note.filter(Boolean).join(' · ')}
      onClose={onClose}
      foot={
        <Buttons>
          {all > 0 && (
            <Button disabled={busy !== null} onClick={() => setAsking(true)}>
              {busy === 'many' ? 'Taking back…' : `Take back all ${groupDigits(all)}`}
            </Button>
          )}
          <Button
            kind="main"
            disabled={picked.size === 0 || busy !== null}
            onClick={() => void market.openMany([...picked])}
          >
            {picked.size > 0 ? `List ${groupDigits(picked.size)} for sale` : 'List for sale'}
          </Button>
        </Buttons>
      }
    >
      <div className={styles.tools}>
        <Pill disabled={pickable.length === 0} onClick={() => setChosen(new Set(pickable))}>
          All {groupDigits(pickable.length)}
        </Pill>
        <Pill title="Those on the map as it is now" onClick={() => setChosen(new Set(inView()))}>
          Those in view
        </Pill>
        <Pill disabled={picked.size === 0} onClick={() => setChosen(new Set())}>
          None
        </Pill>
      </div>
      {bare.length > 0 && (
        <Notice>
          {counted(bare.length, 'deed')} {bare.length === 1 ? 'has' : 'have'} no card yet, and a deed is sold by its
          card.{' '}
          <Button disabled={run?.running} onClick={() => void founding.drawCards(bare)}>
            Draw {itOrThem}
          </Button>
        </Notice>
      )}
      <ul className={styles.districts}>
        {districts.slice(0, SHOWN).map((district) => (
          <MyDistrictRow
            key={district.height}
            district={district}
            picked={picked}
            open={open.has(district.height)}
            onOpen={() => toggle(district.height)}
            onPick={pick}
            onShow={() => onShow(district.height)}
          />
        ))}
      </ul>
      {districts.length > SHOWN && (
        <p className="quiet">The first 500 districts are shown; All and Those in view pick from every one.</p>
      )}
      {asking && (
        <Ask
          question={`Take ${all === 1 ? 'your plot' : `all ${groupDigits(all)} of your plots`} off the market?`}
          line="The deeds come back to your wallet, 250 to a transaction."
          yes="Take back"
          onYes={() => {
            // The question goes away before the work starts. From then on, the market's `busy`
            // decides which buttons can be used.
            setAsking(false)
            void market.takeBackAll(ownSales)
          }}
          onClose={() => setAsking(false)}
        />
      )}
    </LandSheet>
  )
}
