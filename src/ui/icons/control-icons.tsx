// The player's icons, in the colour of the text around them. Screen readers skip them, so the button around an icon
// needs a name.
import type { ReactNode } from 'react'

/**
 * Width and height in pixels. The shapes are laid out on a grid of 24 by 24 and scale with it.
 */
interface SignProps {
  size?: number
}

/**
 * Without "as const", the cap and the join would widen to string, which the props of an SVG path
 * do not accept.
 */
const CONTROL_STROKE = {
  fill: 'none',
  stroke: 'currentColor',
  strokeWidth: 1.9,
  strokeLinecap: 'round',
  strokeLinejoin: 'round',
} as const

/**
 * strokeWidth stands after the spread so that a caller's width wins over the shared one, as for
 * the thinner "1" in RepeatIcon.
 */
const Lines = ({ d, width = CONTROL_STROKE.strokeWidth }: { d: string; width?: number }) => (
  <path d={d} {...CONTROL_STROKE} strokeWidth={width} />
)
const Solid = ({ d }: { d: string }) => <path d={d} fill="currentColor" />
const Bar = ({ x, y, width, height, rx = 1 }: Record<'x' | 'y' | 'width' | 'height', number> & { rx?: number }) => (
  <rect x={x} y={y} width={width} height={height} rx={rx} fill="currentColor" />
)

/**
 * The icons hand on their size even when it is undefined, and the default of 18 then applies.
 */
const Sign = ({ size = 18, children }: SignProps & { children: ReactNode }) => (
  <svg viewBox="0 0 24 24" width={size} height={size} aria-hidden="true" focusable="false">
    {children}
  </svg>
)

export const PlayIcon = ({ size }: SignProps) => (
  <Sign size={size}>
    <Solid d="M7 5.6A1.2 1.2 0 0 1 8.8 4.6L18.9 11A1.2 1.2 0 0 1 18.9 13L8.8 19.4A1.2 1.2 0 0 1 7 18.4Z" />
  </Sign>
)

export const PauseIcon = ({ size }: SignProps) => (
  <Sign size={size}>
    <Bar x={6} y={4.5} width={4.2} height={15} />
    <Bar x={13.8} y={4.5} width={4.2} height={15} />
  </Sign>
)

export const PrevIcon = ({ size }: SignProps) => (
  <Sign size={size}>
    <Bar x={4.5} y={5} width={2.6} height={14} />
    <Solid d="M19.5 6.2V17.8A1 1 0 0 1 18 18.6L9.2 12.8A1 1 0 0 1 9.2 11.2L18 5.4A1 1 0 0 1 19.5 6.2Z" />
  </Sign>
)

/**
 * PrevIcon mirrored at x = 12: the bar from 4.5 to 7.1 becomes one from 16.9 to 19.5. Change both
 * together, or they stop being a pair.
 */
export const NextIcon = ({ size }: SignProps) => (
  <Sign size={size}>
    <Bar x={16.9} y={5} width={2.6} height={14} />
    <Solid d="M4.5 6.2V17.8A1 1 0 0 0 6 18.6L14.8 12.8A1 1 0 0 0 14.8 11.2L6 5.4A1 1 0 0 0 4.5 6.2Z" />
  </Sign>
)

/**
 * The rising line is left open between x = 8.7 and x = 15, so that the falling one seems to pass
 * over it.
 */
export const ShuffleIcon = ({ size }: SignProps) => (
  <Sign size={size}>
    <Lines d="M3 7H5.8C7.6 7 8.8 7.9 9.8 9.3L13.9 14.7C14.9 16.1 16.1 17 17.9 17H20.6M17.8 13.8L21 17L17.8 20.2M3 17H5.8C7 17 7.9 16.6 8.7 15.9M15 8.1C15.8 7.4 16.7 7 17.9 7H20.6M17.8 3.8L21 7L17.8 10.2" />
  </Sign>
)

/** `one`: the same song again and again. */
export const RepeatIcon = ({ size, one }: SignProps & { one?: boolean }) => (
  <Sign size={size}>
    <Lines d="M4 11V10A3.5 3.5 0 0 1 7.5 6.5H19.6M16.6 3.3L19.8 6.5L16.6 9.7M20 13V14A3.5 3.5 0 0 1 16.5 17.5H4.4M7.4 14.3L4.2 17.5L7.4 20.7" />
    {one && <Lines d="M11 11L12.4 10.2V13.9" width={1.7} />}
  </Sign>
)

/**
 * Drawn to the right of the loudspeaker, by level: 0 is a cross, 1 a single arc, 2 the same arc
 * with a wider one around it. The keys have to cover each level that VolumeIcon accepts.
 */
const WAVES = {
  0: 'M16.4 9.6L21.2 14.4M21.2 9.6L16.4 14.4',
  1: 'M15.8 9.2A4 4 0 0 1 15.8 14.8',
  2: 'M15.8 9.2A4 4 0 0 1 15.8 14.8M18.4 6.4A7.9 7.9 0 0 1 18.4 17.6',
} as const

/** Silent, soft or loud. */
export const VolumeIcon = ({ size, level }: SignProps & { level: 0 | 1 | 2 }) => (
  <Sign size={size}>
    <Solid d="M3.9 9H6.8L11.1 5.2A.9.9 0 0 1 12.6 5.9V18.1A.9.9 0 0 1 11.1 18.8L6.8 15H3.9A.9.9 0 0 1 3 14.1V9.9A.9.9 0 0 1 3.9 9Z" />
    <Lines d={WAVES[level]} />
  </Sign>
)

/**
 * Has a default of its own, so that of Sign never applies here: without a size, the cross is 16
 * pixels wide.
 */
export const CloseIcon = ({ size = 16 }: SignProps) => (
  <Sign size={size}>
    <Lines d="M6 6L18 18M18 6L6 18" />
  </Sign>
)

export const FullScreenIcon = ({ size }: SignProps) => (
  <Sign size={size}>
    <Lines d="M4.5 9.2V4.5H9.2M14.8 4.5H19.5V9.2M19.5 14.8V19.5H14.8M9.2 19.5H4.5V14.8" />
  </Sign>
)
