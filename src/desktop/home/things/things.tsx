import { type ComponentType, type PointerEvent, useState } from 'react'
import type { LookSettings } from '#common/types/look.ts'
import { AppErrorBoundary } from '#ui/frame/app-error-boundary.tsx'
import { DESK_THINGS, type DeskThingId } from '#ui/look/things.ts'
import { followPointer } from '../../windows/follow-pointer.ts'
import { BalanceThing } from './balance-thing.tsx'
import { ClickerThing } from './clicker-thing.tsx'
import { ClockThing } from './clock-thing.tsx'
import { CoinThing } from './coin-thing.tsx'
import { PlayingThing } from './playing-thing.tsx'
import { PriceThing } from './price-thing.tsx'
import { clampThing, loadThingPlaces, placeThings, saveThingPlaces, thingFraction } from './thing-places.ts'
import styles from './things.module.css'

/** Every widget is given all of this, and uses what it needs. */
interface ThingProps {
  /** The satoshis in all wallets together; null while this is not known. */
  money: number | null
  clock: LookSettings['clock']
}

const SHOWS: Readonly<Record<DeskThingId, ComponentType<ThingProps>>> = {
  coin: CoinThing,
  clock: ClockThing,
  price: PriceThing,
  balance: BalanceThing,
  playing: PlayingThing,
  clicker: ClickerThing,
}

/** A press that moves less than this is a tap. */
const STEADY_PX = 5

interface DeskThingsProps extends ThingProps {
  /** The ids of the widgets to show. */
  things: readonly string[]
  /** The size of the desktop, including the taskbar. */
  board: { width: number; height: number }
}

/** The widgets that the user has put on the wide desktop. Each can be dragged. */
export default function DeskThings({ things, board, ...told }: DeskThingsProps) {
  const [places, setPlaces] = useState(loadThingPlaces)
  const placed = placeThings(things, places, board)

  const drag = (press: PointerEvent<HTMLElement>, thing: (typeof DESK_THINGS)[number]) => {
    const element = press.currentTarget
    const from = placed.get(thing.id)
    if (!from || (press.target instanceof Element && press.target.closest('button, a, input'))) return
    followPointer(press, {
      element,
      steady: STEADY_PX,
      to: (dx, dy) => clampThing({ x: from.x + dx, y: from.y + dy }, thing, board),
      show: ({ x, y }) => Object.assign(element.style, { left: `${x}px`, top: `${y}px` }),
      onEnd: (place) => {
        const next = { ...places, [thing.id]: thingFraction(place, board) }
        setPlaces(next)
        saveThingPlaces(next)
      },
    })
  }

  return DESK_THINGS.map((thing) => {
    const place = placed.get(thing.id)
    const Shown = SHOWS[thing.id]
    return (
      place && (
        <section
          key={thing.id}
          aria-label={thing.name}
          data-retro="panel"
          className={thing.id === 'coin' ? styles.coin : styles.thing}
          style={{ left: place.x, top: place.y, width: thing.w, height: thing.h }}
          onPointerDown={(press) => drag(press, thing)}
        >
          <AppErrorBoundary name={thing.name}>
            <Shown {...told} />
          </AppErrorBoundary>
        </section>
      )
    )
  })
}
