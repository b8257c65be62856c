import { pixelPath } from '#ui/vyk/pixel-path.ts'
import { VYK_PALETTE, VYK_SPRITE } from '#ui/vyk/vyk-sprite.ts'

/** QUENRIX in pixels, five high. */
const LETTERS = [
  ' ##  #  # ### #   # ###  ### #   #',
  '#  # #  # #   ##  # #  #  #   # # ',
  '#  # #  # ##  # # # ###   #    #  ',
  '# ## #  # #   #  ## # #   #   # # ',
  ' ###  ##  ### #   # #  # ### #   #',
]
const LETTERS_LEFT = 11
const LETTERS_TOP = 4
const WIDTH = 45
const HEIGHT = 11

/** The colour of the line around the head. Without it, the black ears would be invisible on a dark sky. */
const OUTLINE = '#6b529c'

const isFilled = (x: number, y: number): boolean => (VYK_SPRITE[y]?.[x] ?? ' ') !== ' '
const AROUND = Array.from({ length: HEIGHT }, (_, top) =>
  Array.from({ length: HEIGHT }, (_, left) => {
    const x = left - 1
    const y = top - 1
    const touches = isFilled(x - 1, y) || isFilled(x + 1, y) || isFilled(x, y - 1) || isFilled(x, y + 1)
    return touches && !isFilled(x, y) ? 'o' : ' '
  }).join(''),
)
const HEAD_PATHS = [
  { colour: OUTLINE, path: pixelPath(AROUND, (pixel) => pixel === 'o', -1) },
  ...Object.entries(VYK_PALETTE).map(([letter, colour]) => ({
    colour,
    path: pixelPath(VYK_SPRITE, (pixel) => pixel === letter, 0, 1),
  })),
]
const NAME_PATH = pixelPath(LETTERS, (pixel) => pixel === '#', LETTERS_LEFT, LETTERS_TOP)

/** The head of the vyk, the app's mascot, and the app's name. Both are drawn in squares, at most `cell` pixels wide. */
export function PixelWordmark({ cell = 3 }: { cell?: number }) {
  return (
    <svg
      role="img"
      aria-label="Quenrix"
      viewBox={`0 0 ${WIDTH} ${HEIGHT}`}
      width={WIDTH * cell}
      height={HEIGHT * cell}
      shapeRendering="crispEdges"
    >
      <title>Quenrix</title>
      {HEAD_PATHS.map(({ colour, path }) => (
        <path key={colour} d={path} fill={colour} />
      ))}
      <path d={NAME_PATH} fill="currentColor" />
    </svg>
  )
}
