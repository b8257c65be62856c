import { now } from '#common/clock.ts'

/** Keeps each answer for `ms`, and returns it to everybody who asks again in that time. A failure is not kept. */
export function answersFor<Value>(ms: number, read: (about: string) => Promise<Value>) {
  const asked = new Map<string, { readonly at: number; readonly answer: Promise<Value> }>()
  return {
    /** With `force`, this asks again even if an answer is kept. */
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
