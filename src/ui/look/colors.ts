// The accent: any colour the user likes, made light enough to read and to write on.

type Rgb = readonly [red: number, green: number, blue: number]

const WHITE: Rgb = [255, 255, 255]
const LEAST_LUMINANCE = 0.28
/** How far towards white each step moves a colour, from 0 to 1. */
const STEP = 0.12
const MOST_STEPS = 16

export const DEFAULT_ACCENT = '#a984e8'

export const ACCENT_COLORS = [
  { name: 'Orchid', hex: DEFAULT_ACCENT },
  { name: 'Vyk', hex: '#f5873d' },
  { name: 'Gold', hex: '#e8c15a' },
  { name: 'Mint', hex: '#4fd8a0' },
  { name: 'Sky', hex: '#5fb4f5' },
  { name: 'Rose', hex: '#f27aa8' },
  { name: 'Coral', hex: '#f27b6b' },
  { name: 'Lime', hex: '#a8e05f' },
  { name: 'Ice', hex: '#8fe3f0' },
  { name: 'Silver', hex: '#c9c9d6' },
] as const

/** "#a984e8", "A984E8" → [169, 132, 232]; null for anything but six hex digits. */
export function parseHexColor(text: unknown): Rgb | null {
  const [, hex] = (typeof text === 'string' && /^#?([0-9a-f]{6})$/i.exec(text.trim())) || []
  if (!hex) return null
  const channel = (at: number) => Number.parseInt(hex.slice(at, at + 2), 16)
  return [channel(0), channel(2), channel(4)]
}

export const hexOf = (rgb: Rgb): string =>
  `#${rgb
    .map((c) =>
      Math.max(0, Math.min(255, Math.round(c)))
        .toString(16)
        .padStart(2, '0'),
    )
    .join('')}`

/** Mixes two colours. `part` is the share of the second one, from 0 to 1. */
const mixRgb = ([r, g, b]: Rgb, [r2, g2, b2]: Rgb, part: number): Rgb => [
  r + (r2 - r) * part,
  g + (g2 - g) * part,
  b + (b2 - b) * part,
]

export const lighter = (rgb: Rgb, part: number): Rgb => mixRgb(rgb, WHITE, part)

/** Relative luminance as WCAG defines it, 0 to 1. */
function luminanceOf(rgb: Rgb): number {
  const [r, g, b] = rgb.map((channel) => {
    const c = channel / 255
    return c <= 0.03928 ? c / 12.92 : ((c + 0.055) / 1.055) ** 2.4
  }) as unknown as Rgb
  return 0.2126 * r + 0.7152 * g + 0.0722 * b
}

/**
 * Returns the colour, made light enough to be read on a dark background: "#000000" → "#979797". Returns the default
 * accent if `color` is not a colour.
 */
export function legibleAccent(color: unknown): string {
  let rgb = parseHexColor(color) ?? parseHexColor(DEFAULT_ACCENT) ?? WHITE
  for (let step = 0; step < MOST_STEPS && luminanceOf(rgb) < LEAST_LUMINANCE; step++) rgb = lighter(rgb, STEP)
  return hexOf(rgb)
}
