/** The icons of the bar and the tools: lines on a square of 24 units, like all icons. */
const LINES = {
  undo: 'M8.5 5L4.5 9l4 4M4.5 9H14a5.5 5.5 0 0 1 0 11h-4',
  redo: 'M15.5 5l4 4l-4 4M19.5 9H10a5.5 5.5 0 0 0 0 11h4',
  select:
    'M4.5 8V4.500H8M16 4.500h3.500V8M19.5 16v3.500H16M8 19.500H4.500V16M10.5 4.500h3M10.5 19.500h3M4.5 10.500v3M19.5 10.500v3',
  copy: 'M9 9h11v11H9ZM15 9V4H4v11h5',
  paste: 'M8.5 5.500H5.500v15h13v-15h-3M8.5 4h7v3.500h-7Z',
  picture: 'M4 5h16v14H4ZM4 16l4.5-4.500l4 4l2.5-2l5 4M15.5 9.200h.01',
  closer: 'M16 16l4.5 4.500M10.5 17a6.5 6.5 0 1 0 0-13a6.5 6.5 0 0 0 0 13ZM10.5 7.800v5.400M7.8 10.500h5.4',
  farther: 'M16 16l4.5 4.500M10.5 17a6.5 6.5 0 1 0 0-13a6.5 6.5 0 0 0 0 13ZM7.8 10.500h5.4',
  fit: 'M4 9V4h5M15 4h5v5M20 15v5h-5M9 20H4v-5',
  grid: 'M4 4h16v16H4ZM4 9.300h16M4 14.700h16M9.3 4v16M14.7 4v16',
  save: 'M4.5 4.500h12l3 3v12h-15ZM8 4.500v5h7v-5M8 19.500v-6h8v6',
  hand: 'M12 3.500v17M3.5 12h17M9.5 6L12 3.500L14.5 6M9.5 18l2.5 2.500l2.5-2.500M6 9.500L3.5 12L6 14.500M18 9.500l2.5 2.500l-2.5 2.5',
  pencil: 'M4.5 19.500l1-4.500L16.5 4L20 7.500L9 18.500ZM14 6.500L17.5 10',
  brush:
    'M10.5 11L18.4 3.900A1.2 1.2 0 0 1 20.1 5.600L13 13.500ZM8.4 13.400A2.6 2.6 0 0 1 10.8 16C10.8 18.8 7.6 20.2 4 19.800C5.4 18.8 5.2 17.4 5.6 15.800A2.8 2.8 0 0 1 8.4 13.400Z',
  eraser: 'M8.5 19.500L3.8 14.800a1.5 1.5 0 0 1 0-2.100L12.5 4l7.2 7.200l-8.3 8.300ZM8 8.500l7.2 7.200M11 19.500h9',
  fill: 'M10.5 3.500l8 8l-7 7a1.5 1.5 0 0 1-2 0L4 13a1.5 1.5 0 0 1 0-2l6.5-6.500M4 12h14M20 16c1 1.6 1.5 2.4 1.5 3a1.5 1.5 0 0 1-3 0c0-.6.5-1.4 1.5-3Z',
  pick: 'M13.5 6.500l4 4M15 8l-8.5 8.500L5 20l3.5-1.500L17 10M14 5.500l1.5-1.500a2.1 2.1 0 0 1 4.5 4.500L18.5 10',
  text: 'M5 19.500L12 4.500l7 15M7.5 14.500h9',
  line: 'M5 19L19 5',
  rect: 'M4 6h16v12H4Z',
  ellipse: 'M12 18.500c4.7 0 8.5-2.9 8.5-6.500S16.7 5.5 12 5.500S3.5 8.4 3.5 12s3.8 6.5 8.5 6.500Z',
} as const

/**
 * Taken from the keys of `LINES`, so a new icon needs just its path there, and a misspelled name
 * fails type checking wherever a mark is used.
 */
export type MarkName = keyof typeof LINES

/**
 * Draws the named icon as one stroked path in the text color around it, so a button's color also
 * colors its icon. Without a fill, closed paths stay outlines. The square of 24 units is shown at
 * 20 pixels, which makes the line about 1.4 pixels wide (1.7 × 20 / 24). Round caps matter for the
 * shape too: the tiny `h.01` in `picture` shows as a dot because of them. The icon is hidden from
 * screen readers, so the button around it must carry the label, as `Key` in the bar does.
 */
export const Mark = ({ name }: { name: MarkName }) => (
  <svg
    viewBox="0 0 24 24"
    width={20}
    height={20}
    fill="none"
    stroke="currentColor"
    strokeWidth="1.7"
    strokeLinecap="round"
    strokeLinejoin="round"
    aria-hidden="true"
  >
    <path d={LINES[name]} />
  </svg>
)
