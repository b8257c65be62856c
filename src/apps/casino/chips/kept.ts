// How the casino stores things on the device. Each change begins from what is stored, because another tab may be
// playing, too. Changes that belong together are first stored as one plan. If the app ends while it carries out the
// plan, the next `readKept` finishes it.
import { readStored, readStoredJson, writeStored, writeStoredJson } from '#common/storage/storage.ts'

const PLAN = 'casino.writing.v1'

type Text = string | null

/** The texts that the current change has written so far. */
let staged: Map<string, Text> | null = null
/**
 * New texts that the browser refused to store, each with the old text that is stored instead. `readKept` returns the
 * new text until the stored one changes or the page closes.
 */
const unkept = new Map<string, { text: Text; instead: Text }>()

/** The key of an identity's entry. An empty identity is the guest. */
export const keyOf = (kind: string, identity: string): string => `casino.${kind}.v1:${identity || 'guest'}`

export function readKept(key: string): Text {
  if (staged?.has(key)) return staged.get(key) ?? null
  finishPlan()
  const stored = readStored(key)
  const own = unkept.get(key)
  return own?.instead === stored ? own.text : stored
}

/** The stored JSON; null if there is none, or if it can't be read. The caller checks its shape. */
export function readKeptJson(key: string): unknown {
  try {
    return JSON.parse(readKept(key) ?? 'null')
  } catch {
    return null
  }
}

/** Stores the text. Null removes the key. */
export function writeKept(key: string, text: Text): void {
  together(() => staged?.set(key, text))
}

export const writeKeptJson = (key: string, value: unknown): void => writeKept(key, JSON.stringify(value))

/**
 * Stores either everything that `change` writes or nothing, so that nobody pays a stake without getting the slip. If
 * `change` throws, nothing is stored. A call inside another one is part of that one: only the outer call stores
 * anything. Don't make `change` async, because what follows an `await` would be stored on its own.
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
