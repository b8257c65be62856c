/** The face of the vyk, the app's mascot. Each letter is a dot, in one of four colours. */
const ROWS = [
  '  bb        bb  ',
  ' bbbb      bbbb ',
  ' byyb      byyb ',
  ' byyyb    byyyb ',
  ' bbyybbbbbbyybb ',
  ' bbbbbbbbbbbbbb ',
  'bbbbbbbbbbbbbbbb',
  'bbbwkbbbbbbwkbbb',
  'bbbkkbbbbbbkkbbb',
  'bwwbbbbbbbbbbwwb',
  ' bwwwbwkkwbwwwb ',
  '  bwwwwkkwwwwb  ',
  '   bbwwwwwwbb   ',
  '     bbbbbb     ',
]

const COLOURS: Readonly<Record<string, string>> = { b: '#aa5500', y: '#ffff55', w: '#ffffff', k: '#000000' }

export function VykHead({ className }: { className?: string }) {
  return (
    <svg viewBox="0 0 16 14" shapeRendering="crispEdges" aria-hidden="true" className={className}>
      {ROWS.flatMap((row, y) =>
        [...row].map((letter, x) => {
          const place = `${x} ${y}`
          return COLOURS[letter] && <rect key={place} x={x} y={y} width="1.02" height="1.02" fill={COLOURS[letter]} />
        }),
      )}
    </svg>
  )
}
