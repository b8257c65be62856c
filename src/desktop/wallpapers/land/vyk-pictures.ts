// Pictures of the vyk, the app's mascot. Each letter is a dot. Each pose has a second picture, in which the vyk has
// breathed out or blinks.

interface VykPicture {
  rows: readonly string[]
  /** Rows that differ in the second picture. */
  moved: Readonly<Record<number, string>>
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

/** Paints both pictures side by side, with one pixel for each dot. */
export function paintVyk(canvas: HTMLCanvasElement, pose: VykPose): void {
  const { rows, moved }: VykPicture = VYK_PICTURES[pose]
  const width = rows[0]?.length ?? 0
  canvas.width = 2 * width
  canvas.height = rows.length
  const pen = canvas.getContext('2d')
  if (!pen) return
  const frames = [rows, rows.map((row, y) => moved[y] ?? row)]
  frames.forEach((frame, at) => {
    frame.forEach((row, y) => {
      ;[...row].forEach((letter, x) => {
        pen.fillStyle = FUR[letter] ?? 'transparent'
        pen.fillRect(at * width + x, y, 1, 1)
      })
    })
  })
}
