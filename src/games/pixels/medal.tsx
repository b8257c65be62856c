import { pixelSprite } from './pen/pixel-sprites.ts'

export type MedalPlace = 1 | 2 | 3

export const MEDAL_NAMES: Readonly<Record<MedalPlace, string>> = { 1: 'Gold', 2: 'Silver', 3: 'Bronze' }

const made = new Map<MedalPlace, string>()

/** The medal as the address of a picture; "" where the page cannot paint. */
function medalPicture(place: MedalPlace): string {
  const known = made.get(place) ?? pixelSprite(`medal${place}`)?.c.toDataURL() ?? ''
  made.set(place, known)
  return known
}

/** `title` says what the medal stands for. Without it, screen readers skip the picture. */
export const MedalPicture = ({ place, title = '' }: { place: MedalPlace; title?: string }) => (
  <img
    src={medalPicture(place) || undefined}
    alt={title}
    title={title || undefined}
    style={{ imageRendering: 'pixelated' }}
  />
)
