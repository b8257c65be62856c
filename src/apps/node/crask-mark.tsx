/** One of the two heads at the back. */
const Behind = ({ x }: { x: number }) => (
  <g transform={`translate(${x})`}>
    <path fill="#c4521c" d="M3 8l12 10h14L41 8v24L22 54 3 32Z" />
    <path fill="#7a2f10" d="M7 15l7 7-7 5ZM37 15l-7 7 7 5Z" />
    <path fill="#f0cdb2" d="M11 34l11 16 11-16-11-4Z" />
    <path fill="#1c0f0a" d="M13 28h4v4h-4zM27 28h4v4h-4z" />
  </g>
)

/** The network's mark: three heads. */
export const CraskMark = ({ size = 40 }: { size?: number }) => (
  <svg width={size} height={size} viewBox="0 0 100 100" aria-hidden="true">
    <Behind x={0} />
    <Behind x={56} />
    <path fill="#1a1426" d="M16 30l20 15h28l20-15v38L50 102 16 68Z" />
    <path fill="#f2742b" d="M20 36l18 14h24l18-14v32L50 96 20 68Z" />
    <path fill="#7a2f10" d="M25 45l10 9-10 6ZM75 45l-10 9 10 6Z" />
    <path fill="#fbeadd" d="M31 72l19 20 19-20-19-6Z" />
    <path
      fill="#1c0f0a"
      d="M36.500 65a3.500 3.500 0 1 0 7 0a3.500 3.500 0 1 0-7 0ZM56.500 65a3.500 3.500 0 1 0 7 0a3.500 3.500 0 1 0-7 0ZM46 80h8l-4 5Z"
    />
  </svg>
)
