/** The rows of each digit, six dots wide. */
const FIGURES = [
  '.####. ##..## ##..## ##..## ##..## ##..## ##..## ##..## .####.',
  '..##.. .###.. ####.. ..##.. ..##.. ..##.. ..##.. ..##.. ######',
  '.####. ##..## ....## ....## ...##. ..##.. .##... ##.... ######',
  '.####. ##..## ....## ....## ..###. ....## ....## ##..## .####.',
  '...##. ..###. .####. ##.##. ##.##. ##.##. ###### ...##. ...##.',
  '###### ##.... ##.... #####. ....## ....## ....## ##..## .####.',
  '..###. .##... ##.... #####. ##..## ##..## ##..## ##..## .####.',
  '###### ....## ....## ...##. ...##. ..##.. ..##.. .##... .##...',
  '.####. ##..## ##..## ##..## .####. ##..## ##..## ##..## .####.',
  '.####. ##..## ##..## ##..## .##### ....## ....## ...##. .###..',
].map((rows) => rows.split(' '))

const FIGURE_STEP = 8
const COLON_STEP = 4
const ROWS = 9
const DOT_PX = 3

/** Draws "21:40" in large dots, in the colour of the text around it. */
export function PixelTime({ text }: { text: string }) {
  let left = 0
  let path = ''
  for (const letter of text) {
    const figure = FIGURES[Number(letter)]
    if (figure)
      for (const [y, row] of figure.entries())
        for (const [x, dot] of [...row].entries()) if (dot === '#') path += `M${left + x} ${y}h1v1h-1z`
    if (!figure) path += `M${left} 2h2v2h-2zM${left} 6h2v2h-2z`
    left += figure ? FIGURE_STEP : COLON_STEP
  }
  const width = left - 2
  return (
    <svg
      viewBox={`0 0 ${width} ${ROWS}`}
      width={width * DOT_PX}
      height={ROWS * DOT_PX}
      fill="currentColor"
      shapeRendering="crispEdges"
      role="img"
      aria-label={text}
    >
      <path d={path} />
    </svg>
  )
}
