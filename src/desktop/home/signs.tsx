/** The icons on bars and buttons, as lines in a square of 24 units. */
const SIGNS = {
  wallet: 'M12 5.5L20 18.5H4Z',
  home: 'M4 11.5L12 5l8 6.5M6.5 10v9h11v-9',
  open: 'M5 4.5h14v15H5ZM5 9.5h14M5 14.5h14',
  window: 'M5 5h14v14H5ZM9 9h6v6H9Z',
  numbers: 'M5.5 19v-6M12 19V5M18.5 19v-9',
} as const

const SOLID: ReadonlySet<string> = new Set(['wallet'])

/**
 * Draws an icon, because the characters for such icons differ between phones. Give the button around it a name for
 * screen readers.
 */
export const Sign = ({ name, size = 22 }: { name: keyof typeof SIGNS; size?: number }) => (
  <svg
    viewBox="0 0 24 24"
    width={`${size / 16}rem`}
    height={`${size / 16}rem`}
    fill={SOLID.has(name) ? 'currentColor' : 'none'}
    stroke="currentColor"
    strokeWidth="1.6"
    strokeLinecap="round"
    strokeLinejoin="round"
    aria-hidden="true"
  >
    <path d={SIGNS[name]} />
  </svg>
)
