// Draws the runner of the word race, an animal called vyk, in two steps. Each letter below is one dot.
import { type Draw, pictureOf } from './picture.ts'

const STEPS = [
  [
    '              a a  ',
    '              dada ',
    ' cc           dddd ',
    'chdd     hhhhdddedd',
    ' dddd  hdddddddddfa',
    '  ddddddddddddddff ',
    '    ddddddddddfd   ',
    '    DDDffffffddd   ',
    '   dD  D    dd aa  ',
    '  aa    a  aa      ',
  ],
  [
    '                   ',
    '              a a  ',
    '              dada ',
    'cc       hhh  dddd ',
    'hddd   hdddddddddedd',
    ' ddddddddddddddddfa',
    '   dddddddddddddff ',
    '    Dddffffffddd   ',
    '     DdD   dddd    ',
    '      aa   aa      ',
  ],
]

const FUR: Readonly<Record<string, string>> = {
  a: '#44281f',
  c: '#f5e5d8',
  d: '#d57016',
  D: '#9c4a10',
  e: '#00010c',
  f: '#f2e4d9',
  h: '#ec8a2c',
  s: '#8c420d',
}

const draw =
  (rows: readonly string[]): Draw =>
  (put) => {
    for (const [y, row] of rows.entries())
      for (const [x, dot] of [...row].entries()) if (dot !== ' ') put(x, y, FUR[dot] ?? '')
  }

/** The picture of one of the vyk's two steps, as a "data:" address. */
export const runnerPicture = (step: number): string => {
  const rows = STEPS[step % 2] ?? []
  return pictureOf(`runner ${step % 2}`, 20, rows.length, draw(rows))
}
