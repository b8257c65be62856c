// The contents of a trading card, and the colours, sizes and fonts that all cards share. Lengths are in card units,
// each of which is three pixels.
import type { Attribute } from '#common/types/wallet.ts'

export interface CardFace {
  /** The picture's web address or, if this device made the picture, its data URL. */
  imageUrl: string | null
  name: string
  /** The collection's name. The card shows it in capitals. */
  collection: string
  /** A short mark at the top right, such as "#212". */
  subtitle: string | null
  /** Under the name; parts joined by " · ". */
  caption: string | null
  /** The collectible's traits. Those with a rarity get a shiny border. */
  attributes: readonly Attribute[]
  /** Show only the picture on the front, and give the card the shape of the picture. */
  artifact: boolean
  coin: boolean
  /** Let the card shine like a hologram. */
  holo: boolean
  /** Set this if `imageUrl` may lead to a web page. The card then shows the page as it looks without its scripts. */
  html: boolean
}

/** A picture that has loaded. */
export type Picture = HTMLImageElement

export const SCALE = 3
export const CARD = { width: 500, height: 700, radius: 22 } as const

// A card looks the same in every theme.
export const CARD_PALETTE = {
  ground0: '#1b1327',
  ground1: '#0c0913',
  panel: '#09070f',
  bone: '#ebe5f4',
  muted: '#9589ac',
  faint: '#6a5f80',
  copper: '#a984e8',
  copperHi: '#c1a6f2',
  foilA: '#c1a6f2',
  foilB: '#f26c8f',
  foilC: '#f2a552',
  line: '#2e2540',
} as const

/** Makes a colour of the palette transparent. `opacity` goes from 0 to 1. */
export const faded = (colour: string, opacity: number): string =>
  `${colour}${Math.round(opacity * 255)
    .toString(16)
    .padStart(2, '0')}`

const MONO = '"IBM Plex Mono", monospace'
export const FONTS = {
  header: `600 12px ${MONO}`,
  pill: `600 13px ${MONO}`,
  title: '600 26px "IBM Plex Sans", "Segoe UI", sans-serif',
  small: `500 12px ${MONO}`,
  traitName: `500 9.5px ${MONO}`,
  noPicture: `500 13px ${MONO}`,
  brand: `600 10px ${MONO}`,
  backBrand: `600 30px ${MONO}`,
  slogan: `500 11px ${MONO}`,
} as const
