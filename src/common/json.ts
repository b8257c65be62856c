/**
 * Returns a value from deep inside parsed JSON: `pick(answer, 'value', 0, 'err')`. Returns undefined if any step of the
 * path is missing.
 */
export function pick(json: unknown, ...path: readonly (string | number)[]): unknown {
  let at = json
  for (const key of path) {
    if (typeof at !== 'object' || at === null) return undefined
    at = (at as Record<string | number, unknown>)[key]
  }
  return at
}

/**
 * Returns any value as text. Returns "" if the value has no readable text, or if `String` fails, as it does for some
 * objects that strangers' pages send.
 */
export function printed(value: unknown): string {
  try {
    const text = String(value ?? '')
    return text.startsWith('[object ') ? '' : text
  } catch {
    return ''
  }
}

/** Members with these names are removed, because they can make `String` and `Number` fail. */
const ODD_NAMES = ['toString', 'valueOf', '__proto__']
/**
 * The deepest nesting that is kept. `String` would fail on a stranger's list with thousands of levels, and so would any
 * function that calls itself for each level.
 */
const DEEPEST = 200

/** Makes parsed JSON from strangers safe to use: removes members and nesting that could make the app fail. */
function withoutTraps(json: unknown): unknown {
  let level = [json].filter(isObject)
  for (let depth = 0; level.length > 0; depth++) {
    const next: Members[] = []
    for (const one of level) {
      if (!Array.isArray(one))
        for (const name of ODD_NAMES) if (Object.hasOwn(one, name)) Reflect.deleteProperty(one, name)
      // With `for … in`, a list of some hundred thousand numbers takes a phone a second.
      for (const key of Array.isArray(one) ? one.keys() : Object.keys(one)) {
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
