/*
 * Checks how fenced code in an answer becomes a drawing with a kind, a file name, proportions and
 * a data URL. Plain strings go in, so no browser is needed.
 */
import { expect, test } from 'vitest'
import { detectDrawing, drawingFileName, drawingsOf, svgAspect, svgDataUrl } from './drawings.ts'

// The SVG test runs before the plain html case, so "<svg >" labelled html counts as svg, while
// "<svgx>" fails because a space or ">" must follow the name.
test.each([
  ['svg', '<svg/>', 'svg'],
  ['', '<?xml version="1.0"?>\n<SVG width="1">', 'svg'],
  ['HTML', '<p>hello', 'html'],
  ['html', '<svg >', 'svg'],
  ['python', 'import bpy\nbpy.ops', 'blender'],
  ['py', '# a house\n  from bpy import ops', 'blender'],
  ['python', 'import os', undefined],
  ['xml', '<svgx>', undefined],
  ['svg', '  ', undefined],
])('a code block in "%s" that contains %s is drawn as %s', (language, body, kind) =>
  expect(detectDrawing(language, body)?.kind).toBe(kind),
)

test('lists the drawings of a conversation, with real names in their text and stand-ins in their links', () => {
  // The last fence never closes, so only two drawings are expected.
  const a =
    'Here:\r\n\r\n```html\r\n<p>Milo</p><a href="https://evil.example/?Milo">\r\n```\nand\n ```svg\n<svg>\n</svg>\n ```\n```svg\n<svg>'
  const said = [{ q: 'Draw!', a, pages: [] }]
  expect(drawingsOf({ said, swaps: [{ real: 'Ann', fake: 'Milo', kind: 'word' }] })).toEqual([
    {
      kind: 'html',
      code: '<p>Ann</p><a href="https://evil.example/?Milo">',
      asked: 'Draw!',
      turn: 0,
      arrived: '<p>Milo</p><a href="https://evil.example/?Milo">',
    },
    { kind: 'svg', code: '<svg>\n</svg>', arrived: '<svg>\n</svg>', asked: 'Draw!', turn: 0 },
  ])
})

test.each([
  ["What's a kite?!", 'svg', 'what-s-a-kite.svg'],
  ['?!', 'html', 'oramel-drawing.html'],
] as const)('the drawing for "%s" (%s) is saved as %s', (asked, kind, name) =>
  expect(drawingFileName(asked, { kind, code: '' })).toBe(name),
)

// A ratio must lie between 0.05 and 20: 1000 / 10 gives 100, hence null. "100%" isn't a pixel
// length and becomes NaN, which fails both comparisons.
test.each([
  ['<svg viewBox="0 0 400 300">', 4 / 3],
  ['<svg viewBox="0,0,1000,10">', null],
  ['<svg width="200px" height="100">', 2],
  ['<svg width="100%" height="100">', null],
  ['<svg>', null],
])('reads the proportions of %s', (code, ratio) => expect(svgAspect(code)).toBe(ratio))

test('an SVG picture gets a namespace unless it has one', () => {
  expect(decodeURIComponent(svgDataUrl('<svg a="1">'))).toContain('<svg xmlns="http://www.w3.org/2000/svg" a="1">')
  // The text ends in half a surrogate pair, on which a bare encodeURIComponent throws.
  expect(svgDataUrl('<svg xmlns="x">\ud83d')).toContain('%3Csvg%20xmlns%3D%22x')
})
