// Pictures of the vyk, the app's mascot. Each letter is a dot. Each pose has a second picture, in which the vyk has
// breathed out or blinks.
import { laterInSight } from '#common/later-in-sight.ts'
import { wantsLessMotion } from '#ui/less-motion.ts'

interface VykPicture {
  rows: readonly string[]
  /** Rows that differ in the second picture. */
  moved: Readonly<Record<number, string>>
  /** How many milliseconds each of the two is shown. */
  lasts: readonly [first: number, second: number]
}

export const VYK_PICTURES = {
  asleep: {
    rows: [
      ' aa aa               ',
      'acaaaca  hhhhh       ',
      'adddddahhdddddDD     ',
      'ddddddddddddddDDD hh ',
      'dssdssdddddddDDDDhddd',
      'fddddffdddddDDDDDdddD',
      'ffaffffsDDDDDDDDdddDD',
      ' ffffccchhhhhhdddddDs',
      '   ccccdddddddddDDss ',
    ],
    moved: { 1: 'acaaaca', 2: 'addddda hhhhhhDD' },
    lasts: [5000, 5000],
  },
  awake: {
    rows: [
      '  a a          ',
      ' aa aa         ',
      'acaaaca        ',
      'addddda        ',
      'ddddddd      c ',
      'deddedd     ccc',
      'fddddff     hcc',
      'ffafffDd    hdd',
      ' ffffDdddd  hdd',
      ' dfffdddddd hdd',
      ' dcffdddddDdddd',
      ' dcfddddDddDddD',
      ' dcfdddDdddDdD ',
      ' dcfdddDdddDD  ',
      ' aacaadDddDD   ',
      ' aa aaaDDDD    ',
    ],
    moved: { 5: 'dsddsdd     ccc' },
    lasts: [3920, 80],
  },
} as const satisfies Record<string, VykPicture>

export type VykPose = keyof typeof VYK_PICTURES

const FUR: Readonly<Record<string, string>> = {
  a: '#44281f',
  c: '#f5e5d8',
  d: '#d57016',
  D: '#b2570f',
  e: '#00010c',
  f: '#f2e4d9',
  h: '#ec8a2c',
  s: '#8c420d',
}

function paint(canvas: HTMLCanvasElement, rows: readonly string[]): void {
  // This also clears the canvas.
  canvas.width = rows[0]?.length ?? 0
  canvas.height = rows.length
  const pen = canvas.getContext('2d')
  if (!pen) return
  rows.forEach((row, y) => {
    ;[...row].forEach((letter, x) => {
      pen.fillStyle = FUR[letter] ?? 'transparent'
      pen.fillRect(x, y, 1, 1)
    })
  })
}

/**
 * Paints the vyk with one pixel for each dot, and lets it breathe or blink until the returned function is called. A
 * timer changes the picture: an animation, even one of two steps, would keep the browser at work in every frame.
 */
export function showVyk(canvas: HTMLCanvasElement, pose: VykPose): () => void {
  const { rows, moved, lasts }: VykPicture = VYK_PICTURES[pose]
  const pictures = [rows, rows.map((row, y) => moved[y] ?? row)] as const
  let stop = () => {}
  const show = (at: 0 | 1) => {
    paint(canvas, pictures[at])
    if (!wantsLessMotion()) stop = laterInSight(lasts[at], () => show(at === 0 ? 1 : 0))
  }
  show(0)
  return () => stop()
}
