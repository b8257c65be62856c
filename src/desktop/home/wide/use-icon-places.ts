import { useCallback, useEffect, useMemo, useRef, useState } from 'react'
import type { AppEntry } from '#apps/app.ts'
import { later } from '#common/clock.ts'
import { announce } from '#common/events.ts'
import { lowestSlot, placeNewIcons } from './icon-grid.ts'
import {
  type Place,
  type Places,
  readAutoPlaced,
  readPlaces,
  setPlacedBefore,
  wasPlacedBefore,
  writeAutoPlaced,
  writePlaces,
} from './places.ts'

const SAVED_AFTER_MS = 300

interface Kept {
  places: Places
  /** The icons that were placed by the desktop, and not by the user. */
  auto: ReadonlySet<string>
  /**
   * Set while the desktop places its icons again for a new height. Gaps then stay where the user has dragged icons
   * away.
   */
  anew?: boolean
}

const without = (places: Places, ids: ReadonlySet<string>): Places =>
  Object.fromEntries(Object.entries(places).filter(([id]) => !ids.has(id)))

interface IconPlaces {
  places: Places
  /** Stores the places that the user chose. If an icon gets null instead, the desktop places that icon again. */
  settle: (changes: Readonly<Record<string, Place | null>>) => void
  /** Forgets all places, so that every icon is placed again. */
  tidy: () => void
}

/** Returns where each icon is. `height` is the height of the area for icons; null until it is known. */
export function useIconPlaces(icons: readonly AppEntry[], cell: number, height: number | null): IconPlaces {
  const [kept, setKept] = useState<Kept>(() => ({ places: readPlaces(), auto: readAutoPlaced() }))
  const [last, setLast] = useState({ cell, height })
  if (cell !== last.cell || height !== last.height) setLast({ cell, height })
  // Place icons again if the icons' size has changed, if one of them is now too low, or if a column has room for more.
  // Icons that the user placed stay.
  const isResized = height !== null && height !== last.height
  const outside = isResized && [...kept.auto].some((id) => (kept.places[id]?.y ?? 0) > lowestSlot(cell, height))
  const isHigher = isResized && last.height !== null && lowestSlot(cell, height) > lowestSlot(cell, last.height)
  if (cell !== last.cell || outside || isHigher) {
    setKept({ places: without(kept.places, kept.auto), auto: new Set(), anew: outside || isHigher })
  }

  const { anew = false } = kept
  const added = useMemo(
    () => (height === null ? {} : placeNewIcons(icons, kept.places, cell, height, anew || !wasPlacedBefore())),
    [icons, kept.places, cell, height, anew],
  )
  useEffect(() => {
    const ids = Object.keys(added)
    if (ids.length === 0) return
    setPlacedBefore()
    setKept(({ places, auto }) => ({ places: { ...added, ...places }, auto: new Set([...auto, ...ids]) }))
  }, [added])

  const { auto, places } = kept
  useSaved(auto, writeAutoPlaced, 0)
  // If the places could not be stored, tell the user only after they have moved an icon. Icons that the desktop placed
  // are placed again at the next start.
  const isUsers = useRef(false)
  const savePlaces = useCallback((next: Places) => {
    if (!writePlaces(next) && isUsers.current) announce('quenrix:not-kept')
    isUsers.current = false
  }, [])
  useSaved(places, savePlaces, SAVED_AFTER_MS)

  return {
    places: useMemo(() => ({ ...added, ...places }), [added, places]),
    settle: (changes) => {
      isUsers.current = true
      setKept((old) => {
        const changed = new Set(Object.keys(changes))
        const settled = Object.entries(changes).flatMap(([id, place]) => (place ? [[id, place] as const] : []))
        return {
          places: { ...without(old.places, changed), ...Object.fromEntries(settled) },
          auto: new Set([...old.auto].filter((id) => !changed.has(id))),
        }
      })
    },
    tidy: () => {
      writePlaces(null)
      setKept({ places: {}, auto: new Set() })
    },
  }
}

/** Stores the value `afterMs` after its latest change, or earlier if React removes the component. */
function useSaved<Value>(value: Value, write: (value: Value) => void, afterMs: number): void {
  const stored = useRef(value)
  const latest = useRef(value)
  useEffect(() => {
    latest.current = value
    if (value === stored.current) return
    return later(afterMs, () => {
      stored.current = value
      write(value)
    })
  }, [value, write, afterMs])
  useEffect(
    () => () => {
      if (latest.current !== stored.current) write(latest.current)
    },
    [write],
  )
}
