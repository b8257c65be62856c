/** Lines on a square of 24 units. */
const LINES = {
  assets: 'M4 4h16v16H4ZM4 9.5h16M9.5 9.5V20',
  apps: 'M3.5 5h17v14h-17ZM3.5 9.5h17M6.5 7.2h.01M9 7.2h.01',
  settings:
    'M10.2 5.3L10.4 2.7L13.6 2.7L13.8 5.3L15.4 6L17.4 4.3L19.7 6.6L18 8.6L18.7 10.2L21.3 10.4L21.3 13.6L18.7 13.8L18 15.4L19.7 17.4L17.4 19.7L15.4 18L13.8 18.7L13.6 21.3L10.4 21.3L10.2 18.7L8.6 18L6.6 19.7L4.3 17.4L6 15.4L5.3 13.8L2.7 13.6L2.7 10.4L5.3 10.2L6 8.6L4.3 6.6L6.6 4.3L8.6 6ZM12 15a3 3 0 1 0 0-6 3 3 0 0 0 0 6Z',
  resync: 'M20 12a8 8 0 1 1-2.4-5.7M20 3.5V8h-4.5',
  done: 'M5 12.5l4.5 4.5L19 7.5',
  edit: 'M4.5 19.5l1-4.5L16.5 4l3.5 3.5L9 18.5ZM14 6.5L17.5 10',
  fold: 'M6 14.5l6-6 6 6',
  close: 'M6 6l12 12M18 6L6 18',
  minimize: 'M6 12h12',
  maximize: 'M6.5 6.5h11v11h-11Z',
  restore: 'M9 8.5v-3h9.5V15h-3M5.5 9h9.5v9.5H5.5Z',
  turn: 'M8 19.5v-15M4.5 8L8 4.5L11.5 8M16 4.5v15M12.5 16l3.5 3.5l3.5-3.5',
  pulse: 'M3 12h4l3-8 4 16 3-8h4',
  add: 'M12 5v14M5 12h14',
  back: 'M19 12H5M11 6l-6 6l6 6',
  next: 'M9.5 6.5L15 12l-5.5 5.5',
  open: 'M6.5 9.5L12 15l5.5-5.5',
  search: 'M16 16l4.5 4.5M10.5 17a6.5 6.5 0 1 0 0-13a6.5 6.5 0 0 0 0 13Z',
  send: 'M12 19.5V5M5.5 11.5L12 5l6.5 6.5',
  picture: 'M4 5h16v14H4ZM4 16l4.5-4.5l4 4l2.5-2l5 4M15.5 9.2h.01',
  fingerprint:
    'M5 9.5a7.4 7.4 0 0 1 14 2.6M4.6 13.8c.3 1.3.2 2.6-.2 3.8M8 19.6c.8-2 1-4.2.7-6.6a3.4 3.4 0 0 1 6.7-.9c.4 3 .2 6-.8 8.6M12 12.6c.4 2.9.1 5.6-.9 8.1M18.8 15.6c0 1.3-.2 2.5-.5 3.7',
  lock: 'M6 10.5h12v9H6ZM8.5 10.5V8a3.5 3.5 0 0 1 7 0v2.5',
  chain: 'M10 14a4 4 0 0 0 6 .4l3-3a4 4 0 0 0-5.7-5.7L12 7M14 10a4 4 0 0 0-6-.4l-3 3a4 4 0 0 0 5.7 5.7L12 17',
  info: 'M12 20.5a8.5 8.5 0 1 0 0-17a8.5 8.5 0 0 0 0 17ZM12 11v5.5M12 7.8h.01',
  warn: 'M12 4L21 19.5H3ZM12 10v4.5M12 17h.01',
  bad: 'M12 20.5a8.5 8.5 0 1 0 0-17a8.5 8.5 0 0 0 0 17ZM12 7.5v5.5M12 16.2h.01',
  bell: 'M6.5 16.5V11a5.5 5.5 0 0 1 11 0v5.5l1.5 1.5H5ZM10 20.5h4',
  off: 'M4 4l16 16M3 9.5a14 14 0 0 1 5-3M12.5 5.5a14 14 0 0 1 8.5 4M6.5 13.5a9 9 0 0 1 4-2.2M12 18.5h.01',
}

export type IconName = keyof typeof LINES

/** The app's line icons, in the colour of the text around them. */
export function Icon({ name, size = 22 }: { name: IconName; size?: number }) {
  // They grow with the text.
  const side = `${size / 16}rem`
  return (
    <svg
      viewBox="0 0 24 24"
      width={side}
      height={side}
      fill="none"
      stroke="currentColor"
      strokeWidth="1.8"
      strokeLinecap="round"
      strokeLinejoin="round"
      aria-hidden="true"
    >
      <path d={LINES[name]} />
    </svg>
  )
}
