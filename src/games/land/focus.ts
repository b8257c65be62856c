// How other apps send somebody to a district of the land map.
import { announce } from '#common/events.ts'

let pending: number | null = null

/** Opens the land map centred on a district. */
export function focusLandMap(height: number): void {
  if (!Number.isFinite(height) || height < 0) return
  pending = Math.floor(height)
  announce('quenrix:open-app', { id: 'map' })
  announce('quenrix:velmora-focus', { height: pending })
}

/** The district that the map was asked for before it stood, once; null when there is none. */
export function takeLandFocus(): number | null {
  const height = pending
  pending = null
  return height
}
