// The tools, in the order in which they are shown.

export type ToolId =
  'select' | 'hand' | 'pencil' | 'brush' | 'eraser' | 'fill' | 'pick' | 'text' | 'line' | 'rect' | 'ellipse'

/**
 * What is known about one tool. The optional fields are left out where they don't apply, never set
 * to false or an empty text, so whoever reads `touchTip` has to expect undefined: the eraser and
 * the fill tool have only `tip`.
 */
interface Tool {
  readonly id: ToolId
  readonly name: string
  readonly key: string
  readonly tip: string
  /** The tip for people who paint with a finger. */
  readonly touchTip?: string
  /** Whether the chosen size sets how thick the tool draws. */
  readonly hasSize?: true
}

/**
 * The type checks the shape of each entry but not that every `ToolId` has one, so a new id needs
 * an entry here as well.
 */
export const TOOLS: readonly Tool[] = [
  {
    id: 'select',
    name: 'Select',
    key: 'S',
    tip: 'Drag a box around something. Ctrl+C copies it; Delete takes back what in it is not painted yet.',
    touchTip: 'Drag a box around something, then Copy it.',
  },
  {
    id: 'hand',
    name: 'Move around',
    key: 'H',
    tip: 'Drag to move around. Any time: hold Space, drag with the middle button, or use two fingers.',
    touchTip: 'Drag to move around. Two fingers move and zoom with any tool.',
  },
  {
    id: 'pencil',
    name: 'Pencil',
    key: 'P',
    tip: 'Drag to draw, a pixel wide. The right button draws in your second color.',
    touchTip: 'Drag to draw, a pixel wide. Two fingers move and zoom.',
  },
  {
    id: 'brush',
    name: 'Brush',
    key: 'B',
    hasSize: true,
    tip: 'A round brush, the size below. The right button paints in your second color.',
    touchTip: 'A round brush, the size beside it. Two fingers move and zoom.',
  },
  {
    id: 'eraser',
    name: 'Eraser',
    key: 'E',
    hasSize: true,
    tip: 'Takes back what you drew and have not painted yet. What is on chain stays: paint over it.',
  },
  {
    id: 'fill',
    name: 'Fill',
    key: 'F',
    tip: 'Fills the patch of one color you click (or the blank around it).',
  },
  {
    id: 'pick',
    name: 'Pick a color',
    key: 'I',
    tip: 'Click a pixel to paint with its color (right click: your second color).',
    touchTip: 'Tap a pixel to paint with its color.',
  },
  {
    id: 'text',
    name: 'Text',
    key: 'T',
    tip: 'Click where the words go, then type. Drag them where you like; Enter puts them down.',
    touchTip: 'Tap where the words go, then type. Drag them where you like, then Place.',
  },
  {
    id: 'line',
    name: 'Line',
    key: 'L',
    hasSize: true,
    tip: 'Drag from one end to the other. Shift keeps it level, upright or at 45°.',
    touchTip: 'Drag from one end to the other.',
  },
  {
    id: 'rect',
    name: 'Rectangle',
    key: 'R',
    hasSize: true,
    tip: 'Drag corner to corner. Shift makes a square.',
    touchTip: 'Drag corner to corner.',
  },
  {
    id: 'ellipse',
    name: 'Ellipse',
    key: 'O',
    hasSize: true,
    tip: 'Drag corner to corner. Shift makes a circle.',
    touchTip: 'Drag corner to corner.',
  },
]

/**
 * The cast hides the undefined that `find` returns when nothing matches, so this relies on `TOOLS`
 * covering every id.
 */
export const toolOf = (id: ToolId): Tool => TOOLS.find((tool) => tool.id === id) as Tool

/**
 * `as const` keeps the numbers as literal types. The gaps widen towards the end: 1, 1, 2, 3, 4.
 */
export const SIZES = [1, 2, 3, 5, 8, 12] as const

export type Fill = 'outline' | 'filled' | 'both'
/**
 * Unlike `TOOLS`, this record doesn't compile until each `Fill` has its label.
 */
export const FILLS: Readonly<Record<Fill, string>> = {
  outline: 'Outline',
  filled: 'Filled',
  both: 'Outline, filled with your second color',
}
