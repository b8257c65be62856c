// Down into the halls: the bass takes the stairs, a clarinet looks round each corner.
import type { Composition } from '../score.ts'

export const descent: Composition = {
  tempo: 76,
  scale: 'E F# G A B C D',
  room: { seconds: 3, size: 1.15, damping: 3800, level: 0.6 },
  chords: `Em | Em/D | Cmaj7 | Bm7 | Am7 | G | F#m7b5 | B7
         | Em | Bm/D | Cmaj7 | G/B | Am7 | Em/G | F#m7b5 | B7sus4 B
         | Am7 | Em/G | F#m7b5 | B7sus4`,
  parts: [
    {
      on: 'clarinet',
      level: -8,
      room: 0.5,
      echo: 0.12,
      pan: -0.12,
      force: { 1: 0.6, 7: 0.8, 9: 0.45, 16: 0.5, 17: 0.75, 20: 0.5 },
      score: {
        1: `B3 1 E4 1 F#4 2 | G4 1.5 F#4 .5 E4 2 | E4 1 G4 1 B4 2 | A4 1.5 F#4 .5 D4 2
          | C5 1.5 B4 .5 A4 1 E4 1 | B4 1.5 A4 .5 G4 1 D4 1 | A4 1 G4 .5 F#4 .5 E4 2 | D#4 3 - 1`,
        17: 'E4 1 A4 1 B4 2 | B4 1.5 A4 .5 G4 2 | F#4 1 A4 1 C5 2 | B4 3 - 1',
      },
    },
    {
      on: 'clarinet',
      level: -13,
      room: 0.45,
      pan: -0.35,
      force: { 9: 0.6, 14: 0.75, 16: 0.5 },
      score: { 9: 'G3 2 B3 2 | D4 2 F#4 2 | E4 4 | D4 2 G4 2 | E4 2 C4 2 | B3 2 E4 2 | C4 2 A3 2 | B3 3 - 1' },
    },
    {
      on: 'flute',
      level: -9,
      room: 0.5,
      echo: 0.12,
      pan: 0.2,
      force: { 9: 0.6, 13: 0.95, 16: 0.55 },
      score: {
        9: `B4 1 E5 1 F#5 1 G5 1 | F#5 3 D5 1 | E5 1 G5 1 B5 2 | B5 1 A5 .5 G5 .5 D5 2
          | C6 1.5 B5 .5 A5 1 E5 1 | B5 1.5 A5 .5 G5 1 E5 1 | A5 1.5 G5 .5 F#5 1 E5 1 | E5 2 D#5 1 - 1`,
      },
    },
    {
      on: 'harp',
      level: -5,
      room: 0.35,
      echo: 0.08,
      spread: 0.35,
      low: 52,
      loose: 0.014,
      force: { 1: 0.35, 8: 0.5, 9: 0.7, 16: 0.65, 17: 0.45, 20: 0.25 },
      figure: {
        '1-8': '5 4 3 2 4 3 1 0',
        '9-16': '6 5 3 2 5 4 2 1',
        '17-19': '5 4 3 2 4 3 1 0',
        20: '5 4 3 2 1 0 . .',
      },
    },
    {
      on: 'strings',
      level: -17,
      room: 0.4,
      chords: [50, 68],
      force: { 1: 0.1, 5: 0.35, 9: 0.8, 14: 1, 17: 0.5, 20: 0.15 },
    },
    {
      on: 'bass',
      yields: 'heart',
      level: -8,
      room: 0.08,
      low: 35,
      force: { 1: 0.45, 7: 0.55, 9: 0.8, 17: 0.55, 20: 0.4 },
      bass: {
        '1-8': '1 2.5 0 .5 1 1',
        '9-15': '1 1.5 5 1 1 1.5',
        16: '1 2 1 2',
        '17-19': '1 2.5 0 .5 1 1',
        20: '1 2.5 0 1.5',
      },
    },
    {
      on: 'heart',
      level: -5,
      beat: { '5-8': 'x.......', '9-16': 'X....o..x.......', '17-19': 'x.......' },
      force: { 5: 0.5, 9: 0.8, 17: 0.6 },
    },
    {
      on: 'wood',
      level: -2.5,
      pan: 0.4,
      room: 0.7,
      beat: { '5-8': '..o...o.', '9-15': '..x..o..', '17-19': '..o...o.' },
      force: { 5: 0.5, 9: 0.7, 17: 0.5 },
    },
    { on: 'shaker', level: -2, pan: -0.4, room: 0.25, beat: { '9-15': 'o.x.o.xo' }, force: { 9: 0.4, 14: 0.8 } },
  ],
}
