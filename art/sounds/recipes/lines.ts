// What is said: the player is hoarse, the foe is large.

import { corridor } from '../noises.ts'
import type { Recipe } from '../recipe.ts'
import { type Speaker, speak } from '../speech.ts'
import { type Curve, drive, path } from '../synth.ts'

const player = { slower: 1.1, breath: 0.08, rough: 0.16 }
const foe = { slower: 1.1, body: 1.1, breath: 0.1, rough: 0.3 }

/** A line in the corridor; `melody` is the pitch over the share of the line from 0 to 1. */
const line = (text: string, melody: Curve, who: Omit<Speaker, 'pitch'>) =>
  corridor(drive(speak(text, { ...who, pitch: path(melody) }), 1.6), 0.16, 0.4, 3200)

export const lines = {
  'voice-pissoff': [-15, () => line('Piss off.', { 0: 150, 0.25: 196, 0.5: 178, 1: 88 }, player)],
  'voice-sorry': [-16, () => line('Sorry about that.', { 0: 128, 0.15: 176, 0.45: 122, 0.75: 152, 1: 96 }, player)],

  /** Half whispered, for himself. */
  'voice-burn': [
    -16,
    () => line('Time to burn.', { 0: 112, 0.3: 98, 0.6: 124, 1: 66 }, { slower: 1.2, breath: 0.15, rough: 0.25 }),
  ],

  'voice-dontcare': [-16, () => line("Don't care.", { 0: 96, 0.35: 112, 1: 64 }, foe)],
} satisfies Record<string, Recipe>
