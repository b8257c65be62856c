// Over hot stone: a plucked lute above a drone, in the mode with the low second and the high third.
import type { Composition } from '../score.ts'

export const dust: Composition = {
  tempo: 88,
  scale: 'A Bb C# D E F G',
  room: { seconds: 1.9, size: 1, damping: 3600, level: 0.4 },
  chords: `A5 | A5 | A5 | Gm
         | A | A | Bb | A | Dm | Gm | Bb | A
         | Dm | Dm | Gm | Gm | Bb | Bb | Gm | A
         | A | Bb | Gm | A5`,
  parts: [
    {
      on: 'lute',
      level: 2,
      room: 0.35,
      echo: 0.1,
      pan: -0.1,
      loose: 0.014,
      force: { 1: 0.65, 5: 0.8, 11: 0.95, 12: 0.8, 21: 0.85, 24: 0.5 },
      score: {
        1: `E4 1 A4 1 Bb4 1.5 A4 .5 | A4 1 G4 .5 F4 .5 E4 2 | A4 .5 Bb4 .5 C#5 1 D5 1 C#5 1 | Bb4 1 A4 .5 Bb4 .5 G4 2
          | A4 .5 Bb4 .5 C#5 1 E5 1.5 D5 .5 | C#5 1 Bb4 .5 A4 .5 A4 1 E4 1 | Bb4 .5 C#5 .5 D5 1 F5 1.5 E5 .5 | E5 1 D5 .5 C#5 .5 A4 2
          | D5 .5 E5 .5 F5 1 A5 1.5 G5 .5 | Bb5 .5 A5 .5 G5 .5 F5 .5 D5 2 | F5 .5 E5 .5 D5 .5 C#5 .5 Bb4 1 D5 1 | C#5 1.5 Bb4 .5 A4 2`,
        21: 'A4 .5 Bb4 .5 C#5 1 E5 1.5 D5 .5 | D5 1 C#5 .5 Bb4 .5 F4 2 | G4 1 Bb4 1 A4 1 G4 1 | E4 2 - 2',
      },
    },
    {
      on: 'flute',
      level: -9.5,
      room: 0.55,
      echo: 0.15,
      pan: 0.2,
      force: { 13: 0.65, 17: 0.95, 20: 0.6 },
      score: {
        13: `A5 3 G5 .5 F5 .5 | E5 1 F5 1 D5 2 | Bb5 3 A5 .5 G5 .5 | F5 1 G5 1 D5 2
           | D6 2 Bb5 2 | F5 1 A5 .5 G5 .5 F5 2 | G5 1 Bb5 1 A5 1 G5 1 | E5 3 - 1`,
      },
    },
    {
      on: 'lute',
      level: -5,
      room: 0.25,
      pan: -0.35,
      low: 50,
      loose: 0.012,
      force: { 5: 0.4, 12: 0.6, 13: 0.7, 20: 0.8, 21: 0.5 },
      figure: { '5-12': '0 . 1 2 . 1 2 .', '13-20': '0 2 3 2 4 2 3 2', '21-23': '0 . 1 2 . 1 2 .' },
    },
    {
      on: 'strings',
      from: 150,
      level: -16,
      room: 0.4,
      chords: [45, 66],
      force: { 1: 0.3, 5: 0.35, 12: 0.5, 13: 0.8, 18: 1, 21: 0.5, 24: 0.3 },
    },
    {
      on: 'bass',
      yields: 'dum',
      level: -11.5,
      room: 0.06,
      low: 38,
      force: { 1: 0.5, 5: 0.75, 17: 0.95, 21: 0.75, 24: 0.5 },
      bass: {
        '1-4': '1 3.7 0 .3',
        '5-12': '1 1.5 5 .5 0 1 1 1',
        '13-20': '1 1 8 .5 5 .5 1 1 5 1',
        '21-23': '1 1.5 5 .5 0 1 1 1',
        24: '1 3 0 1',
      },
    },
    {
      on: 'dum',
      level: -3,
      room: 0.25,
      pan: 0.1,
      force: { 3: 0.4, 5: 0.75, 17: 0.95, 21: 0.8 },
      beat: { '3-4': 'x.......', '5-12': 'X.....x.x.......', '13-20': 'X.....x.x...o...', '21-23': 'X.....x.x.......' },
    },
    {
      on: 'tek',
      level: 1.5,
      room: 0.3,
      pan: 0.2,
      force: { 5: 0.55, 12: 0.75, 17: 0.95, 21: 0.7 },
      beat: {
        '5-11': '..x...o.....x...',
        12: '..x...o..oo.xxoo',
        '13-19': '..x.o.o..oo.x.o.',
        20: '..x.o.o.xoxoxxxX',
        '21-23': '..x...o.....x...',
      },
    },
    {
      on: 'shaker',
      level: -2,
      room: 0.15,
      pan: -0.4,
      force: { 9: 0.35, 13: 0.7, 20: 0.85 },
      beat: { '9-12': 'o.x.o.x.', '13-20': 'xoxoxoxo' },
    },
    { on: 'wind', level: -17, room: 0.2, pan: 0.3, beat: { 1: 'X', 3: 'x', 13: 'o', 22: 'x', 24: 'o' } },
  ],
}
