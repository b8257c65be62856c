// Under the sea: weightless, a sunken bell asks and something large answers.
import type { Composition } from '../score.ts'

export const theDeep: Composition = {
  tempo: 60,
  scale: 'B C# D E F# G A',
  echoBeats: 2 / 3,
  room: { seconds: 4.5, size: 1.25, damping: 2600, level: 0.75 },
  chords: `Bm9 | Bm9 | Gmaj7#11 | Gmaj7 | Em7 | Em7 | F#m7 | F#m7
         | Bm9 | G#m7b5 | Gmaj7 | Gmaj7 | Em7 | Cmaj7#11 | Bm7 | F#sus4`,
  parts: [
    {
      on: 'sunken',
      level: -6,
      room: 0.6,
      echo: 0.3,
      loose: 0.02,
      force: { 1: 0.6, 8: 0.7, 11: 0.9, 15: 0.6 },
      score: {
        1: `- 1 F#5 1 B4 1 C#5 1 | - 4 | - 1 F#5 1 B4 1 C#5 1 | - 4
          | - 1 G5 1 E5 1 D5 1 | B4 4 | - 1 A4 1 C#5 1 E5 1 | C#5 4
          | - 1 F#5 1 B4 1 C#5 1 | D5 2 B4 2 | - 1 F#5 1 B5 1 A5 1 | F#5 4
          | - 1 G5 1 E5 1 D5 1 | E5 2 F#5 2 | D5 2 C#5 1 B4 1 | - 4`,
      },
    },
    {
      on: 'bell',
      level: -17,
      room: 0.9,
      echo: 0.5,
      pan: 0.5,
      loose: 0.02,
      force: { 1: 0.7 },
      score: { 4: '- 2 B5 .5 F#6 1.5', 8: '- 2 C#6 .5 E6 1.5', 12: '- 2 F#6 .5 B6 1.5', 15: '- 3 F#6 1' },
    },
    {
      on: 'choir',
      level: -16,
      room: 0.5,
      chords: [50, 69],
      force: { 1: 0.1, 2: 0.5, 5: 0.8, 8: 0.6, 11: 1, 14: 0.9, 16: 0.3 },
    },
    {
      on: 'bass',
      yields: 'heart',
      level: -8,
      room: 0.1,
      low: 35,
      bass: { '1-15': '1 3.6 0 .4', 16: '1 1.5 0 2.5' },
      force: { 1: 0.5, 5: 0.75, 11: 0.9, 16: 0.4 },
    },
    {
      on: 'drop',
      level: -2,
      room: 0.6,
      echo: 0.35,
      spread: 0.75,
      low: 71,
      loose: 0.03,
      force: { 1: 0.35, 4: 0.6, 9: 0.8, 14: 0.7, 16: 0.3 },
      figure: {
        '1-4': '. . . . . 2 . 4 . . . 1',
        '5-8': '0 . 3 . 5 . . 4 . 2 . .',
        '9-12': '0 2 . 5 . 3 4 . 1 . 3 .',
        '13-15': '0 . 3 . 5 . . 4 . 2 . .',
        16: '. . 2 . . . . . . . . .',
      },
    },
    {
      on: 'whale',
      level: -11,
      room: 0.9,
      echo: 0.2,
      pan: -0.45,
      force: { 1: 0.7 },
      score: { 2: '- 1 F#3 3', 6: '- 1 B3 3', 12: '- 1 D4 3', 16: 'F#3 2.2 - 1.8' },
    },
    { on: 'heart', level: -3.5, beat: { '5-15': 'x..o........' }, force: { 5: 0.5, 11: 0.9, 15: 0.5 } },
    {
      on: 'surf',
      level: -14,
      beat: { 1: 'X', 3: 'x', 5: 'X', 7: 'x', 9: 'X', 11: 'x', 13: 'X', 15: 'x' },
      pan: 0.2,
      force: { 1: 0.9 },
    },
  ],
}
