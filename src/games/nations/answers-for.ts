import { now } from '#common/clock.ts'

/** Reads once in a while: whoever asks again within `ms` gets the same answer, but never a failure. */
export function answersFor<Value>(ms: number, read: (about: string) => Promise<Value>) {
  const asked = new Map<string, { readonly at: number; readonly answer: Promise<Value> }>()
  return {
    /** `force` asks anew. */
    get(about: string, force: boolean): Promise<Value> {
      const before = asked.get(about)
      if (before && !force && now() - before.at < ms) return before.answer
      const entry = { at: now(), answer: read(about) }
      asked.set(about, entry)
      entry.answer.catch(() => {
        if (asked.get(about) === entry) asked.delete(about)
      })
      return entry.answer
    },
    forget: (about: string): void => void asked.delete(about),
  }
}
