// Note names, chord names, and how voices go from chord to chord.

const STEPS: Readonly<Record<string, number>> = { C: 0, D: 2, E: 4, F: 5, G: 7, A: 9, B: 11 }
const CHORDS: Readonly<Record<string, readonly number[]>> = {
  '': [0, 4, 7],
  m: [0, 3, 7],
  5: [0, 7],
  add9: [0, 4, 7, 2],
  madd9: [0, 3, 7, 2],
  sus2: [0, 2, 7],
  sus4: [0, 5, 7],
  7: [0, 4, 7, 10],
  m7: [0, 3, 7, 10],
  maj7: [0, 4, 7, 11],
  m9: [0, 3, 7, 10, 2],
  maj9: [0, 4, 7, 11, 2],
  m6: [0, 3, 7, 9],
  m7b5: [0, 3, 6, 10],
  '7sus4': [0, 5, 7, 10],
  '9sus4': [0, 5, 7, 10, 2],
  'maj7#11': [0, 4, 7, 11, 6],
}

/** Beats count from the beginning of the piece; tones go from 0 (C) to 11. */
export interface Chord {
  at: number
  length: number
  root: number
  bass: number
  tones: readonly number[]
}

/** 'F#' → 6 */
export function toneOf(name: string): number {
  const step = STEPS[name[0] ?? '']
  if (step === undefined) throw new Error(`No note ${name}`)
  return (step + (name[1] === '#' ? 1 : name[1] === 'b' ? 11 : 0)) % 12
}

/** 'A4' → 69 */
export const noteNumber = (name: string): number => toneOf(name) + 12 * (Number(name.at(-1)) + 1)

/** Reads 'D | A7sus4 A/C#': the chords of a bar share it evenly. */
export function readChords(text: string, beatsInBar: number): Chord[] {
  return text.split('|').flatMap((bar, i) => {
    const names = bar.trim().split(/\s+/)
    const length = beatsInBar / names.length
    return names.map((name, k) => {
      const [, root = '', kind = '', bass = root] = name.match(/^([A-G][#b]?)(.*?)(?:\/([A-G][#b]?))?$/) ?? []
      const intervals = CHORDS[kind]
      if (!root || !intervals) throw new Error(`No chord ${name}`)
      const tones = intervals.map((interval) => (toneOf(root) + interval) % 12)
      return { at: i * beatsInBar + k * length, length, root: toneOf(root), bass: toneOf(bass), tones }
    })
  })
}

/**
 * Four voices for each chord, each moving as little as it can. A root that would clash with them is left to the bass.
 */
export function leadVoices(chords: readonly Chord[], low: number, high: number): number[][] {
  let before: number[] | null = null
  return chords.map((chord) => {
    before = voicesOf(chord, low, high, before)
    return before
  })
}

function voicesOf({ tones, root }: Chord, low: number, high: number, before: number[] | null): number[] {
  const crowded = tones.length > 4 || tones.includes((root + 11) % 12)
  const needed = crowded ? tones.filter((tone) => tone !== root) : tones
  const costOf = (voices: readonly number[]) => {
    const [bottom = 0] = voices
    const top = voices.at(-1) ?? 0
    const moves = before ? voices.reduce((sum, note, i) => sum + Math.abs(note - (before[i] ?? 0)) ** 1.3, 0) : 0
    return moves + Math.abs((bottom + top) / 2 - (low + high) / 2) * 0.6 + Math.max(0, top - bottom - 14) * 2
  }
  let best: number[] = []
  let least = Number.POSITIVE_INFINITY
  const choose = (voices: number[], from: number): void => {
    if (voices.length < 4) {
      for (let note = from; note <= high; note++) if (needed.includes(note % 12)) choose([...voices, note], note + 2)
      return
    }
    if (!needed.every((tone) => voices.some((note) => note % 12 === tone))) return
    const cost = costOf(voices)
    if (cost >= least) return
    least = cost
    best = voices
  }
  choose([], low)
  return best
}
