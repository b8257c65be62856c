// On the ridge: two horns call across a valley, and the whole range answers.
import type { Composition } from '../score.ts'

export const summit: Composition = {
  tempo: 72,
  scale: 'Eb F G Ab Bb C D',
  echoBeats: 1.5,
  room: { seconds: 3.6, size: 1.3, damping: 4600, level: 0.6 },
  chords: `Eb5 | Eb | Ab/Eb | Eb
         | Ebadd9 | Bb/D | Cm7 | Abmaj7 | Eb/G | Ab | Fm7 | Bb7sus4 Bb
         | Abadd9 | Bb/Ab | Gm7 | Cm7 | Fm7 | Db | Abadd9 | Bbsus4`,
  parts: [
    {
      on: 'horns',
      level: -6,
      room: 0.6,
      echo: 0.22,
      pan: -0.6,
      force: { 1: 0.65, 5: 0.7, 10: 0.95, 12: 0.75, 20: 0.55 },
      score: {
        1: 'Bb3 1 Eb4 1 F4 2 | G4 3 - 1',
        5: `Bb3 1 Eb4 1 F4 1 G4 1 | Bb4 3 F4 1 | G4 1.5 F4 .5 Eb4 2 | C4 1 Eb4 1 G4 2
          | Bb4 2 G4 1 Eb4 1 | C5 2 Bb4 1 Ab4 1 | Ab4 1.5 G4 .5 F4 1 C4 1 | Eb4 2 D4 2`,
        20: 'Bb3 1 Eb4 1 F4 2',
      },
    },
    {
      on: 'horns',
      level: -9,
      room: 0.85,
      echo: 0.25,
      pan: 0.7,
      force: { 3: 0.6, 8: 0.5, 13: 0.7, 18: 0.95, 19: 0.7 },
      score: {
        3: 'C4 1 Eb4 1 Ab4 2 | G4 3 - 1',
        8: '- 3 Eb4 .5 G4 .5 | G4 2 Eb4 2',
        13: 'C4 2 Eb4 2 | D4 2 F4 2 | D4 4 | Eb4 2 G4 2 | Ab4 2 C5 2 | Ab4 4 | Eb4 2 C4 2',
      },
    },
    {
      on: 'flute',
      level: -6.5,
      room: 0.55,
      echo: 0.15,
      pan: 0.1,
      force: { 13: 0.7, 18: 1, 19: 0.7 },
      score: {
        13: `Eb5 1 Ab5 1 Bb5 2 | F5 1 Bb5 1 D6 2 | D6 1.5 C6 .5 Bb5 2 | Eb5 1 G5 1 Bb5 2
           | C6 1.5 Bb5 .5 Ab5 2 | F5 1 Ab5 1 Db6 2 | C6 2 Bb5 1 Ab5 1`,
      },
    },
    {
      on: 'harp',
      level: -6,
      room: 0.45,
      echo: 0.08,
      spread: 0.4,
      low: 51,
      loose: 0.014,
      force: { 3: 0.25, 5: 0.5, 12: 0.65, 13: 0.8, 18: 0.9, 19: 0.5 },
      figure: {
        '3-4': '0 . 2 . 3 . 2 .',
        '5-12': '0 2 3 4 5 4 3 2',
        '13-18': '0 2 4 5 7 5 4 2',
        19: '0 2 3 4 5 . . .',
      },
    },
    {
      on: 'strings',
      level: -15.5,
      room: 0.45,
      chords: [55, 75],
      force: { 1: 0.2, 5: 0.5, 10: 0.8, 13: 0.85, 18: 1, 20: 0.25 },
    },
    {
      on: 'bass',
      yields: 'taiko',
      level: -8,
      room: 0.08,
      low: 36,
      force: { 1: 0.4, 5: 0.7, 13: 0.9, 18: 1, 20: 0.5 },
      bass: { '1-4': '1 3.8 0 .2', '5-12': '1 2 5 1 1 1', '13-18': '1 1.5 8 .5 5 1 1 1', 19: '1 4', 20: '1 3 0 1' },
    },
    {
      on: 'taiko',
      level: -3,
      room: 0.55,
      pan: 0.1,
      force: { 5: 0.4, 9: 0.6, 13: 0.8, 18: 1 },
      beat: { '5-8': 'x.......', '9-11': 'x....o..', 12: 'x...o.oxxxxx', '13-18': 'X..o..x.', 19: 'X.......' },
    },
    {
      on: 'bell',
      level: -14,
      room: 0.8,
      echo: 0.4,
      pan: 0.35,
      force: { 1: 0.5 },
      score: { 2: '- 2 Bb5 1 Eb6 1', 4: '- 2 Eb6 1 F6 1', 16: '- 3 G6 1' },
    },
    { on: 'wind', level: -18, room: 0.3, pan: -0.2, beat: { 1: 'X', 3: 'x', 8: 'o', 19: 'X' } },
  ],
}
