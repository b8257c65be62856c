/*
 * Renders one district of the user's plots: a box for the whole district, a button that folds the
 * plots out, and one checkbox per plot while the district is open. It holds no selection of its
 * own; the picked parcels and the open state come in as props, and clicks go back through the
 * callbacks. The district's box and a single plot's box report through the same onPick, with a
 * list of parcels and the wanted state.
 */
import { useEffect, useRef } from 'react'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import { Check, Tick } from '#ui/controls/check.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { Icon } from '#ui/icon.tsx'
import { formatSatsShort } from '../data/words.ts'
import styles from './market.module.css'
import type { MyDistrict, MyPlot } from './my-plots.ts'

interface MyDistrictRowProps {
  readonly district: MyDistrict
  readonly picked: ReadonlySet<string>
  readonly open: boolean
  readonly onOpen: () => void
  /**
   * Takes a list so that a whole district changes in one call. The panel builds its next set from
   * the current render, so one call per parcel in a loop would keep only the last.
   */
  readonly onPick: (parcels: readonly string[], isPicked: boolean) => void
  readonly onShow: () => void
}

export function MyDistrictRow({ district, picked, open, onOpen, onPick, onShow }: MyDistrictRowProps) {
  const { height, plots, pickable } = district
  const count = pickable.filter((parcel) => picked.has(parcel)).length
  // Without the check for 0, a district with nothing to pick would count as whole, as 0 equals 0.
  // With 3 pickable plots, 3 picked give a tick, 1 or 2 the mixed state, and 0 an empty box.
  const isWhole = count > 0 && count === pickable.length
  const box = useRef<HTMLInputElement>(null)
  // React has no prop for a checkbox's mixed state, so it is set on the element itself after
  // rendering.
  useEffect(() => {
    if (box.current) box.current.indeterminate = count > 0 && !isWhole
  }, [count, isWhole])
  const forSale = plots.filter(({ sale }) => sale).length
  const bare = plots.filter(({ hasCard }) => !hasCard).length
  const hints = [
    counted(plots.length, 'plot'),
    forSale > 0 && `${groupDigits(forSale)} for sale`,
    bare > 0 && `${groupDigits(bare)} without a card`,
  ]
  return (
    <li>
      <div className={styles.district}>
        <Tick
          ref={box}
          aria-label={`Pick your plots in district ${height}`}
          checked={isWhole}
          disabled={pickable.length === 0}
          onChange={() => onPick(pickable, !isWhole)}
        />
        <button type="button" aria-expanded={open} onClick={onOpen}>
          <b>District {groupDigits(height)}</b>
          <small>{hints.filter(Boolean).join(' · ')}</small>
        </button>
        <Icon name={open ? 'fold' : 'open'} size={16} />
        <Pill onClick={onShow}>Show</Pill>
      </div>
      {open && (
        <ul className={styles.plots}>
          {plots.map((plot) => (
            <Plot
              key={plot.parcel}
              plot={plot}
              picked={picked}
              onPick={onPick}
              isPickable={pickable.includes(plot.parcel)}
            />
          ))}
        </ul>
      )}
    </li>
  )
}

interface PlotProps extends Pick<MyDistrictRowProps, 'picked' | 'onPick'> {
  readonly plot: MyPlot
  /**
   * False for a plot that is for sale, has no card or has no outpoint: it stays in the list, but
   * its box is disabled.
   */
  readonly isPickable: boolean
}

function Plot({ plot: { parcel, sale, hasCard }, isPickable, picked, onPick }: PlotProps) {
  const noCard = hasCard ? undefined : 'no card yet: draw its card first'
  return (
    <li title={sale ? `for sale at ${groupDigits(sale.price)} sats` : noCard}>
      <Check
        label={`${parcel}${sale ? ` · ${formatSatsShort(sale.price)}` : ''}`}
        disabled={!isPickable}
        checked={picked.has(parcel)}
        onChange={(isPicked) => onPick([parcel], isPicked)}
      />
    </li>
  )
}
