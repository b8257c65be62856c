// How each of the back room's games is played out: its words, its sounds, and when the answer shows.
import type { BackGame } from '../../rules/back-room/guesses.ts'
import type { SoundName } from '../../sound/effects.ts'

interface Booth {
  /** The label of the key that starts the play. */
  readonly key: string
  readonly prompt: string
  /** What the dealer says during the play. Each line is replaced by the next after `PATTER_MS`. */
  readonly patter: readonly string[]
  /** Milliseconds from the press until the answer shows, and until the bet is paid. */
  readonly shows: number
  readonly ends: number
  readonly cues: readonly (readonly [SoundName, number])[]
}

export const PATTER_MS = 350

export const BOOTHS: Readonly<Record<BackGame, Booth>> = {
  headstails: {
    key: 'Flip',
    prompt: 'Heads or tails. Chips on one.',
    patter: ['Up it goes.'],
    shows: 1100,
    ends: 1450,
    cues: [
      ['tick', 0],
      ['chip', 1100],
    ],
  },
  whichhand: {
    key: 'Open',
    prompt: 'A coin goes in one hand. Chips on a hand.',
    patter: ['It is in one of them.'],
    shows: 1500,
    ends: 1850,
    cues: [
      ['tick', 450],
      ['chip', 1500],
    ],
  },
  fingers: {
    key: 'Show',
    prompt: 'How many fingers, 0 to 5. Chips on one.',
    patter: ['Holding some up. Or none.'],
    shows: 1000,
    ends: 1350,
    cues: [
      ['tick', 700],
      ['stop', 1000],
    ],
  },
  picknumber: {
    key: 'Reveal',
    prompt: 'The dealer thinks of a number, 1 to 10.',
    patter: ['Thinking of it.'],
    shows: 1100,
    ends: 1450,
    cues: [
      ['tick', 250],
      ['tick', 500],
      ['tick', 750],
      ['stop', 1100],
    ],
  },
  rps: {
    key: 'Throw',
    prompt: 'Rock, paper or scissors. Chips on one.',
    patter: ['One.', 'Two.', 'Three.'],
    shows: 1050,
    ends: 1400,
    cues: [
      ['tick', 0],
      ['tick', 350],
      ['tick', 700],
      ['stop', 1050],
    ],
  },
  war: {
    key: 'Draw',
    prompt: 'One card each. High card wins.',
    patter: ['A card for you. A card for the house.'],
    shows: 1400,
    ends: 1800,
    cues: [
      ['card', 0],
      ['card', 350],
      ['card', 900],
      ['card', 1400],
    ],
  },
}
