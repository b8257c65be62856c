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
const LETTERS_LEFT = 9
const LETTERS_TOP = 3
const WIDTH = 43
const HEIGHT = 9

const HEAD = VYK_SPRITE.map((row) => row.slice(1, -1))
const HEAD_PATHS = Object.entries(VYK_PALETTE).map(([letter, colour]) => ({
  colour,
  path: pixelPath(HEAD, (pixel) => pixel === letter),
}))
const NAME_PATH = pixelPath(LETTERS, (pixel) => pixel === '#', LETTERS_LEFT, LETTERS_TOP)

/** The vyk's head and the product's name, `cell` screen pixels to each of theirs. */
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
