// The first block: dawn, open fifths, a question that climbs.
import type { Composition } from '../score.ts'

export const genesis: Composition = {
  tempo: 90,
  scale: 'D E F# G A B C#',
  room: { seconds: 2.6, size: 1, damping: 5000, level: 0.5 },
  chords: `Dadd9 | E/D | Bm7 | Gmaj9 | D/F# | Gmaj7 | Em7 | A7sus4 A
         | Dadd9 | E/D | Bm7 | Gmaj9 | D/F# | Gmaj7 | A | Bm7
         | Gadd9 | A/G | F#m7 | Bm7 | Em7 | D/F# | Gmaj9 | A7sus4`,
  parts: [
    {
      on: 'bell',
      level: -5,
      room: 0.5,
      echo: 0.22,
      pan: 0.12,
      force: { 1: 0.62, 8: 0.75, 9: 0.5, 16: 0.5, 17: 0.8, 21: 0.8, 24: 0.5 },
      score: {
        1: `A4 1 D5 1 E5 2 | G#5 1.5 F#5 .5 E5 2 | F#5 3 D5 1 | A4 1 B4 1 D5 2
          | A4 1 D5 1 E5 2 | F#5 1 A5 1 B5 2 | A5 1.5 G5 .5 E5 2 | D5 2 C#5 2`,
        17: `D5 1 G5 1 A5 2 | E5 1 A5 1 B5 2 | C#6 1.5 B5 .5 A5 2 | D5 2 E5 1 F#5 1
          | G5 1.5 F#5 .5 E5 2 | F#5 1.5 E5 .5 D5 2 | B4 1 D5 1 A4 2 | - 4`,
      },
    },
    {
      on: 'flute',
      level: -8.5,
      room: 0.45,
      echo: 0.1,
      pan: -0.15,
      force: { 9: 0.7, 14: 0.95, 16: 0.7, 17: 0.35, 20: 0.5 },
      score: {
        9: `A4 1 D5 1 E5 1.5 F#5 .5 | G#5 1.5 F#5 .5 E5 1 B4 1 | F#5 2 A5 1 F#5 1 | D5 1.5 B4 .5 A4 2
          | A4 1 D5 1 E5 1.5 F#5 .5 | A5 1 B5 1 D6 2 | C#6 1.5 B5 .5 A5 2 | F#5 3 - 1`,
        17: 'D5 1 G5 1 A5 2 | E5 1 A5 1 B5 2 | C#6 1.5 B5 .5 A5 2 | D5 2 E5 1 F#5 1 | G5 1.5 F#5 .5 E5 2',
      },
    },
    {
      on: 'horns',
      level: -12.5,
      room: 0.5,
      pan: 0.25,
      force: { 9: 0.5, 15: 0.7, 22: 0.5 },
      score: {
        9: 'F#4 4 | E4 4 | D4 4 | B3 2 D4 2 | A3 4 | B3 2 D4 2 | E4 2 C#4 2 | D4 4',
        17: 'B3 4 | C#4 4 | E4 2 C#4 2 | D4 4 | B3 4 | A3 4',
      },
    },
    {
      on: 'harp',
      level: -4.5,
      room: 0.35,
      echo: 0.06,
      spread: 0.35,
      low: 50,
      loose: 0.014,
      force: { 1: 0.5, 7: 0.62, 9: 0.55, 17: 0.72, 22: 0.6, 24: 0.3 },
      figure: {
        '1-8': '0 2 3 4 5 4 3 2',
        '9-16': '0 3 5 4 3 5 4 2',
        '17-22': '0 2 4 5 7 5 4 2',
        23: '0 2 3 4 5 4 3 2',
        24: '0 2 3 5 6 5 3 .',
      },
    },
    {
      on: 'strings',
      level: -19.5,
      room: 0.35,
      chords: [52, 70],
      force: { 1: 0.1, 2: 0.35, 5: 0.55, 9: 0.7, 17: 1, 21: 0.9, 23: 0.5, 24: 0.2 },
    },
    {
      on: 'bass',
      yields: 'heart',
      level: -9,
      room: 0.05,
      low: 35,
      force: { 4: 0.01, 5: 0.6, 9: 0.75, 17: 0.9, 23: 0.6, 24: 0.45 },
      bass: { '5-8': '1 4', '9-16': '1 2.5 5 .5 1 1', '17-22': '1 1.5 8 .5 5 1 1 1', 23: '1 4', 24: '1 3' },
    },
    {
      on: 'heart',
      level: -6,
      beat: { '9-16': 'x....o..x.......', '17-22': 'X....o..x.....o.' },
      force: { 9: 0.7, 17: 0.9, 22: 0.7 },
    },
    {
      on: 'shaker',
      level: -3,
      pan: -0.35,
      room: 0.2,
      beat: { '9-16': 'o.x.o.x.', '17-22': 'o.x.o.xo' },
      force: { 9: 0.4, 12: 0.8, 21: 0.9, 22: 0.5 },
    },
    { on: 'wood', level: -3, pan: 0.4, room: 0.4, beat: { '13-16': '......o...x.....', '17-22': '...o..x...o..x..' } },
  ],
}
