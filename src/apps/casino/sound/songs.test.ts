/*
 * Checks the songs as written notes, without playing them. A table brings the three tunes into one
 * form, bars of notes with a way to look up the harmony, so that the same tests of chords and
 * repeats run on each. The last two tests go through `SONGS` instead and look at the sounds that
 * its bar functions return.
 */
import { expect, test } from 'vitest'
import { ARCADE_LEAD, arcadeHarmony } from './arcade.ts'
import { LOUNGE_BARS, LOUNGE_MELODY } from './lounge.ts'
import type { Harmony, Tune } from './score.ts'
import { SHOW_BARS, SHOW_MELODY } from './show.ts'
import { SONGS } from './songs.ts'

const tunes: [string, readonly Tune[], (bar: number, eighth: number) => Harmony | undefined][] = [
  ['lounge', LOUNGE_MELODY, (bar) => LOUNGE_BARS[bar]],
  ['arcade', ARCADE_LEAD.map((bar) => bar.flatMap((note, eighth) => (note ? [[eighth, note, 1]] : []))), arcadeHarmony],
  ['show', SHOW_MELODY, (bar) => SHOW_BARS[bar]],
]

test.each(tunes)('%s: strong beats have notes of their chord, and no note runs into the next', (_, tune, harmonyAt) => {
  const wrong = tune.flatMap((bar, n) =>
    bar.filter(([eighth, note, eighths], i) => {
      const { root = 0, chord = [] } = harmonyAt(n, eighth) ?? {}
      const isStrong = eighth % 4 === 0
      // The octave doesn't matter: 72 fits a chord with 60, because -12 % 12 is -0, which equals
      // 0.
      const fits = [root, ...chord].some((one) => (one - note) % 12 === 0)
      return (isStrong && !fits) || eighth + eighths > (bar[i + 1]?.[0] ?? 8)
    }),
  )
  expect(wrong).toEqual([])
})

test.each(tunes)('%s: the tune repeats its first two bars', (_, tune) => {
  // A tune of 16 bars repeats at bar 4, others at their half.
  const half = tune.length / 2
  expect(tune.slice(half === 8 ? 4 : half, half === 8 ? 6 : half + 2)).toEqual(tune.slice(0, 2))
})

test('the bass moves to the next bar by a small step, a fourth, a fifth or an octave', () => {
  const { bars, bar, again } = SONGS.lounge
  // The bass is recognized by its gain alone, so this number must match `BASS` in the lounge song.
  // If none match, both notes become 0 and the test fails.
  const bassOf = (n: number) => bar(n).flatMap((sound) => ('note' in sound && sound.gain === 0.42 ? [sound.note] : []))
  for (let n = 0; n < bars; n++) {
    const last = bassOf(n).at(-1) ?? 0
    const next = bassOf(n + 1 < bars ? n + 1 : again)[0] ?? 0
    expect([1, 2, 5, 7, 12]).toContain(Math.abs(last - next))
  }
})

test('every sound of a bar begins within that bar', () => {
  for (const { bars, bar, beat } of Object.values(SONGS))
    for (let n = 0; n < bars; n++) {
      const times = bar(n).map(({ at = 0 }) => at / beat)
      // Counted in beats, of which a bar has four.
      expect([Math.min(...times), Math.max(...times) < 4.1]).toEqual([0, true])
    }
})
