import { pixelSprite } from '#games/pixels/pen/pixel-sprites.ts'
import type { Place } from '../runs/run-book.ts'
import styles from './cards.module.css'

export const MEDAL_NAMES: Readonly<Record<Place, string>> = { 1: 'Gold', 2: 'Silver', 3: 'Bronze' }

const made = new Map<Place, string>()

/** As an address for a picture; "" where the page cannot paint. */
function medalPicture(place: Place): string {
  const known = made.get(place) ?? pixelSprite(`medal${place}`)?.c.toDataURL() ?? ''
  made.set(place, known)
  return known
}

/** `title` says what it stands for; without one it is decoration. */
export const MedalPicture = ({ place, title = '' }: { place: Place; title?: string }) => (
  <img src={medalPicture(place) || undefined} alt={title} title={title || undefined} className={styles.pixels} />
)
