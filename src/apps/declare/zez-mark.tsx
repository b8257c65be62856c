import { useId } from 'react'

/** Rows of arches, the lowest row first: the y of their feet, and the x of each arch. */
const ARCHES = [
  { foot: 40, at: [7, 13, 19, 25, 31] },
  { foot: 29, at: [7, 13, 19, 25, 30.4] },
  { foot: 19, at: [7, 13, 19, 24.4] },
] as const

const OPENINGS = [
  ...ARCHES.flatMap(({ foot, at }) => at.map((x) => `M${x} ${foot}v-5a1.7 1.7 0 0 1 3.4 0v5Z`)),
  ...[8, 13.5, 19].map((x) => `M${x} 7h2v2h-2Z`),
].join('')

/** The sign of ZEZ: an arcade that crumbles from the right, like a claim that people crush. */
export function ZezMark({ size = 44 }: { size?: number }) {
  const id = useId()
  return (
    <svg viewBox="0 0 44 44" width={size} height={size} aria-hidden="true">
      <linearGradient id={`${id}-stone`}>
        <stop stopColor="#f6ead2" />
        <stop offset="0.55" stopColor="#d9b382" />
        <stop offset="1" stopColor="#9a6636" />
      </linearGradient>
      <clipPath id={`${id}-outline`}>
        <path d="M4 40V4H22L24 11L28 12L29.5 19L34 20.5L35.5 28L39 30V40Z" />
      </clipPath>
      <g clipPath={`url(#${id}-outline)`}>
        <path fill={`url(#${id}-stone)`} d="M4 4H40V40H4Z" />
        <path fill="#fff6e4" opacity="0.7" d="M4 10.5H40v1.2H4ZM4 20.5H40v1.2H4ZM4 30.8H40v1.2H4Z" />
        <path fill="#302217" d={OPENINGS} />
      </g>
    </svg>
  )
}
