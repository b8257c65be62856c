// Checks that an answer has its documented form: only fields that the documentation names, each of the documented type.

const kindOf = (value: unknown): string => (Array.isArray(value) ? 'list' : value === null ? 'null' : typeof value)

const isRecord = (value: unknown): value is Record<string, unknown> => kindOf(value) === 'object'

/** Stands in the documentation for field names that are data, such as a token's address or a coin's id. */
export const ANY_NAME = '*'

/**
 * Everything that differs from the documentation, each with its place: "result.0.height: text, documented as number".
 */
export function otherThan(documented: unknown, given: unknown, at = 'answer'): string[] {
  if (given === null || documented === null) return []
  if (kindOf(given) !== kindOf(documented)) return [`${at}: ${kindOf(given)}, documented as ${kindOf(documented)}`]
  if (Array.isArray(given) && Array.isArray(documented)) {
    // Rows may differ in form, but each must match a documented one.
    if (documented.length === 0) return []
    return given.flatMap((row, place) => {
      const each = documented.map((one) => otherThan(one, row, `${at}.${place}`))
      return each.some(({ length }) => length === 0) ? [] : (each[0] ?? [])
    })
  }
  if (!isRecord(given) || !isRecord(documented)) return []
  return Object.entries(given).flatMap(([name, value]) => {
    const field = documented[name] ?? documented[ANY_NAME]
    if (field === undefined && !(name in documented)) return [`${at}.${name}: not documented`]
    return otherThan(field ?? null, value, `${at}.${name}`)
  })
}
