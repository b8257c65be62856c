// How sharply 3D screens are drawn: at a level that the user has chosen, or at the highest that this device can keep up
// with.
import { readStored, writeStored } from '#common/storage/storage.ts'

const GFX_LEVELS = ['low', 'medium', 'high'] as const
type GfxLevel = (typeof GFX_LEVELS)[number]
export type GfxChoice = GfxLevel | 'auto'

const CHOICE = 'quenrix.gfx'
const FOUND = 'quenrix.gfx.found'

/** The highest pixel ratio for each level, with a mouse and with a finger. */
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

/** Returns the level to use now: the user's, or else the one that was found for this device, or else "high". */
export function gfxLevel(): GfxLevel {
  const choice = gfxChoice()
  if (choice !== 'auto') return choice
  const found = readStored(FOUND)
  return isLevel(found) ? found : 'high'
}

/** Returns the pixel ratio for a renderer at the current level. `touch` is whether the pointer is a finger. */
export const gfxPixelRatio = (touch: boolean, dpr: number = globalThis.devicePixelRatio): number =>
  Math.min(dpr || 1, PIXEL_CAPS[gfxLevel()][touch ? 'touch' : 'desk'])

/** Remembers that this device needs the next lower level. Returns false if there is no lower one. */
export function findLowerLevel(): boolean {
  const lower = GFX_LEVELS[GFX_LEVELS.indexOf(gfxLevel()) - 1]
  if (lower) writeStored(FOUND, lower)
  return lower !== undefined
}
