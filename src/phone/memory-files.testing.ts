// Files for tests, which can be made to fail or lose power at any step.
import { now } from '#common/clock.ts'
import type { Files } from './files.ts'

interface MemoryFiles extends Files {
  /** The text of each file. Tests may read and change them directly. */
  readonly texts: Map<string, string>
  /** How many changes (writes, moves, removals) have been asked for so far. */
  changes(): number
  /** Makes one change fail, counted from now (1 is the next one); all others work. */
  failAt(change: number, error?: Error): void
  /**
   * Cuts the power at one change, counted from now (1 is the next one). The change does not happen, or writes only half
   * of the text, and every call fails until `powerOn`.
   */
  cutAt(change: number, how?: 'before' | 'half-written'): void
  powerOn(): void
}

export function memoryFiles(start: Record<string, string> = {}): MemoryFiles {
  const texts = new Map(Object.entries(start))
  const written = new Map<string, number>()
  let count = 0
  let failure: { at: number; error: Error } | null = null
  let cut: { at: number; half: boolean } | null = null

  const isDark = () => cut !== null && count >= cut.at
  const needPower = () => {
    if (isDark()) throw new Error('The power is off.')
  }
  const change = async (act: () => void, half?: () => void) => {
    needPower()
    count += 1
    if (isDark() && cut?.half) half?.()
    needPower()
    if (failure?.at === count) throw failure.error
    act()
  }
  const look = async <Result>(answer: () => Result) => {
    needPower()
    return answer()
  }

  return {
    texts,
    changes: () => count,
    failAt(at, error = new Error('The disk is full.')) {
      failure = { at: count + at, error }
    },
    cutAt(at, how = 'before') {
      cut = { at: count + at, half: how === 'half-written' }
    },
    powerOn() {
      cut = null
    },
    read: (name) => look(() => texts.get(name) ?? null),
    size: (name) => look(() => texts.get(name)?.length ?? null),
    writtenAt: (name) => look(() => (texts.has(name) ? (written.get(name) ?? 0) : null)),
    measure: (text) => text.length,
    list: () => look(() => [...texts.keys()]),
    write: (name, text) =>
      change(
        () => {
          texts.set(name, text)
          written.set(name, now())
        },
        () => {
          texts.set(name, text.slice(0, text.length / 2))
          written.set(name, now())
        },
      ),
    rename: (from, to) =>
      change(() => {
        const text = texts.get(from)
        if (text === undefined) throw new Error(`The file ${from} does not exist.`)
        texts.delete(from)
        texts.set(to, text)
        written.set(to, written.get(from) ?? 0)
        written.delete(from)
      }),
    remove: (name) => change(() => texts.delete(name)),
  }
}
