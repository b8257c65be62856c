import { pixelSprite } from './pen/pixel-sprites.ts'

export type MedalPlace = 1 | 2 | 3

export const MEDAL_NAMES: Readonly<Record<MedalPlace, string>> = { 1: 'Gold', 2: 'Silver', 3: 'Bronze' }

const made = new Map<MedalPlace, string>()

/** Returns the address of a medal's picture, or an empty text if the page can't draw pictures. */
function medalPicture(place: MedalPlace): string {
  const known = made.get(place) ?? pixelSprite(`medal${place}`)?.c.toDataURL() ?? ''
  made.set(place, known)
  return known
}

/** `title` is what screen readers say. Without it, they skip the picture. */
export const MedalPicture = ({ place, title = '' }: { place: MedalPlace; title?: string }) => (
  <img
    src={medalPicture(place) || undefined}
    alt={title}
    title={title || undefined}
    style={{ imageRendering: 'pixelated' }}
  />
)
