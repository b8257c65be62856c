/** A member deep inside parsed JSON, or undefined where the way there ends: `pick(answer, 'value', 0, 'err')`. */
export function pick(json: unknown, ...path: readonly (string | number)[]): unknown {
  let at = json
  for (const key of path) {
    if (typeof at !== 'object' || at === null) return undefined
    at = (at as Record<string | number, unknown>)[key]
  }
  return at
}

/** Any value as text, as `String` makes it; "" for what makes it fail, such as an object of a stranger's page. */
export function printed(value: unknown): string {
  try {
    const text = String(value ?? '')
    return text.startsWith('[object ') ? '' : text
  } catch {
    return ''
  }
}

/** Members of this name make `String`, `Number` and every text with the value in it fail. */
const ODD_NAMES = ['toString', 'valueOf', '__proto__']
/** What lies deeper makes the same fail, and everything that goes through a record from top to bottom. */
const DEEPEST = 200

/** Takes out of parsed JSON what no honest record has, so that one odd row of a stranger's breaks no list. */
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

/** The parsed text, or undefined when it is no JSON. */
export function parseJson(text: string): unknown {
  try {
    return withoutTraps(JSON.parse(text))
  } catch {
    return undefined
  }
}

/** The JSON of an answer from outside; it throws when there is none. */
export const jsonOf = async (answer: Response): Promise<unknown> => withoutTraps(await answer.json())

/** The rows of a list; none when it is no list. */
export const listIn = (value: unknown): unknown[] => (Array.isArray(value) ? value : [])
