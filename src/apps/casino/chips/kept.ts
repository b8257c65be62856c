// How the casino keeps things on the device. Each change begins from what is stored, since another tab may play, too. What
// belongs together reaches the device whole: it is written down as one before it is written out, so an app that ends in the
// middle finishes it at its next reading.
import { readStored, readStoredJson, writeStored, writeStoredJson } from '#common/storage/storage.ts'

const PLAN = 'casino.writing.v1'

type Text = string | null

/** What the change under way has written. */
let staged: Map<string, Text> | null = null
/** What the browser would not keep, beside what it keeps instead: it holds as long as the page and that do. */
const unkept = new Map<string, { text: Text; instead: Text }>()

/** The key of an identity's entry; nobody is the guest. */
export const keyOf = (kind: string, identity: string): string => `casino.${kind}.v1:${identity || 'guest'}`

export function readKept(key: string): Text {
  if (staged?.has(key)) return staged.get(key) ?? null
  finishPlan()
  const stored = readStored(key)
  const own = unkept.get(key)
  return own?.instead === stored ? own.text : stored
}

/** The JSON that is kept, or null where there is none. The caller checks its shape. */
export function readKeptJson(key: string): unknown {
  try {
    return JSON.parse(readKept(key) ?? 'null')
  } catch {
    return null
  }
}

/** Keeps the text, or removes the key for null. */
export function writeKept(key: string, text: Text): void {
  together(() => staged?.set(key, text))
}

export const writeKeptJson = (key: string, value: unknown): void => writeKept(key, JSON.stringify(value))

/**
 * All that `change` writes is kept, or nothing of it: a bet leaves the chips and lies on its slip. When it throws, nothing was
 * written. It ends before it returns: what follows an `await` is a change of its own.
 */
export function together<Result>(change: () => Result): Result {
  if (staged) return change()
  const entries = new Map<string, Text>()
  staged = entries
  let result: Result
  try {
    result = change()
  } finally {
    staged = null
  }
  const changed = [...entries].filter(([key, text]) => readKept(key) !== text)
  if (changed.length > 1) writeStoredJson(PLAN, changed)
  for (const [key, text] of changed) write(key, text)
  if (changed.length > 1) writeStored(PLAN, null)
  return result
}

function write(key: string, text: Text): void {
  if (writeStored(key, text)) unkept.delete(key)
  else unkept.set(key, { text, instead: readStored(key) })
}

function finishPlan(): void {
  if (readStored(PLAN) === null) return
  const plan = readStoredJson(PLAN)
  for (const [key, text] of Array.isArray(plan) ? plan : []) write(String(key), text === null ? null : String(text))
  writeStored(PLAN, null)
}
