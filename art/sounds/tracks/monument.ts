// The last block: the bass climbs a whole scale, and minor opens into major at the top.
import type { Composition } from '../score.ts'

export const monument: Composition = {
  tempo: 60,
  scale: 'C D Eb E F G Ab A Bb B',
  echoBeats: 1,
  room: { seconds: 4.8, size: 1.35, damping: 3800, level: 0.6 },
  chords: `Cm | Bb/D | Eb | Fm | Cm/G | Ab | Bb | G/B
         | Cadd9 | G/D | C/E | F | C/G | Am | Dm7 | G7sus4`,
  parts: [
    {
      on: 'organ',
      level: -9.5,
      room: 0.45,
      force: { 1: 0.65, 8: 0.85, 9: 0.95, 13: 0.8, 16: 0.55 },
      score: {
        1: `G4 1 C5 1 D5 2 | D5 1.5 C5 .5 Bb4 2 | G4 1 Bb4 1 Eb5 2 | Ab4 1 C5 1 F5 2
          | Eb5 1.5 D5 .5 C5 2 | C5 1 Eb5 1 Ab5 2 | F5 1.5 Eb5 .5 D5 2 | D5 1 G5 1 B5 2
          | C6 3 G5 1 | B5 1.5 A5 .5 G5 1 D5 1 | G5 1 C6 1 D6 2 | C6 1.5 B5 .5 A5 2
          | G5 2 E5 2 | C5 1 E5 1 A5 2 | A5 1 G5 .5 F5 .5 D5 2 | C5 2 D5 2`,
      },
    },
    {
      on: 'horns',
      level: -11,
      room: 0.5,
      pan: 0.25,
      force: { 5: 0.5, 9: 0.95, 13: 0.7 },
      score: {
        5: 'G3 4 | Eb4 4 | D4 2 F4 2 | D4 2 G4 2 | G4 2 E4 2 | D4 2 G4 2 | E4 2 G4 2 | A4 2 F4 2 | E4 2 C4 2 | E4 4',
      },
    },
    { on: 'organ', level: -21, room: 0.5, chords: [50, 67], force: { 1: 0.65, 8: 0.85, 9: 1, 13: 0.8, 16: 0.55 } },
    {
      on: 'choir',
      level: -15,
      room: 0.5,
      chords: [55, 74],
      force: { 1: 0.15, 5: 0.45, 8: 0.75, 9: 0.9, 13: 0.8, 16: 0.25 },
    },
    {
      on: 'organ',
      yields: 'taiko',
      level: -14,
      room: 0.15,
      low: 36,
      force: { 1: 0.6, 9: 0.95, 14: 0.7, 16: 0.5 },
      bass: { '1-15': '1 3.9 0 .1', 16: '1 3.5 0 .5' },
    },
    {
      on: 'bass',
      level: -13,
      room: 0.05,
      low: 36,
      force: { 1: 0.5, 9: 0.9, 14: 0.7, 16: 0.4 },
      bass: { '1-15': '1 3.9 0 .1', 16: '1 3 0 1' },
    },
    {
      on: 'bell',
      level: -10,
      room: 0.5,
      echo: 0.2,
      spread: 0.5,
      low: 67,
      loose: 0.012,
      force: { 5: 0.25, 8: 0.5, 9: 0.75, 13: 0.6, 16: 0.2 },
      figure: {
        '5-8': '0 . 2 . 3 . 2 .',
        '9-13': '5 4 3 2 4 3 2 1',
        '14-15': '4 3 2 . 3 2 1 .',
        16: '2 . . . . . . .',
      },
    },
    {
      on: 'taiko',
      level: -2,
      room: 0.6,
      force: { 1: 0.5, 5: 0.65, 9: 1, 14: 0.7 },
      beat: { '1-4': 'x...', '5-7': 'x..o', 8: 'x.o.x.ox', '9-13': 'X..x', '14-15': 'x...' },
    },
    {
      on: 'sunken',
      level: -13,
      room: 0.7,
      pan: -0.4,
      force: { 1: 0.6 },
      score: { 1: 'C4 4', 5: 'G3 4', 9: 'C4 4', 13: 'G3 4' },
    },
  ],
}
