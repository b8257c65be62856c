// How sharply the 3D screens are drawn: a level that the user fixes, or the one that this device keeps up with.
import { readStored, writeStored } from '#common/storage/storage.ts'

const GFX_LEVELS = ['low', 'medium', 'high'] as const
type GfxLevel = (typeof GFX_LEVELS)[number]
export type GfxChoice = GfxLevel | 'auto'

const CHOICE = 'quenrix.gfx'
const FOUND = 'quenrix.gfx.found'

/** The largest pixel ratio drawn. */
const PIXEL_CAPS: Readonly<Record<GfxLevel, { desk: number; touch: number }>> = {
  low: { desk: 1, touch: 0.85 },
  medium: { desk: 1.5, touch: 1.25 },
  high: { desk: 2, touch: 1.5 },
}

const isLevel = (value: unknown): value is GfxLevel => GFX_LEVELS.some((level) => level === value)

export function gfxChoice(): GfxChoice {
  const stored = readStored(CHOICE)
  return isLevel(stored) ? stored : 'auto'
}

/** Saves what the user chose. "auto" forgets the level that was found for this device, and starts again at "high". */
export function setGfxChoice(choice: GfxChoice): void {
  writeStored(CHOICE, isLevel(choice) ? choice : null)
  if (!isLevel(choice)) writeStored(FOUND, null)
}

/** The level that counts now: the user's, or the one that was found for this device. */
export function gfxLevel(): GfxLevel {
  const choice = gfxChoice()
  if (choice !== 'auto') return choice
  const found = readStored(FOUND)
  return isLevel(found) ? found : 'high'
}

/** The ratio to give to a renderer before its first frame. `touch`: the pointer is a finger. */
export const gfxPixelRatio = (touch: boolean, dpr: number = globalThis.devicePixelRatio): number =>
  Math.min(dpr || 1, PIXEL_CAPS[gfxLevel()][touch ? 'touch' : 'desk'])

/** Remembers that this device needs the next lower level; false when there is none. */
export function findLowerLevel(): boolean {
  const lower = GFX_LEVELS[GFX_LEVELS.indexOf(gfxLevel()) - 1]
  if (lower) writeStored(FOUND, lower)
  return lower !== undefined
}
