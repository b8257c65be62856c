/*
 * Checks that rows with misleading field names or 100,000 nested lists can be read and printed.
 */
import { expect, test } from 'vitest'
import { parseJson, printed } from './json.ts'

const DEEP = `${'['.repeat(100_000)}${']'.repeat(100_000)}`

test.each([
  '{"toString":1}',
  '{"valueOf":1,"toString":null}',
  '{"\\u0074oString":{}}',
  '{"__proto__":{"toString":1}}',
  DEEP,
  `{"a":${DEEP}}`,
])('the odd row %# can be read and printed without an error', (odd) => {
  const [row, next] = parseJson(`[${odd},{"name":"Ada"}]`) as unknown[]
  expect(next).toEqual({ name: 'Ada' })
  // Copies the row the way careless code does.
  const copy = Object.assign({}, row)
  // Object.assign would turn an own "__proto__" key into the copy's prototype, so the copy is
  // tried too.
  for (const value of [row, copy])
    expect(() => [String(value), Number(value), `${value}`, JSON.stringify(value)]).not.toThrow()
})

// String() would throw here: toString is no function, and the inherited valueOf returns the object
// itself.
test('an object that cannot be turned into text is printed as nothing', () => expect(printed({ toString: 1 })).toBe(''))
