// On the ice: rubbed glass over high strings, slow as breath in the cold.
import type { Composition } from '../score.ts'

export const frostbite: Composition = {
  tempo: 66,
  beatsInBar: 3,
  scale: 'F# G# A B C# D E',
  echoBeats: 1,
  room: { seconds: 3.8, size: 1.2, damping: 6500, level: 0.6 },
  chords: `F#m | F#m7 | Dmaj7 | Dmaj7 | Bm7 | Bm7 | C#m7 | C#m7
         | F#m | E | D | A | Bm7 | A/C# | D | E
         | Dmaj7 | E/D | C#m7 | F#m7 | Bm7 | Bm7 | G#m7b5 | C#7sus4`,
  parts: [
    {
      on: 'glass',
      level: -5.5,
      room: 0.45,
      echo: 0.12,
      pan: -0.1,
      loose: 0.02,
      force: { 1: 0.6, 8: 0.8, 17: 0.9, 24: 0.45 },
      score: {
        1: `C#5 1 F#5 1 G#5 1 | A5 2 G#5 1 | F#5 3 | - 1 C#5 1 E5 1 | D5 1 F#5 1 A5 1 | B5 2 A5 1 | G#5 3 | E5 2 - 1`,
        17: 'F#5 2 A5 1 | G#5 2 F#5 1 | E5 3 | C#5 1 E5 1 F#5 1 | A5 2 F#5 1 | D5 3 | B4 1 D5 1 F#5 1 | G#5 2 - 1',
      },
    },
    {
      on: 'bell',
      level: -4,
      room: 0.5,
      echo: 0.25,
      pan: 0.15,
      force: { 9: 0.65, 15: 0.9, 16: 0.6 },
      score: {
        9: 'C#6 1 A5 1 F#5 1 | G#5 2 B5 1 | A5 1 F#5 1 D5 1 | E5 2 C#5 1 | D5 1 F#5 1 A5 1 | C#6 2 B5 1 | A5 1 F#5 1 A5 1 | G#5 2 B5 1',
      },
    },
    {
      on: 'glass',
      level: -14,
      room: 0.5,
      pan: 0.3,
      force: { 9: 0.5, 15: 0.8 },
      score: { 9: 'A4 3 | G#4 3 | F#4 3 | E4 3 | F#4 3 | A4 3 | F#4 3 | G#4 3' },
    },
    {
      on: 'bell',
      level: -8,
      room: 0.5,
      echo: 0.15,
      spread: 0.5,
      low: 73,
      loose: 0.02,
      force: { 1: 0.35, 8: 0.5, 9: 0.65, 16: 0.7, 17: 0.5, 24: 0.3 },
      figure: { '1-8': '0 . 2 3 . 5', '9-16': '0 . 2 3 . 1', '17-23': '0 . 3 4 . 2', 24: '0 . 3 . . .' },
    },
    {
      on: 'strings',
      level: -18,
      room: 0.45,
      chords: [62, 80],
      force: { 1: 0.15, 5: 0.4, 9: 0.6, 15: 1, 19: 0.7, 24: 0.15 },
    },
    {
      on: 'choir',
      level: -17,
      room: 0.5,
      chords: [49, 69],
      force: { 1: 0.1, 5: 0.35, 9: 0.6, 15: 0.9, 17: 0.9, 22: 0.6, 24: 0.15 },
    },
    {
      on: 'bass',
      yields: 'heart',
      level: -8.5,
      room: 0.1,
      low: 35,
      force: { 1: 0.5, 9: 0.8, 16: 0.8, 17: 0.6, 24: 0.4 },
      bass: { '1-8': '1 2.7 0 .3', '9-16': '1 2 5 1', '17-23': '1 2.7 0 .3', 24: '1 1.5 0 1.5' },
    },
    {
      on: 'heart',
      level: -5,
      beat: { '5-8': 'x.....', '9-16': 'X....o', '17-23': 'x.....' },
      force: { 5: 0.4, 9: 0.75, 17: 0.6 },
    },
    {
      on: 'wind',
      level: -17,
      room: 0.3,
      pan: -0.3,
      beat: { 1: 'X', 4: 'x', 7: 'X', 10: 'o', 14: 'o', 17: 'X', 20: 'x', 22: 'X' },
    },
    { on: 'ember', level: 7, room: 0.9, spread: 0.9, loose: 0.2, beat: { '1-8': '..o...', '17-24': '....o.' } },
  ],
}
