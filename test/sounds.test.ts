// Makes the games' sounds again, to find faults that a player would otherwise be the first to hear.
import { expect, test } from 'vitest'
import { effects, makeEffect } from '../art/sounds/effects.ts'
import { faultOf } from '../art/sounds/fault.ts'
import { mixTrack } from '../art/sounds/mix.ts'
import type { Composition } from '../art/sounds/score.ts'

// The spoken lines need a speech program.
const made = Object.entries(effects).filter(([name]) => !name.startsWith('voice'))

test('no effect clips, clicks or is silent', () => {
  const faults = made.map(([name, recipe]) => {
    const sound = makeEffect(recipe)
    return [name, faultOf([sound, sound])]
  })
  expect(faults.filter(([, fault]) => fault)).toEqual([])
})

test('a track is the same at every run, and its end rings on into its beginning', () => {
  const track: Composition = {
    tempo: 240,
    scale: 'D E F# G A B C#',
    room: { seconds: 1, size: 1, damping: 5000, level: 0.5 },
    chords: 'D | A7',
    parts: [
      { on: 'bell', level: -5, score: { 2: '- 3 A4 1' } },
      { on: 'strings', level: -18, chords: [52, 70], force: { 1: 0.1 } },
      { on: 'kick', level: -20, beat: { 2: '...x' } },
    ],
  }
  const [left, right] = mixTrack(track)
  expect(faultOf([left, right])).toBe(null)
  expect(mixTrack(track)[0]).toEqual(left)
  // The last bell, struck a quarter of a second before the end, is the loudest thing in the first.
  const power = (from: number, to: number) =>
    left.slice(from * 48000, to * 48000).reduce((sum, value) => sum + value * value, 0)
  expect(power(0.05, 0.25)).toBeGreaterThan(3 * power(1.4, 1.6))
})
