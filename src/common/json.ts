/** A member deep inside parsed JSON, or undefined where the way there ends: `pick(answer, 'value', 0, 'err')`. */
export function pick(json: unknown, ...path: readonly (string | number)[]): unknown {
  let at = json
  for (const key of path) {
    if (typeof at !== 'object' || at === null) return undefined
    at = (at as Record<string | number, unknown>)[key]
  }
  return at
}

/** Any value as text; "" if it has no readable one, or breaks `String` like some objects from strangers' pages. */
export function printed(value: unknown): string {
  try {
    const text = String(value ?? '')
    return text.startsWith('[object ') ? '' : text
  } catch {
    return ''
  }
}

/** Members with these names break `String`, `Number` and every text that includes the value. */
const ODD_NAMES = ['toString', 'valueOf', '__proto__']
/**
 * How many levels of nesting are kept. Thousands of them break `String`, too, and any code that goes through a record
 * level by level.
 */
const DEEPEST = 200

/** Removes from parsed JSON what no honest record has, so that one odd row from a stranger cannot break a list. */
function withoutTraps(json: unknown): unknown {
  let level = [json].filter(isObject)
  for (let depth = 0; level.length > 0; depth++) {
    const next: Members[] = []
    for (const one of level) {
      if (!Array.isArray(one))
        for (const name of ODD_NAMES) if (Object.hasOwn(one, name)) Reflect.deleteProperty(one, name)
      for (const key in one) {
        const value = one[key]
        if (!isObject(value)) continue
        if (depth < DEEPEST) next.push(value)
        else one[key] = null
      }
    }
    level = next
  }
  return json
}

type Members = Record<string, unknown>
const isObject = (value: unknown): value is Members => typeof value === 'object' && value !== null

/** The parsed text, or undefined if it is not JSON. */
export function parseJson(text: string): unknown {
  try {
    return withoutTraps(JSON.parse(text))
  } catch {
    return undefined
  }
}

/** The JSON of an answer from outside; throws if there is none. */
export const jsonOf = async (answer: Response): Promise<unknown> => withoutTraps(await answer.json())

/** The rows of a list; none if the value is not a list. */
export const listIn = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
