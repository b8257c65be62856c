/** A member deep inside parsed JSON, or undefined where the way there ends: `pick(answer, 'value', 0, 'err')`. */
export function pick(json: unknown, ...path: readonly (string | number)[]): unknown {
  let at = json
  for (const key of path) {
    if (typeof at !== 'object' || at === null) return undefined
    at = (at as Record<string | number, unknown>)[key]
  }
  return at
}

/** Any value as text, as `String` makes it; "" for the records of strangers that make it fail. */
export function printed(value: unknown): string {
  try {
    return String(value ?? '')
  } catch {
    return ''
  }
}

/** The parsed text, or undefined when it is no JSON. */
export function parseJson(text: string): unknown {
  try {
    return JSON.parse(text)
  } catch {
    return undefined
  }
}

/** The rows of a list; none when it is no list. */
export const listIn = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
