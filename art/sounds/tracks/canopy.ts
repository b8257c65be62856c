// Under the leaves: two marimbas that fit into each other, an old bell rhythm in twelve, birds.
import type { Composition } from '../score.ts'

export const canopy: Composition = {
  tempo: 200,
  beatsInBar: 12,
  pulse: 3,
  scale: 'G A Bb C D E F',
  echoBeats: 3,
  room: { seconds: 1.6, size: 0.95, damping: 4200, level: 0.45 },
  chords: `Gm7 | C/G
         | Gm7 | C | Bb F/A | Gm7
         | Gm7 | C | Bb F/A | C Dm7
         | Bbmaj7 | F | Dm7 | C
         | Gm7 | C | Bb F/A | Gm7`,
  parts: [
    {
      on: 'flute',
      level: -8,
      room: 0.5,
      echo: 0.12,
      pan: 0.12,
      force: { 3: 0.65, 6: 0.75, 7: 0.8, 9: 1, 10: 0.8, 15: 0.8, 18: 0.6 },
      score: {
        3: `D5 2 G5 1 A5 3 Bb5 2 A5 1 G5 3 | E5 2 G5 1 C6 3 Bb5 1 A5 1 G5 1 E5 3
          | D5 2 F5 1 Bb5 3 A5 2 G5 1 F5 3 | D5 3 F5 1 G5 5 - 3`,
        7: `D5 2 G5 1 A5 3 Bb5 2 C6 1 D6 3 | C6 2 A5 1 G5 3 E5 2 G5 1 C6 3
          | D6 2 C6 1 Bb5 3 A5 1 Bb5 1 C6 1 A5 3 | G5 3 E5 3 F5 2 E5 1 D5 3`,
        15: `D5 2 G5 1 A5 3 Bb5 2 A5 1 G5 3 | E5 2 G5 1 C6 3 Bb5 1 A5 1 G5 1 E5 3
          | D5 2 F5 1 Bb5 3 A5 2 G5 1 F5 3 | D5 3 F5 1 G5 4 - 4`,
      },
    },
    {
      on: 'clarinet',
      level: -8.5,
      room: 0.45,
      echo: 0.1,
      pan: -0.2,
      force: { 11: 0.7, 13: 0.9, 14: 0.75 },
      score: {
        11: `F4 3 D5 3 C5 2 Bb4 1 A4 3 | C5 3 F5 3 E5 2 D5 1 C5 3
           | F4 3 D5 3 F5 2 E5 1 D5 3 | E5 3 G5 3 G5 2 F5 1 E5 3`,
      },
    },
    {
      on: 'marimba',
      level: -4,
      room: 0.25,
      pan: -0.4,
      low: 55,
      loose: 0.01,
      force: { 1: 0.4, 3: 0.55, 9: 0.8, 11: 0.5, 15: 0.75, 18: 0.5 },
      figure: { '1-18': '0 . 2 3 . 2 0 . 3 4 . 2' },
    },
    {
      on: 'marimba',
      level: -6,
      room: 0.3,
      pan: 0.4,
      low: 62,
      loose: 0.01,
      force: { 2: 0.4, 3: 0.55, 9: 0.8, 11: 0.65, 15: 0.7, 18: 0.5 },
      figure: {
        '2-10': '. 3 . . 4 . . 2 . . 3 .',
        '11-14': '. 3 . . 5 4 . 2 . . 4 3',
        '15-18': '. 3 . . 4 . . 2 . . 3 .',
      },
    },
    {
      on: 'strings',
      level: -20,
      room: 0.4,
      chords: [53, 70],
      force: { 1: 0.05, 3: 0.3, 7: 0.6, 11: 1, 14: 0.9, 15: 0.6, 18: 0.2 },
    },
    {
      on: 'bass',
      yields: 'dum',
      level: -8,
      room: 0.05,
      low: 36,
      force: { 1: 0.01, 2: 0.5, 3: 0.75, 9: 0.9, 11: 0.7, 15: 0.9, 18: 0.7 },
      bass: { '2-10': '1 3 0 2 5 1 1 3 0 2 8 1', '11-14': '1 5 5 1 1 5 5 1', '15-18': '1 3 0 2 5 1 1 3 0 2 8 1' },
    },
    {
      on: 'dum',
      level: -2.5,
      room: 0.2,
      pan: 0.08,
      force: { 1: 0.5, 3: 0.7, 9: 0.9, 11: 0.7, 15: 0.9 },
      beat: { '1-2': 'x.....x.....', '3-10': 'X....ox..o..', '11-14': 'X.....x.....', '15-18': 'X....ox..o..' },
    },
    {
      on: 'tek',
      level: 0,
      room: 0.25,
      pan: -0.15,
      force: { 3: 0.5, 9: 0.9, 15: 0.8 },
      beat: { '3-10': '...x..o..x.o', '15-18': '...x..o..x.o' },
    },
    {
      on: 'wood',
      level: -2.5,
      room: 0.35,
      pan: 0.45,
      force: { 2: 0.4, 7: 0.65, 15: 0.7 },
      beat: { '2-10': 'x.o.ox.o.o.o', '13-18': 'x.o.ox.o.o.o' },
    },
    {
      on: 'shaker',
      level: -1,
      room: 0.15,
      pan: -0.45,
      force: { 1: 0.3, 7: 0.7, 11: 0.45, 15: 0.7 },
      beat: { '1-18': 'xooxooxooxoo' },
    },
    {
      on: 'bird',
      level: -12,
      room: 0.9,
      spread: 0.95,
      loose: 0.3,
      beat: {
        1: '....X.......',
        2: '.......x...o',
        6: '.........x..',
        10: '..........o.',
        11: '.....x......',
        13: '..o......x..',
        18: '........X...',
      },
    },
  ],
}
