// Finds the names of the foes' pictures, such as "e-bald-rage-walk-3".
import { FOE_SPRITE_RECTS } from '#games/pixels/atlas.ts'
import { FOE_HEIGHT, type FoeWho } from './foe.ts'

const NAME = /^e-(beard|bald|gray)(?:-(rage|torn|mad|cry|b))?-(walk|fight|aim|fire|hit|throw|burn|blind|torch)-(\d+)$/

interface FoeFrame {
  readonly who: FoeWho
  /** "rage", "torn", "mad", "cry", "b", or "". */
  readonly mood: string
  readonly kind: string
  readonly i: number
}

/** Splits the name of a foe's picture into its parts. Returns null for any other name. */
export function parseFoeFrame(name: string): FoeFrame | null {
  const [, who, mood = '', kind, i] = NAME.exec(name) ?? []
  return who && kind ? { who: who as FoeWho, mood, kind, i: Number(i) } : null
}

/**
 * The names of all foes' pictures, by look and by action. They are sorted here once, because they are needed in every
 * frame.
 */
const FAMILIES = new Map<string, Map<string, string[]>>()
for (const name of Object.keys(FOE_SPRITE_RECTS)) {
  const frame = parseFoeFrame(name)
  if (!frame) continue
  const { who, mood, kind, i } = frame
  const look = mood ? `${who}-${mood}` : who
  const kinds = FAMILIES.get(look) ?? new Map<string, string[]>()
  const names = kinds.get(kind) ?? []
  names[i - 1] = name
  FAMILIES.set(look, kinds.set(kind, names))
}

/**
 * Returns the name of the n-th picture of an action. After the last picture, it starts again with the first: ("beard",
 * "walk", 9) is "e-beard-walk-1".
 */
export function foeFrame(look: string, action: string, n: number): string {
  const names = FAMILIES.get(look)?.get(action)
  if (!names) return `e-${look}-${action}-1`
  const { length } = names
  return names[(((n - 1) % length) + length) % length] ?? `e-${look}-${action}-1`
}

/** The height of a standing foe in pixels. */
const STANDS = FOE_SPRITE_RECTS['e-beard-walk-1']?.h ?? 200

export const frameTall = (frame: string): number => ((FOE_SPRITE_RECTS[frame]?.h ?? STANDS) * FOE_HEIGHT) / STANDS
