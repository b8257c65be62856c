// @vitest-environment happy-dom
import { afterEach, expect, test, vi } from 'vitest'
import { isLight } from './svg-weight.ts'

// Browsers can loop over an element's styles. With this line, the test's page can do that, too.
Object.defineProperty(CSSStyleDeclaration.prototype, Symbol.iterator, { value: Array.prototype[Symbol.iterator] })

afterEach(() => vi.restoreAllMocks())

test('a drawing that takes too long to check counts as heavy', () => {
  document.body.innerHTML = '<svg width="8" height="8"><g><rect width="8" height="8"/></g></svg>'
  const drawing = document.querySelector('svg')
  if (!drawing) throw new Error('There is no drawing.')
  expect(isLight(drawing, 1_200)).toBe(true)
  let time = 0
  vi.spyOn(performance, 'now').mockImplementation(() => (time += 1_500))
  expect(isLight(drawing, 1_200)).toBe(false)
})

test.each([
  ['circle r="150000"', true],
  ['circle r="200000"', false],
  ['ellipse rx="200000"', false],
  ['circle r="100%"', true],
  ['circle r="90000%"', false],
  ['circle r="2000in"', false],
  ['circle r="50em"', false],
  ['circle r="calc(200000px)"', false],
  ['circle d="" r="200000"', false],
])('a dashed <%s> is light: %s', (part, answer) => {
  document.body.innerHTML = `<svg><${part} stroke-dasharray="1"/></svg>`
  const drawing = document.querySelector('svg')
  expect(drawing && isLight(drawing, 1_200)).toBe(answer)
})
