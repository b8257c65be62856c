// The advisors' faces, drawn from a few shapes each.
import { disc, oval, rect, type Shape } from '../../../icons/pen.ts'
import type { AdvisorLook } from './advisors.ts'

/**
 * The outline wherever a shape names no `line` of its own: the svg sets it once and the paths
 * inherit it.
 */
const INK = '#1b1328'

/** `fill`: the hair's colour. */
const HAIR: Readonly<Record<AdvisorLook['style'], (fill: string) => readonly Shape[]>> = {
  // The knot comes first so that the hair covers its lower part: it reaches down to y 7.2 (4.4 +
  // 2.8), while the hair starts at 4.8.
  bun: (fill) => [
    { d: disc(16, 4.4, 2.8), fill },
    { d: 'M9.4 12C8.8 7.4 11.6 4.8 16 4.8S23.2 7.4 22.6 12C21 9.4 18.8 8.6 16 8.6S11 9.4 9.4 12Z', fill },
  ],
  short: (fill) => [
    {
      d: 'M9.4 11.4C8.8 7 11.6 4.6 16 4.6S23.2 7 22.6 11.4C21.6 9.2 20.4 8.8 18 9C14.8 9.2 12 8.6 11 9C10.2 9.4 9.8 10.2 9.4 11.4Z',
      fill,
    },
  ],
  // Only the fringe. The hair that falls behind the neck is added by `shapesOf`, which has to
  // paint it before the shirt and the face.
  long: (fill) => [
    { d: 'M9.3 12.4C8.7 7 11.6 4.6 16 4.6S23.3 7 22.7 12.4C21.2 9.6 19 8.2 16.6 7.8C14.6 9.6 12 10.4 9.3 12.4Z', fill },
  ],
  curly: (fill) => [
    { d: disc(11, 7.8, 2.6), fill },
    { d: disc(14.6, 6, 2.7), fill },
    { d: disc(18.4, 6, 2.7), fill },
    { d: disc(21.4, 8.2, 2.5), fill },
  ],
  bald: (fill) => [
    { d: 'M9.7 10C9 11.2 9.2 12.8 10.1 13.8L10.6 10.4ZM22.3 10C23 11.2 22.8 12.8 21.9 13.8L21.4 10.4Z', fill },
  ],
  pony: (fill) => [
    { d: 'M21.6 9C25.4 9 26.2 14 24.2 18.4C23.8 15.4 23.4 13 21.6 11.4Z', fill },
    {
      d: 'M9.4 11.6C8.8 7 11.6 4.6 16 4.6S23.2 7 22.6 11.6C20.8 8.8 18 8.2 15 8.6C12.8 8.9 10.6 9.6 9.4 11.6Z',
      fill,
    },
  ],
  // The hat, the cap and the helmet have fixed colours and ignore `fill`, so with them the hair's
  // colour shows only in a mustache.
  hat: () => [
    { d: 'M10.4 9.6C10.4 5.2 12.6 3.4 16 3.4S21.6 5.2 21.6 9.6Z', fill: '#c9a56a' },
    { d: oval(16, 9.6, 11.4, 1.8), fill: '#c9a56a' },
    { d: 'M10.7 8H21.3', line: '#6b4a2a', wide: 1.4 },
  ],
  cap: () => [
    { d: 'M9.2 9.8C9.2 5.6 12 3.8 16 3.8S22.8 5.6 22.8 9.8Z', fill: '#26407a' },
    {
      d: 'M8.2 9.8H23.4C24.2 9.8 24.6 10.6 24.6 11.4H9.6C8.6 11.4 8.2 10.6 8.2 9.8Z',
      fill: '#1a1226',
      wide: 0.8,
    },
    { d: disc(16, 7.4, 1.2), fill: '#e8c34a', wide: 0.6 },
  ],
  helmet: () => [
    { d: 'M8.8 10.6C8.8 6 11.6 3.8 16 3.8S23.2 6 23.2 10.6Z', fill: '#ffd23f' },
    { d: 'M7.6 10.4H24.4V11.8H7.6Z', fill: '#ffd23f' },
    { d: 'M16 4.6V10.2', wide: 1 },
  ],
}

/**
 * Mostly transparent, because the lenses are painted after the eyes and would hide them otherwise.
 */
const GLASS = { fill: 'rgba(191,227,255,.35)', wide: 0.9 }
const MUSTACHE = 'M13.2 16.7C14.4 15.4 15.4 15.7 16 16.1C16.6 15.7 17.6 15.4 18.8 16.7C17.4 17.3 14.6 17.3 13.2 16.7Z'

/** From back to front. */
function shapesOf({ bg, skin, hair, shirt, style, glasses, mustache, coat, tie, bow }: AdvisorLook): Shape[] {
  // Later shapes cover earlier ones: the neck overlaps the shirt, the face hides the top of the
  // neck, and the hair lies on the face. The eyes are lines only 0.01 long, which show as dots 1.9
  // wide because the svg gives lines round ends.
  return [
    { d: rect(0, 0, 32, 32), fill: bg, line: 'none' },
    ...(style === 'long' ? [{ d: 'M8.6 24V12C8.6 8 11.6 6 16 6S23.4 8 23.4 12V24Z', fill: hair }] : []),
    { d: 'M3.5 33C3.8 25 8 21.4 16 21.4S28.2 25 28.5 33Z', fill: shirt },
    ...(coat ? [{ d: 'M16 21.6L12.6 32M16 21.6L19.4 32', line: '#b8b0c8' }] : []),
    { d: rect(13.2, 17.4, 5.6, 5), fill: skin },
    ...(tie ? [{ d: 'M16 22L18.4 24L16 30L13.6 24Z', fill: tie, wide: 0.9 }] : []),
    ...(bow ? [{ d: 'M12.6 21.4L16 22.3L19.4 21.4V24L16 23.1L12.6 24Z', fill: bow, wide: 0.9 }] : []),
    { d: oval(16, 12.6, 6.4, 7.4), fill: skin },
    ...HAIR[style](hair),
    { d: 'M13.5 13h.01M18.5 13h.01', wide: 1.9 },
    ...(glasses
      ? [
          { d: disc(13.5, 13, 2.2), ...GLASS },
          { d: disc(18.5, 13, 2.2), ...GLASS },
          { d: 'M15.7 13H16.3', wide: 0.9 },
        ]
      : []),
    mustache ? { d: MUSTACHE, fill: hair, wide: 0.8 } : { d: 'M14 16.6Q16 17.9 18 16.6' },
  ]
}

/**
 * The path data serves as the key, so no two shapes of one portrait may have the same `d`; the two
 * lenses differ by their centres. Shapes without a `fill` inherit `none` and stay plain lines,
 * such as the mouth.
 */
export const AdvisorPortrait = ({ look, size }: { look: AdvisorLook; size: number }) => (
  <svg
    viewBox="0 0 32 32"
    width={size}
    height={size}
    fill="none"
    stroke={INK}
    strokeWidth={1.2}
    strokeLinejoin="round"
    strokeLinecap="round"
    style={{ borderRadius: '50%' }}
    aria-hidden="true"
  >
    {shapesOf(look).map(({ d, fill, line, wide }) => (
      <path key={d} d={d} fill={fill} stroke={line} strokeWidth={wide} />
    ))}
  </svg>
)
