// Reads compositions: from note names, chord names and patterns to a list of notes.
import type { drums } from './drums.ts'
import { type Chord, leadVoices, noteNumber, readChords, toneOf } from './harmony.ts'
import type { instruments } from './instruments.ts'
import type { Room } from './room.ts'
import { dice } from './synth.ts'

/** Something for each range of bars, such as '1-8' or '9'. */
type ByBars = Readonly<Record<string, string>>

/** What one player plays: exactly one of `score`, `chords`, `bass`, `figure` and `beat`. */
export interface Part {
  on: keyof typeof instruments | keyof typeof drums
  /** In decibels. */
  level: number
  /** Written notes from a bar on: 'A4 1 D5 1 E5 2 | - 4' are notes with their beats; a dash rests. */
  score?: ByBars
  /** The chords in four voices between these two notes. */
  chords?: readonly [low: number, high: number]
  /** '1 1.5 5 .5 8 2': root, fifth, octave or the scale's next tone (up, down) of each bar's chord, with beats. */
  bass?: ByBars
  /** '0 2 4 3': steps on the ladder of the chord's tones, evenly through the bars. */
  figure?: ByBars
  /** 'X..o': loud, soft and silent strokes, evenly through each bar. */
  beat?: ByBars
  /** The lowest note of a bass or figure. */
  low?: number
  /** Force from 0 to 1 at some bars; it changes evenly in between. */
  force?: Readonly<Record<number, number>>
  /** -1 is left, 1 is right; `spread` scatters the notes round it. */
  pan?: number
  spread?: number
  /** How much goes to the room and to the echo. */
  room?: number
  echo?: number
  /** How many seconds a note may be late. */
  loose?: number
  /** Gets quieter at each stroke of this drum. */
  yields?: keyof typeof drums
  /** Tones below this are cut off, in hertz. */
  from?: number
}

export interface Composition {
  /** Beats a minute. */
  tempo: number
  beatsInBar?: number
  /** Beats from accent to accent. */
  pulse?: number
  scale: string
  chords: string
  echoBeats?: number
  room: Room & { level: number }
  parts: readonly Part[]
}

interface Written {
  /** In beats. */
  at: number
  length: number
  /** 69 is A4; drums have 0. */
  note: number
  touch?: number
}

export interface Note extends Written {
  part: Part
  /** From 0 to 1. */
  force: number
  /** In seconds. */
  late: number
  seed: number
}

export interface Piece {
  bars: number
  seconds: number
  notes: readonly Note[]
}

interface Frame {
  beatsInBar: number
  chords: readonly Chord[]
  scale: readonly number[]
}

/**
 * Every note of a track in the order of its parts, a little uneven, as a player would be; tunes get louder as they
 * climb.
 */
export function perform(track: Composition): Piece {
  const beatsInBar = track.beatsInBar ?? 4
  const bars = track.chords.split('|').length
  const frame = {
    beatsInBar,
    chords: readChords(track.chords, beatsInBar),
    scale: track.scale.split(' ').map(toneOf),
  }
  const notes: Note[] = []
  track.parts.forEach((part, index) => {
    const roll = dice(index + 5)
    const written = write(part, frame)
    const centre = written.reduce((sum, { note }) => sum + note, 0) / written.length
    for (const { touch = 1, ...note } of written) {
      const accent = note.at % beatsInBar === 0 ? 1.06 : note.at % (track.pulse ?? 1) === 0 ? 1 : 0.9
      const climb = part.score ? 1 + (note.note - centre) * 0.014 : 1
      const swell = part.chords ? 0.8 : forceAt(part, note.at / beatsInBar + 1, bars)
      const force = Math.min(1, touch * accent * climb * (0.92 + 0.16 * roll()) * swell)
      // A stroke that came early at the very beginning would be cut in two by the loop's seam.
      const early = note.at === 0 ? 0 : 0.4
      const late = (roll() - early) * (part.loose ?? 0.008)
      if (force > 0.02) notes.push({ ...note, part, force, late, seed: notes.length + 1 })
    }
  })
  return { bars, notes, seconds: (bars * beatsInBar * 60) / track.tempo }
}

/** The force at a bar. It changes evenly between the given bars, and after the last one back to the first. */
export function forceAt({ force = { 1: 0.8 } }: Part, bar: number, bars: number): number {
  const points = Object.entries(force).map(([at, value]) => [Number(at), value] as const)
  const [first = [1, 0.8] as const] = points
  points.push([first[0] + bars, first[1]])
  const next = points.findIndex(([at]) => at > bar)
  const before = points[next - 1]
  const after = points[next]
  if (!before || !after) return first[1]
  return before[1] + ((bar - before[0]) / (after[0] - before[0])) * (after[1] - before[1])
}

function write(part: Part, frame: Frame): Written[] {
  if (part.score) return Object.entries(part.score).flatMap(([bar, text]) => readNotes(text, Number(bar), frame))
  if (part.chords) return heldChords(part.chords, frame)
  if (part.bass) return byBars(part.bass, (text, from, to) => bassLine(text, from, to, part.low ?? 36, frame))
  if (part.figure) return byBars(part.figure, (text, from, to) => figure(text, from, to, part.low ?? 48, frame))
  return byBars(part.beat ?? {}, (text, from, to) => strokes(text, from, to, frame))
}

const byBars = (texts: ByBars, read: (text: string, from: number, to: number) => Written[]): Written[] =>
  Object.entries(texts).flatMap(([range, text]) => {
    const [from = 1, to = from] = range.split('-').map(Number)
    return read(text, from, to)
  })

/** 'A4 1 D5 .5' → [['A4', 1], ['D5', 0.5]] */
function withBeats(text: string): (readonly [word: string, beats: number])[] {
  const words = text.trim().split(/\s+/)
  return words.flatMap((word, i) => (i % 2 ? [] : [[word, Number(words[i + 1])] as const]))
}

function readNotes(text: string, firstBar: number, { beatsInBar }: Frame): Written[] {
  return text.split('|').flatMap((bar, i) => {
    const notes: Written[] = []
    let beat = 0
    for (const [name, length] of withBeats(bar)) {
      if (name !== '-') notes.push({ at: (firstBar - 1 + i) * beatsInBar + beat, length, note: noteNumber(name) })
      beat += length
    }
    if (beat !== beatsInBar) throw new Error(`The bar "${bar.trim()}" has ${beat} beats`)
    return notes
  })
}

/** A tone that stays from chord to chord is held, not struck again. */
function heldChords([low, high]: readonly [number, number], { chords }: Frame): Written[] {
  const voiced = leadVoices(chords, low, high)
  return [0, 1, 2, 3].flatMap((voice) => {
    const notes: Written[] = []
    chords.forEach((chord, i) => {
      const note = voiced[i]?.[voice] ?? 0
      const held = notes.at(-1)
      if (held?.note === note && held.length < 16) held.length += chord.length
      else notes.push({ at: chord.at, length: chord.length, note })
    })
    return notes
  })
}

function chordAt(chords: readonly Chord[], at: number): Chord {
  const chord = chords.findLast((one) => one.at <= at)
  if (!chord) throw new Error(`No chord at beat ${at}`)
  return chord
}

/** The nearest note with this tone at or above `low`. */
const above = (low: number, tone: number) => low + ((tone - low + 120) % 12)

function bassLine(
  text: string,
  from: number,
  to: number,
  low: number,
  { chords, beatsInBar, scale }: Frame,
): Written[] {
  const neighbour = (note: number, way: number) => (scale.includes((note + way) % 12) ? note + way : note + 2 * way)
  const notes: Written[] = []
  for (let bar = from; bar <= to; bar++) {
    let at = (bar - 1) * beatsInBar
    for (const [word, length] of withBeats(text)) {
      const chord = chordAt(chords, at)
      const root = above(low, chord.bass)
      const fifth = chord.tones.find((tone) => [7, 6, 5].includes((tone - chord.bass + 12) % 12)) ?? chord.bass
      const tones: Readonly<Record<string, number>> = {
        1: root,
        5: above(root, fifth),
        8: root + 12,
        up: neighbour(root, 1),
        down: neighbour(root, -1),
      }
      const note = tones[word]
      if (note) notes.push({ at, length, note })
      at += length
    }
  }
  return notes
}

function figure(text: string, from: number, to: number, low: number, { chords, beatsInBar }: Frame): Written[] {
  const steps = text.split(' ')
  const length = beatsInBar / steps.length
  const notes: Written[] = []
  for (let i = 0; i < (to - from + 1) * steps.length; i++) {
    const step = steps[i % steps.length]
    if (step === '.') continue
    const at = (from - 1) * beatsInBar + (i * beatsInBar) / steps.length
    const { tones } = chordAt(chords, at)
    const ladder: number[] = []
    for (let note = low; note < low + 40; note++)
      if (tones.includes(note % 12) && note - (ladder.at(-1) ?? 0) !== 1) ladder.push(note)
    notes.push({ at, length, note: ladder[Number(step)] ?? low })
  }
  return notes
}

const TOUCHES: Readonly<Record<string, number>> = { X: 1, x: 0.75, o: 0.45 }

function strokes(text: string, from: number, to: number, { beatsInBar }: Frame): Written[] {
  const notes: Written[] = []
  for (let bar = from; bar <= to; bar++)
    [...text].forEach((mark, i) => {
      const touch = TOUCHES[mark]
      if (touch) notes.push({ at: (bar - 1 + i / text.length) * beatsInBar, length: 0.25, note: 0, touch })
    })
  return notes
}
