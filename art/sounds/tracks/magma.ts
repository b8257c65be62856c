// Among the fires: a mode with a low second, a limping march, horns.
import type { Composition } from '../score.ts'

export const magma: Composition = {
  tempo: 120,
  scale: 'D Eb F G A Bb C',
  room: { seconds: 1.8, size: 1.1, damping: 3600, level: 0.45 },
  chords: `Dm | Dm | Dm | Eb
         | Dm | Dm | Eb | Dm | Gm | Dm/F | Eb | Eb Dm
         | Dm | Dm | Eb | Dm | Gm | Bb | Cm | Asus4 A
         | Gm | Dm | Gm | Eb
         | Dm | Bb | Eb | Dm | Gm | Dm/F | Eb | Dm`,
  parts: [
    {
      on: 'horns',
      level: -7.5,
      room: 0.5,
      pan: -0.12,
      force: { 5: 0.7, 12: 0.8, 13: 0.8, 18: 1, 20: 0.9, 21: 0.55, 25: 0.9, 30: 1, 32: 0.7 },
      score: {
        5: `D4 1.5 F4 1.5 Eb4 1 | D4 3 - 1 | G4 1.5 Bb4 1.5 G4 1 | F4 3 - 1
          | G4 1.5 Bb4 1.5 C5 1 | D5 3 C5 1 | Bb4 1.5 G4 1.5 A4 1 | G4 2 F4 2`,
        13: `D4 1 D4 .5 F4 1.5 Eb4 1 | D4 2 D4 .5 Eb4 .5 F4 1 | G4 1 G4 .5 Bb4 1.5 G4 1 | F4 2 F4 .5 G4 .5 A4 1
          | Bb4 1 Bb4 .5 D5 1.5 C5 1 | D5 3 F5 1 | Eb5 1.5 D5 1.5 C5 1 | D5 2 C#5 2`,
        22: 'A3 1.5 D4 1.5 Eb4 1 | D4 4 | Bb3 1.5 Eb4 1.5 F4 1',
        25: `D4 1.5 F4 1.5 Eb4 1 | D4 3 - 1 | G4 1.5 Bb4 1.5 G4 1 | F4 3 - 1
          | G4 1.5 Bb4 1.5 C5 1 | D5 3 C5 1 | Bb4 1.5 G4 1.5 Eb4 1 | D4 2 - 2`,
      },
    },
    {
      on: 'growl',
      yields: 'taiko',
      level: -7.5,
      low: 38,
      room: 0.08,
      force: { 1: 0.5, 5: 0.75, 20: 0.9, 21: 0.4, 24: 0.6, 25: 0.95, 32: 0.7 },
      bass: {
        '1-20': '1 .5 1 .5 8 .5 1 .5 1 .5 8 .5 up .5 down .5',
        '21-23': '1 1.5 1 1.5 1 1',
        '24-31': '1 .5 1 .5 8 .5 1 .5 1 .5 8 .5 up .5 down .5',
        32: '1 1.5 0 2.5',
      },
    },
    {
      on: 'choir',
      level: -16,
      room: 0.5,
      chords: [50, 66],
      force: { 1: 0.1, 5: 0.4, 13: 0.6, 20: 0.8, 21: 1, 25: 1, 31: 0.9, 32: 0.4 },
    },
    {
      on: 'strings',
      level: -9,
      room: 0.4,
      pan: 0.2,
      force: { 25: 0.7, 30: 1, 32: 0.5 },
      score: { 25: 'A5 4 | Bb5 4 | G5 4 | A5 4 | Bb5 4 | A5 4 | G5 4 | A5 2 - 2' },
    },
    {
      on: 'taiko',
      level: 0.5,
      room: 0.4,
      pan: 0.1,
      beat: {
        '1-4': 'X.....o.',
        '5-12': 'X..x..o.',
        '13-20': 'X..x..xo',
        '21-24': 'X.......',
        '25-31': 'X..x..xo',
        32: 'X.......',
      },
      force: { 1: 0.6, 5: 0.8, 13: 0.9, 25: 1 },
    },
    {
      on: 'tom',
      level: -1,
      room: 0.35,
      spread: 0.4,
      beat: {
        '9-12': '..o...o...o..o.o',
        '13-19': '..o.o.o...o.ooxo',
        20: 'x.x.x.x.xxxxXXXX',
        24: '........x.x.xxXX',
        '25-31': '..o.o.o...o.ooxo',
        32: '............o.oo',
      },
      force: { 9: 0.6, 13: 0.8, 25: 0.9 },
    },
    {
      on: 'anvil',
      level: -3,
      room: 0.6,
      pan: 0.35,
      beat: { '5-12': '....x...', '13-20': '....x..o', '25-31': '....X..o' },
      force: { 5: 0.5, 13: 0.7, 25: 0.85 },
    },
    {
      on: 'shaker',
      level: -1,
      pan: -0.3,
      room: 0.15,
      beat: { '5-12': 'x.oxo.x.x.oxo.x.', '13-19': 'xooxooxoxooxooxo', '25-31': 'xooxooxoxooxooxo' },
      force: { 5: 0.4, 13: 0.75, 25: 0.9 },
    },
    { on: 'rumble', level: -17, room: 0.2, beat: { 1: 'X', 3: 'x', 21: 'X', 23: 'X', 31: 'x' } },
    {
      on: 'ember',
      level: 4,
      room: 0.5,
      spread: 0.9,
      loose: 0.2,
      beat: { '1-4': 'o..x.o....x..o..', '21-24': 'o.ox.o..x.x..oo.', 32: '....o..x.o.o..x.' },
    },
  ],
}
