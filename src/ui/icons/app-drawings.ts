// The line drawings of the apps, each on a square of 24 units. Most outlines are about as large as a square of 17 (3.5
// to 20.5), a circle of radius 9, or a card of 19 x 13 that lies or stands. Most straight lines run on half units,
// which makes them sharp at 24 pixels, and most corners have radius 2. The part in the accent colour replaces a piece
// of the outline, stands apart from it, or lies in front of it with an edge (`accentFront`).

/** The accent colour that the user has chosen. */
const ACCENT_VIOLET = 'var(--violet, #a984e8)'
const ICON_GROUND = 'var(--icon-bg, #120e1a)'

const round = { strokeLinecap: 'round', strokeLinejoin: 'round' } as const

const ICON_STROKE = { fill: 'none', stroke: 'currentColor', strokeWidth: 1.6, ...round } as const

/** The ways to paint a part of a drawing. */
export const PAINTS = {
  line: ICON_STROKE,
  fill: { fill: 'currentColor' },
  accentLine: { ...ICON_STROKE, stroke: ACCENT_VIOLET },
  accentAxis: { ...ICON_STROKE, stroke: ACCENT_VIOLET, strokeWidth: 1.8 },
  accent: { fill: ACCENT_VIOLET },
  /** Filled, with round corners. */
  accentSoft: { fill: ACCENT_VIOLET, stroke: ACCENT_VIOLET, strokeWidth: 1.2, ...round },
  /** Has an edge in the background's colour, so that it stands out from the lines behind it. */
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

/** The face of the vyk, the app's mascot. */
const VYK_ICON: Drawing = {
  line: 'M8.8 2.9L11.2 7.6H12.8L15.2 2.9C18 5.2 19.4 8.2 19.6 11.4L21 14.2L15.4 19.8A5 5 0 0 1 8.6 19.8L3 14.2L4.4 11.4C4.6 8.2 6 5.2 8.8 2.9ZM11.4 17.6H12.6',
  fill: circle(8.6, 13.1, 1.3) + circle(15.4, 13.1, 1.3),
}

const BOOK_ICON: Drawing = {
  line: 'M12 6.5C9.8 4.9 6.4 4.5 2.5 4.5V18.5C6.4 18.5 9.8 18.9 12 20.5C14.2 18.9 17.6 18.5 21.5 18.5V4.5C17.6 4.5 14.2 4.9 12 6.5Z',
  accentAxis: 'M12 6.7V20.3',
}

/** Our drawings of apps, by the app's id. The parts of a drawing are painted in the order in which they stand here. */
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
  dravo: BOOK_ICON,
  encyclopedia: BOOK_ICON,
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
  games: {
    line: 'M7.5 7H16.5A5 5 0 0 1 21.4 12.4L20.9 16.1A2.1 2.1 0 0 1 17.3 17.3L15 15H9L6.7 17.3A2.1 2.1 0 0 1 3.1 16.1L2.6 12.4A5 5 0 0 1 7.5 7ZM8 9V13M6 11H10',
    accent: circle(16, 11, 1.6),
  },
  brevhold: {
    line: 'M3 11.5L12 3.5L21 11.5M5.5 9.5V18.5A2 2 0 0 0 7.5 20.5H16.5A2 2 0 0 0 18.5 18.5V9.5',
    accent: rect(10, 12, 4, 4, 1),
  },
  'pet-game': {
    line: 'M12 12C9.2 12 6.5 15 6.5 17.6A2.9 2.9 0 0 0 9.4 20.5C10.4 20.5 11.1 20 12 20S13.6 20.5 14.6 20.5A2.9 2.9 0 0 0 17.5 17.6C17.5 15 14.8 12 12 12Z',
    accent: circle(4.9, 11, 1.9) + circle(9, 5.6, 1.9) + circle(15, 5.6, 1.9) + circle(19.1, 11, 1.9),
  },
  ski: {
    line: 'M3.5 13.5L20.5 20.5M6 8.5L10.5 6.5L14.5 10L10.5 12.5L12.5 16.5',
    accent: circle(17, 5.4, 2),
  },
  casino: {
    line: rect(3.5, 3.5, 17, 17, 3),
    fill: circle(8, 8, 1.3) + circle(16, 8, 1.3) + circle(8, 16, 1.3) + circle(16, 16, 1.3),
    accent: circle(12, 12, 1.8),
  },
  oasis: {
    line: 'M5 20.5H19M12.5 20.5C13 16 12.6 12.4 11 9M11 9C8.8 5.6 5.2 5.8 3.5 8.5M11 9C8.2 9.6 6.4 11.6 6.5 14.5M11 9C10.6 6.2 11.8 4 14 3.5M11 9C13.4 6.8 17.4 8.2 18.5 12',
    accent: circle(18.8, 5.2, 1.9),
  },
  clicker: {
    line: 'M9.5 20.5V18L6.2 14.2C5 12.6 7 11 8.4 12.2L9.5 13.2V7.5A1.5 1.5 0 0 1 12.5 7.5V11.5L16.4 12.3A2.2 2.2 0 0 1 18.1 14.8L17 20.5',
    accentLine: 'M11 2.5V3.5M6.2 4.4L6.9 5.1M15.8 4.4L15.1 5.1',
  },
  founders: {
    line: 'M6.5 10.5V16.5M12 10.5V16.5M17.5 10.5V16.5M3.5 20H20.5',
    accentLine: 'M3.5 7.5L12 3L20.5 7.5Z',
  },
  personalize: {
    line: 'M12 3.5A8.5 8.5 0 1 0 12 20.5C13.6 20.5 14.2 19.4 13.6 18C13 16.4 13.9 15.5 15.5 15.5H18A2.5 2.5 0 0 0 20.5 13C20.5 7.6 16.8 3.5 12 3.5Z',
    accent: circle(7.8, 11.5, 1.4) + circle(11.2, 7.6, 1.4) + circle(15.8, 9.4, 1.4),
  },
  paint: {
    line: 'M10.5 11L18.4 3.9A1.2 1.2 0 0 1 20.1 5.6L13 13.5Z',
    accentSoft:
      'M8.4 13.4A2.6 2.6 0 0 1 10.8 16C10.8 18.8 7.6 20.2 4 19.8C5.4 18.8 5.2 17.4 5.6 15.8A2.8 2.8 0 0 1 8.4 13.4Z',
  },
  mint: {
    line: 'M4.5 19.5L14.5 9.5',
    accentLine: 'M18 3.5V7.5M16 5.5H20M8 4.5V7.5M6.5 6H9.5M18.5 13.5V16.5M17 15H20',
  },
  ads: {
    line: 'M3.5 10V14.5H7.5L15.5 18.5V5.5L7.5 10ZM7.5 14.5L8.8 20.5H11.5L10.4 16',
    accentLine: 'M18.8 9.2C20.1 11 20.1 13.2 18.8 15',
  },
  richlist: {
    line: 'M7.5 3.5H16.5V9A4.5 4.5 0 0 1 7.5 9ZM7.5 5.5H3.5C3.5 8.6 5 10.3 7.8 10.6M16.5 5.5H20.5C20.5 8.6 19 10.3 16.2 10.6M8 20.5H16',
    accentAxis: 'M12 13.8V20.2',
  },
  disputes: {
    line: 'M12 3.5V20.5M8 20.5H16M5.5 6.5H18.5M3.2 12.5L5.5 6.5L7.8 12.5M16.2 12.5L18.5 6.5L20.8 12.5',
    accentSoft: 'M3 14.8H8A2.6 2.6 0 0 1 3 14.8ZM16 14.8H21A2.6 2.6 0 0 1 16 14.8Z',
  },
  radio: {
    line: `${rect(3.5, 8.5, 17, 12, 2)}${circle(8.8, 14.5, 2.5)}M7 8.5L16.5 3.5`,
    accentLine: 'M14.5 12.5H17.5M14.5 16.5H17.5',
  },
  kit: {
    line: `${rect(2.5, 5.5, 19, 13, 2)}M6.5 9.5H6.6M10.2 9.5H10.3M13.8 9.5H13.9M17.5 9.5H17.6`,
    accentLine: 'M8 14.5H16',
  },
  pocket: {
    line: 'M5.5 9.5H18.5L20.5 16.9A2.9 2.9 0 0 1 17.7 20.5H6.3A2.9 2.9 0 0 1 3.5 16.9ZM8 9.5V7.5A4 4 0 0 1 16 7.5V9.5',
    accent: circle(12, 14.8, 1.9),
  },
  terminal: {
    line: `${rect(3.5, 4.5, 17, 15, 2)}M7.2 9.2L10 12L7.2 14.8`,
    accentLine: 'M12.5 14.5H16.5',
  },
  twetch: {
    line: 'M5.5 4.5H18.5A2 2 0 0 1 20.5 6.5V14.5A2 2 0 0 1 18.5 16.5H11.5L7.5 20.5V16.5H5.5A2 2 0 0 1 3.5 14.5V6.5A2 2 0 0 1 5.5 4.5Z',
    accentLine: 'M7.5 8.5H16.5M7.5 12.5H13',
  },
  twetchlink: {
    line: 'M10.6 14.2A4.2 4.2 0 0 0 16.5 14.2L19.6 11.1A4.2 4.2 0 0 0 13.7 5.2L12.6 6.3',
    accentLine: 'M13.4 9.8A4.2 4.2 0 0 0 7.5 9.8L4.4 12.9A4.2 4.2 0 0 0 10.3 18.8L11.4 17.7',
  },
  netmap: {
    line: `${circle(12, 5.5, 2.5)}${circle(5.5, 17.5, 2.5)}M10.8 7.7L6.7 15.3M13.2 7.7L17 14.7M8 17.5H15.4`,
    accent: circle(18.5, 17.5, 2.6),
  },
  sumaris: {
    line: 'M3.8 16.8A9.5 3.6 -30 0 0 20.2 7.2A9.5 3.6 -30 0 0 3.8 16.8Z',
    accentFront: circle(12, 12, 4.8),
  },
  zortaswap: {
    line: 'M4 8.5H19.5L15.5 4.5',
    accentLine: 'M20 15.5H4.5L8.5 19.5',
  },
  quelvistor: {
    line: 'M5.5 3.5H18.5M5.5 20.5H18.5M7.5 3.5V7.5L11 12L7.5 16.5V20.5M16.5 3.5V7.5L13 12L16.5 16.5V20.5',
    accentSoft: 'M10.6 17.6L12 16L13.4 17.6Z',
  },
  mylistings: {
    line: 'M8.5 5.5H7.5A2 2 0 0 0 5.5 7.5V18.5A2 2 0 0 0 7.5 20.5H16.5A2 2 0 0 0 18.5 18.5V7.5A2 2 0 0 0 16.5 5.5H15.5M9 12.5H15M9 16.5H12.5',
    accentSoft: rect(10.5, 4, 3, 3),
  },
}
