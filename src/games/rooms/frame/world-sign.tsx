/** SVG paths, each on a square of 24 by 24 units. */
const SIGNS = {
  say: 'M4 5h16v11h-8l-4.5 3.5V16H4Z',
  talk: 'M12 14.5a3 3 0 0 0 3-3V6a3 3 0 0 0-6 0v5.5a3 3 0 0 0 3 3ZM6 11.5a6 6 0 0 0 12 0M12 17.5V21',
  heard: 'M4 9.5v5h3.5L12 18.5v-13L7.5 9.5ZM15.5 9a4.3 4.3 0 0 1 0 6M18 6.5a8 8 0 0 1 0 11',
  map: 'M4 6l5.5-2l5 2L20 4v14l-5.5 2l-5-2L4 20ZM9.5 4v14M14.5 6v14',
  hunt: 'M7 4h10l4 5.5L12 20.5L3 9.5ZM3 9.5h18M9 9.5l3 11l3-11',
  leaders: 'M4 20v-7h5.3v7M9.3 20V5h5.4v15M14.7 20v-9.5H20V20M3 20h18',
  rise: 'M3 20h18M5.5 20v-8h4v8M9.5 20V9h5v11M14.5 20v-6h4v6M12 6V2.5M9.8 4.5L12 2.3l2.2 2.2',
  walk: 'M13 5.5a1.5 1.5 0 1 0 0-3a1.5 1.5 0 0 0 0 3ZM8 11.5l3-3.5l3 1.5l1 3l3 1M11.5 9l-1 5l3.5 3l1 4.5M10.5 14l-1.5 3.5l-3.5 2.5',
  city: 'M3 20.5h18M5 20.5V9.5h5v11M10 20.5V4h6v16.5M16 20.5v-8h3.5v8M12.5 7.5h1M12.5 11h1M12.5 14.5h1M7.2 12.5h.6M7.2 16h.6',
  more: 'M4 12a1 1 0 1 0 2 0a1 1 0 1 0-2 0M11 12a1 1 0 1 0 2 0a1 1 0 1 0-2 0M18 12a1 1 0 1 0 2 0a1 1 0 1 0-2 0',
  close: 'M6 6l12 12M18 6L6 18',
  headset: 'M3.5 8h17v9h-5l-2-2.5h-3l-2 2.5h-5ZM6.5 8a5.5 5.5 0 0 1 11 0',
  palm: 'M7.5 13.5V6.8a1.4 1.4 0 0 1 2.8 0v4.4V4.9a1.4 1.4 0 0 1 2.8 0v6.3V5.9a1.4 1.4 0 0 1 2.8 0v5.6V8.3a1.4 1.4 0 0 1 2.8 0v6.2a6 6 0 0 1-6 6h-.9a5.6 5.6 0 0 1-4.6-2.4l-3.4-5a1.4 1.4 0 0 1 2.2-1.7Z',
  fist: 'M6 13V8.9a1.6 1.6 0 0 1 3.2 0M9.2 11V7.6a1.6 1.6 0 0 1 3.2 0V11M12.4 11V7.6a1.6 1.6 0 0 1 3.2 0V11M15.6 11V8.9a1.6 1.6 0 0 1 3.2 0v5.3a5.8 5.8 0 0 1-5.8 5.8h-1.2A5.8 5.8 0 0 1 6 14.2V13h6.4',
}

/**
 * The names come straight from the keys of `SIGNS`, so a new entry there is at once a valid name,
 * and removing one makes its remaining uses fail the type check. Annotating `SIGNS` as a
 * `Record<string, string>` would widen this type to any string and lose that check. `WorldSign`
 * strokes a path without filling it, so a shape needs only its lines: `close` runs from (6, 6) to
 * (18, 18), then jumps to (18, 6) and runs to (6, 18). The drawing is hidden from screen readers,
 * so a button without text needs its own label.
 */
export type WorldSignName = keyof typeof SIGNS

/** A small line drawing for the buttons and notes over a world's view. */
export const WorldSign = ({ name }: { name: WorldSignName }) => (
  <svg
    viewBox="0 0 24 24"
    style={{ flex: 'none', width: '1.125rem' }}
    fill="none"
    stroke="currentColor"
    strokeWidth="1.8"
    strokeLinecap="round"
    strokeLinejoin="round"
    aria-hidden="true"
  >
    <path d={SIGNS[name]} />
  </svg>
)
