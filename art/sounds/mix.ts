// The mixing desk: places notes on a loop, adds room and echo, and brings the whole to one loudness.
import { drums } from './drums.ts'
import { instruments } from './instruments.ts'
import { both, limit, louder, loudness } from './loudness.ts'
import { roomOf } from './room.ts'
import { type Composition, forceAt, type Note, type Part, type Piece, perform } from './score.ts'
import { add, filter, gainOf, hertz, type Pair, RATE, type Sound, soften } from './synth.ts'

const silence = (length: number): Pair => [new Float32Array(length), new Float32Array(length)]

/** Filters a sound that loops. The filter first hears the end of the loop, so that the beginning follows on from it. */
function looped(sound: Sound, process: (sound: Sound) => Sound): Sound {
  const lead = Math.min(sound.length, 3 * RATE)
  const longer = new Float32Array(lead + sound.length)
  longer.set(sound.subarray(sound.length - lead))
  longer.set(sound, lead)
  return process(longer).slice(lead)
}

/** A whole track as left and right, ready to repeat. */
export function mixTrack(track: Composition): Pair {
  const piece = perform(track)
  const beat = 60 / track.tempo
  const length = Math.round(piece.seconds * RATE)
  const dry = silence(length)
  const toRoom = silence(length)
  const toEcho = silence(length)
  for (const [part, stem] of playParts(piece, beat, length))
    stem.forEach((side, which) => {
      const { from, room = 0.2, echo = 0 } = part
      const cut = from ? looped(side, (sound) => filter(sound, 'high', from)) : side
      cut.forEach((value, i) => {
        add(dry[which] ?? cut, i, value)
        add(toRoom[which] ?? cut, i, value * room)
        add(toEcho[which] ?? cut, i, value * echo)
      })
    })

  const echo = echoOf(toEcho, Math.round((track.echoBeats ?? 0.75) * beat * RATE))
  const echoing = (side: Sound, warm: Sound) =>
    looped(side, (sound) => filter(sound, 'high', 160)).map((value, i) => value + (warm[i] ?? 0) * 0.4)
  const wet = roomOf([echoing(toRoom[0], echo[0]), echoing(toRoom[1], echo[1])], track.room, true)
  const sum = (which: 0 | 1) =>
    dry[which].map((value, i) => value + (echo[which][i] ?? 0) + (wet[which][i] ?? 0) * track.room.level)
  // Players that loop a file leave a gap of some milliseconds. A short fade turns that into a breath.
  return both(master(narrowLows([sum(0), sum(1)]), -16), (side) => soften(side, 0.003, 0.12))
}

/** What each part plays, dry. */
function playParts({ notes, bars }: Piece, beat: number, length: number): Map<Part, Pair> {
  const stems = new Map<Part, Pair>()
  for (const note of notes) {
    const stem = stems.get(note.part) ?? silence(length)
    stems.set(note.part, stem)
    place(note, stem, beat)
  }
  for (const [part, stem] of stems) {
    if (part.yields) {
      const strokes = notes.filter((note) => note.part.on === part.yields)
      duck(stem, strokes, beat)
    }
    if (part.chords) swell(stem, part, bars)
  }
  return stems
}

/** Adds a note to its part; what rings on after the end is heard at the beginning. */
function place({ part, at, length: beats, note, force, late, seed }: Note, stem: Pair, beat: number): void {
  const { on, pan = 0, spread = 0, level } = part
  const sound =
    on in drums
      ? drums[on as keyof typeof drums](force, seed)
      : instruments[on as keyof typeof instruments](hertz(note), beats * beat, force, seed)
  const side = Math.max(-1, Math.min(1, pan + (spread ? spread * Math.sin(seed * 2.4) : 0)))
  const gain = gainOf(level)
  const wide = Array.isArray(sound)
  const [left, right] = wide ? sound : [sound, sound]
  const angle = ((side + 1) * Math.PI) / 4
  const leftGain = gain * (wide ? Math.min(1, 1 - side) : Math.cos(angle))
  const rightGain = gain * (wide ? Math.min(1, 1 + side) : Math.sin(angle))
  const length = stem[0].length
  // A note may begin a little before the loop does.
  const start = Math.round((at * beat + late + 10) * RATE) - 10 * RATE + length
  for (let i = 0, to = start % length; i < left.length; i++, to = to + 1 === length ? 0 : to + 1) {
    add(stem[0], to, (left[i] ?? 0) * leftGain)
    add(stem[1], to, (right[i] ?? 0) * rightGain)
  }
}

/** The part gets quieter for 0.16 seconds at each stroke of the drum, so that both are heard. */
function duck(stem: Pair, strokes: readonly Note[], beat: number): void {
  const length = stem[0].length
  for (const { at, late, force } of strokes)
    for (let i = 0; i < 0.16 * RATE; i++) {
      const to = (Math.round((at * beat + late) * RATE) + i + length) % length
      const gain = 1 - 0.65 * force * Math.min(1, i / 100) * (1 - i / (0.16 * RATE))
      for (const side of stem) side[to] = (side[to] ?? 0) * gain
    }
}

/** Lets held chords get louder and quieter with the part's force, without a new stroke. */
function swell(stem: Pair, part: Part, bars: number): void {
  const length = stem[0].length
  const bar = length / bars
  let gain = 0
  for (let i = 0; i < length; i++) {
    if (i % 64 === 0) gain = forceAt(part, i / bar + 1, bars)
    for (const side of stem) side[i] = (side[i] ?? 0) * gain
  }
}

/** Five echoes that go from side to side, each duller than the sound. */
function echoOf(sent: Pair, delay: number): Pair {
  const length = sent[0].length
  const echo = silence(length)
  for (let i = 0, gain = 0.55; i < 5; i++, gain *= 0.5) {
    const [near, far] = i % 2 ? [echo[0], echo[1]] : [echo[1], echo[0]]
    for (let from = 0; from < length; from++) {
      const to = (from + delay * (i + 1)) % length
      const value = gain * ((sent[0][from] ?? 0) + (sent[1][from] ?? 0))
      add(near, to, value * 0.7)
      add(far, to, value * 0.25)
    }
  }
  return both(echo, (side) => looped(side, (sound) => filter(filter(sound, 'low', 2600), 'high', 250)))
}

/** Low tones stand in the middle: a phone's single loudspeaker would lose them elsewhere. */
function narrowLows([left, right]: Pair): Pair {
  const half = (sign: number) => left.map((value, i) => (value + sign * (right[i] ?? 0)) / 2)
  const middle = looped(half(1), (sound) => filter(sound, 'high', 30))
  const side = looped(half(-1), (sound) => filter(sound, 'high', 220)).map((value) => value * 0.8)
  return [middle.map((value, i) => value + (side[i] ?? 0)), middle.map((value, i) => value - (side[i] ?? 0))]
}

/** Straight up to a half, then ever flatter, as tape does. */
const bend = (value: number) =>
  Math.abs(value) < 0.5 ? value : Math.sign(value) * (0.5 + 0.5 * Math.tanh(2 * Math.abs(value) - 1))

/** Brings a loop to its loudness in LUFS, rounds its peaks softly and holds them under the ceiling. */
function master(sides: Pair, target: number): Pair {
  const louderNow = (now: Pair) => louder(now, target - loudness(now).whole)
  let out = louderNow(sides)
  for (let round = 0; round < 2; round++) {
    out = limit(
      both(out, (side) => side.map(bend)),
      gainOf(-2.5),
    )
    out = louderNow(out)
  }
  return out
}
