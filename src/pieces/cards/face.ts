// What a trading card says, and the colours, measures and fonts of all cards. Lengths are card units: three pixels each.
import type { Attribute } from '#common/types/wallet.ts'

export interface CardFace {
  /** The picture's address: on the web, or a data address for one that was made here. */
  imageUrl: string | null
  name: string
  /** Written in capitals. */
  collection: string
  /** A short mark at the top right, such as "#212". */
  subtitle: string | null
  /** Under the name; parts joined by " · ". */
  caption: string | null
  /** Traits; a rare one has a border of foil. */
  attributes: readonly Attribute[]
  /** The picture itself is the front, in its own shape. */
  artifact: boolean
  coin: boolean
  /** A holographic sheen, and a finish of foil. */
  holo: boolean
  /** `imageUrl` may be a page. If it can't be loaded as a picture, the page is drawn as it looks before its scripts run. */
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

/** A colour of the palette at an opacity from 0 to 1. */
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
