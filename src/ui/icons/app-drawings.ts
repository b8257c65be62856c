// The line drawings of the apps, each on a square of 24 units.
//
// The grid: a square of 17 (3.5 to 20.5), a circle of radius 9, a lying card of 19 x 13, an upright one of 13 x 15. Straight
// lines run on half units: at 24 pixels each is one sharp pixel. Corners have radius 2. The accent takes the place of a
// piece of the outline or floats free of it; it never crosses it.

/** The look's accent. */
export const ACCENT_VIOLET = 'var(--violet, #a984e8)'
const ICON_GROUND = 'var(--icon-bg, #120e1a)'

const round = { strokeLinecap: 'round', strokeLinejoin: 'round' } as const

export const ICON_STROKE = { fill: 'none', stroke: 'currentColor', strokeWidth: 1.6, ...round } as const

/** What a piece of a drawing is painted with. */
export const PAINTS = {
  line: ICON_STROKE,
  fill: { fill: 'currentColor' },
  accentLine: { ...ICON_STROKE, stroke: ACCENT_VIOLET },
  accentAxis: { ...ICON_STROKE, stroke: ACCENT_VIOLET, strokeWidth: 1.8 },
  accent: { fill: ACCENT_VIOLET },
  /** Filled, with corners as soft as those of the lines. */
  accentSoft: { fill: ACCENT_VIOLET, stroke: ACCENT_VIOLET, strokeWidth: 1.2, ...round },
  /** Cuts itself free from the lines below. */
  accentFront: { fill: ACCENT_VIOLET, stroke: ICON_GROUND, strokeWidth: 2.4, paintOrder: 'stroke', ...round },
  hole: { fill: ICON_GROUND },
  dashes: { fill: 'none', stroke: 'currentColor', strokeWidth: 1.2, strokeDasharray: '1.5 1.3' },
} as const

export type Drawing = Readonly<Partial<Record<keyof typeof PAINTS, string>>>

const rect = (x: number, y: number, width: number, height: number, r = 0) =>
  r === 0
    ? `M${x} ${y}h${width}v${height}h${-width}Z`
    : `M${x + r} ${y}h${width - 2 * r}a${r} ${r} 0 0 1 ${r} ${r}v${height - 2 * r}a${r} ${r} 0 0 1 ${-r} ${r}h${2 * r - width}a${r} ${r} 0 0 1 ${-r} ${-r}v${2 * r - height}a${r} ${r} 0 0 1 ${r} ${-r}Z`

const ellipse = (x: number, y: number, wide: number, high: number) =>
  `M${x - wide} ${y}a${wide} ${high} 0 1 1 ${2 * wide} 0a${wide} ${high} 0 1 1 ${-2 * wide} 0Z`
const circle = (x: number, y: number, radius: number) => ellipse(x, y, radius, radius)

const NINE = [5, 12, 19].flatMap((y) => [5, 12, 19].map((x) => [x, y] as const))

/** The vyk's face, in the colour of the text alone. */
const VYK_ICON: Drawing = {
  line: 'M8.8 2.9L11.2 7.6H12.8L15.2 2.9C18 5.2 19.4 8.2 19.6 11.4L21 14.2L15.4 19.8A5 5 0 0 1 8.6 19.8L3 14.2L4.4 11.4C4.6 8.2 6 5.2 8.8 2.9ZM11.4 17.6H12.6',
  fill: circle(8.6, 13.1, 1.3) + circle(15.4, 13.1, 1.3),
}

/** By the id of the app; painted in the order of the fields. */
export const APP_ICONS: Readonly<Record<string, Drawing>> = {
  map: {
    line: 'M3.5 6.5L8.5 4L15.5 6.5L20.5 4V17.5L15.5 20L8.5 17.5L3.5 20ZM8.5 4V17.5M15.5 6.5V20',
    accent: 'M12 15.8C10.6 14 9.8 12.8 9.8 11.5A2.2 2.2 0 0 1 14.2 11.5C14.2 12.8 13.4 14 12 15.8Z',
  },
  names: {
    line: 'M12.4 3.5H18.5A2 2 0 0 1 20.5 5.5V11.6A2 2 0 0 1 19.9 13L13 19.9A2 2 0 0 1 10.2 19.9L4.1 13.8A2 2 0 0 1 4.1 11L11 4.1A2 2 0 0 1 12.4 3.5Z',
    accent: circle(16.2, 7.8, 1.8),
  },
  id: {
    line: `${rect(2.5, 5.5, 19, 13, 2)}${circle(8.2, 10.2, 1.9)}M5.5 15.5C5.8 14.2 6.9 13.6 8.2 13.6S10.6 14.2 10.9 15.5`,
    accentLine: 'M14 10.5H18M14 13.5H18',
  },
  workshop: {
    line: 'M17.15 3.56L14.38 6.33L17.07 9.02L19.84 6.25A4.9 4.9 0 0 1 13.65 12.72L6.79 19.58A2.1 2.1 0 0 1 3.82 16.61L10.68 9.75A4.9 4.9 0 0 1 17.15 3.56Z',
    accentLine: rect(15.7, 15.7, 4.8, 4.8, 1.2),
  },
  den: VYK_ICON,
  profile: {
    line: `${circle(11.2, 8, 4.2)}M3.5 20.5C3.5 16.9 6.7 14.9 11.2 14.9S18.9 16.9 18.9 20.5Z`,
    accent: circle(19, 5.2, 2),
  },
  mail: {
    line: rect(2.5, 5.5, 19, 13, 2),
    accentLine: 'M6 9.5l6 4.5l6-4.5',
  },
  dravo: {
    line: 'M12 6.5C9.8 4.9 6.4 4.5 2.5 4.5V18.5C6.4 18.5 9.8 18.9 12 20.5C14.2 18.9 17.6 18.5 21.5 18.5V4.5C17.6 4.5 14.2 4.9 12 6.5Z',
    accentAxis: 'M12 6.7V20.3',
  },
  classifieds: {
    line: `${circle(11.5, 11.5, 8.5)}${ellipse(11.5, 11.5, 3.8, 8.5)}M3 11.5H20`,
    accentFront: 'M17 22C14.2 19 12.8 17 12.8 15A4.2 4.2 0 0 1 21.2 15C21.2 17 19.8 19 17 22Z',
    hole: circle(17, 14.9, 1.4),
  },
  glimwicks: {
    line: 'M3.5 3.5H6.5V6.5H9.5V8.5H14.5V6.5H17.5V3.5H20.5V14.5H17.5V17.5H14.5V20.5H9.5V17.5H6.5V14.5H3.5Z',
    accent: rect(7, 11, 2.6, 2.6) + rect(14.4, 11, 2.6, 2.6),
    fill: rect(10.6, 16, 2.8, 1.6),
  },
  explorer: {
    line: `${circle(10.4, 10.4, 7.4)}M15.9 15.9L21 21`,
    accentLine: 'M6.4 11.6L8.8 8.8L11.2 12L14.4 8.4',
  },
  library: {
    line: 'M2.5 6.5A2 2 0 0 1 4.5 4.5H8.5L11 7.5H19.5A2 2 0 0 1 21.5 9.5V17.5A2 2 0 0 1 19.5 19.5H4.5A2 2 0 0 1 2.5 17.5Z',
    accentLine: 'M6.2 12.5H17.8',
  },
  player: {
    line: `${circle(5.1, 16.1, 2.4)}${circle(13.1, 13.3, 2.4)}M7.5 16.1V5.8L15.5 3V13.3`,
    accentSoft: 'M17.5 16.6L21.5 19L17.5 21.4Z',
  },
  zevizo: {
    line: `${rect(5.5, 2.5, 13, 15, 2)}M7.5 21.5H16.5`,
    accent: 'M12 5.6L15.2 10L12 14.4L8.8 10Z',
  },
  ploove: {
    dashes: circle(12, 12, 6.24),
    accentLine: 'M4.2 7.5A9 9 0 0 1 19.8 7.5M4.2 16.5A9 9 0 0 0 19.8 16.5',
    fill: 'M10.2 8.8L15.2 12L10.2 15.2Z',
  },
  snivvit: {
    line: circle(12, 12, 9),
    accentAxis: 'M12 16.6V7.8M8.2 11.4L12 7.6L15.8 11.4',
  },
  market: {
    line: 'M4.5 12.6V18.5A2 2 0 0 0 6.5 20.5H17.5A2 2 0 0 0 19.5 18.5V12.6M9.5 20.5V15.5H14.5V20.5',
    accentLine: 'M5.4 3.5H18.6L21 8.2A3 3 0 0 1 15 8.2A3 3 0 0 1 9 8.2A3 3 0 0 1 3 8.2Z',
  },
  maze: {
    line: `${rect(3.5, 3.5, 17, 17, 1.5)}M7.5 3.5V8.5H12.5V13.5H7.5V18.5M16.5 20.5V15.5H12.5`,
    accentAxis: 'M16.5 3.5V8H12.5',
  },
  halls: {
    line: 'M3.5 3.5L7.5 6.5V17.5L3.5 20.5ZM20.5 3.5L16.5 6.5V17.5L20.5 20.5ZM7.5 6.5H16.5M7.5 17.5H16.5',
    accent: 'M10 15.5V11.5A2 2 0 0 1 14 11.5V15.5Z',
  },
  vote: {
    line: 'M7.5 15.5V4.5A2 2 0 0 1 9.5 2.5H14.5A2 2 0 0 1 16.5 4.5V15.5M7.5 11H6.3L3.5 15.5M16.5 11H17.7L20.5 15.5M3.5 15.5H20.5V19.5A2 2 0 0 1 18.5 21.5H5.5A2 2 0 0 1 3.5 19.5Z',
    accentLine: 'M9.9 8.8L11.5 10.4L14.1 7.2',
  },
  quarfe: {
    line: `${circle(13.6, 10.4, 7.4)}M8.1 15.9L3 21`,
    accent: circle(13.6, 10.4, 2.6),
  },
  launcher: {
    line: NINE.map(([x, y]) => (x === 12 && y === 12 ? '' : rect(x - 2.2, y - 2.2, 4.4, 4.4, 1.2))).join(''),
    accent: rect(9.8, 9.8, 4.4, 4.4, 1.2),
  },
  allapps: {
    line: rect(3.5, 3.5, 7, 7, 1.6) + rect(13.5, 3.5, 7, 7, 1.6) + rect(3.5, 13.5, 7, 7, 1.6),
    accentLine: 'M17 13.5V20.5M13.5 17H20.5',
  },
  directory: {
    line: `${circle(12, 12, 9)}M12 3C8 6.4 8 17.6 12 21C16 17.6 16 6.4 12 3ZM3 12H21`,
  },
  wallet: {
    line: `${rect(3.5, 7.5, 17, 11.5, 2)}M3.5 7.5A2 2 0 0 1 5.5 5.5H17A2 2 0 0 1 19 7.5V8.5`,
    accent: circle(16.5, 13.2, 1.6),
  },
  void: {
    line: 'M13.5 2.5H7.5A2 2 0 0 0 5.5 4.5V12.5A2 2 0 0 0 7.5 14.5H16.5A2 2 0 0 0 18.5 12.5V7.5ZM13.5 2.5V7.5H18.5M8.5 17.5V18A3.5 3.5 0 0 0 15.5 18V17.5',
    accentLine: 'M8.6 7.5H10.4M8.6 10.5H15.4',
  },
  oramel: {
    line: 'M8.6 13.4C7.2 11.9 5.2 11 2.5 11C2.8 16.6 6.6 20 12 20S21.2 16.6 21.5 11C18.8 11 16.8 11.9 15.4 13.4M6.2 11.6C5.8 9.6 6 7.6 6.7 5.9C8 6.3 9.1 7 10 7.9M17.8 11.6C18.2 9.6 18 7.6 17.3 5.9C16 6.3 14.9 7 14 7.9',
    accentSoft: 'M12 4.6C14.4 7.8 14.4 12.6 12 15.8C9.6 12.6 9.6 7.8 12 4.6Z',
  },
  crask: {
    line: `${rect(5.5, 5.5, 13, 13, 2)}M9.5 2.5V5.5M14.5 2.5V5.5M9.5 18.5V21.5M14.5 18.5V21.5M2.5 9.5H5.5M2.5 14.5H5.5M18.5 9.5H21.5M18.5 14.5H21.5`,
    accentSoft: 'M12.8 8.6L9.2 12.8H11.6L11.2 15.4L14.8 11.2H12.4Z',
  },
}
