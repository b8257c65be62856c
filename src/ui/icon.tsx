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
  turn: 'M8 19.5v-15M4.5 8L8 4.5L11.5 8M16 4.5v15M12.5 16l3.5 3.5l3.5-3.5',
  pulse: 'M3 12h4l3-8 4 16 3-8h4',
}

/** The app's line icons, in the colour of the text around them. */
export function Icon({ name, size = 22 }: { name: keyof typeof LINES; size?: number }) {
  return (
    <svg
      viewBox="0 0 24 24"
      width={size}
      height={size}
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
