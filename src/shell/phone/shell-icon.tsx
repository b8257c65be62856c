/** Lines on a square of 24 units. */
const LINES = {
  settings:
    'M10.2 5.3L10.4 2.7L13.6 2.7L13.8 5.3L15.4 6L17.4 4.3L19.7 6.6L18 8.6L18.7 10.2L21.3 10.4L21.3 13.6L18.7 13.8L18 15.4L19.7 17.4L17.4 19.7L15.4 18L13.8 18.7L13.6 21.3L10.4 21.3L10.2 18.7L8.6 18L6.6 19.7L4.3 17.4L6 15.4L5.3 13.8L2.7 13.6L2.7 10.4L5.3 10.2L6 8.6L4.3 6.6L6.6 4.3L8.6 6ZM12 15a3 3 0 1 0 0-6 3 3 0 0 0 0 6Z',
}

/** The line icons of the shell, in the colour of the text around them. */
export function ShellIcon({ name }: { name: keyof typeof LINES }) {
  return (
    <svg
      viewBox="0 0 24 24"
      width="22"
      height="22"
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
