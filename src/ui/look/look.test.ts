// @vitest-environment happy-dom
import { beforeEach, expect, test } from 'vitest'
import { writeStoredJson } from '#common/storage/storage.ts'
import { applyLook, wallpaperCss } from './apply-look.ts'
import { ACCENT_COLORS, legibleAccent } from './colors.ts'
import { DEFAULT_LOOK, loadLook, normalizeLook, saveLook } from './look.ts'

beforeEach(() => localStorage.clear())

const BAD = 'https://a.test/x")'

test.each([
  ['nothing', null, {}],
  ['a dim above the limit', { dim: 1.5 }, { dim: 0.8 }],
  ['a dim that is not a number', { dim: 'abc' }, {}],
  ['repeated and unknown things', { things: ['clock', 'clock', 'radio', 'coin'] }, { things: ['clock', 'coin'] }],
  ['an accent too dark to read', { accent: '#000000' }, { accent: '#979797' }],
  ['an address that would end the style', { wall: { kind: 'held', url: BAD }, vyk: { url: BAD } }, {}],
  ['a kept picture without its time', { wall: { kind: 'picture' } }, { wall: { kind: 'picture', v: 1 } }],
  ['an unknown size', { scale: 1.3, icons: 'huge' }, {}],
  ['switches that are not booleans', { glass: 1, sounds: 'on', legend: 0 }, {}],
])('a stored look with bad values is made valid: %s', (_, look, changed) => {
  expect(normalizeLook(look)).toEqual({ ...DEFAULT_LOOK, ...changed })
})

test('the square corners of an old look become round, but the user can choose them again', () => {
  writeStoredJson('quenrix.look', { corners: 'square' })
  expect(loadLook().corners).toBe('round')
  saveLook({ ...loadLook(), corners: 'square' })
  expect(loadLook().corners).toBe('square')
})

test('accent colours that can be read stay as they are, and darker ones are lightened', () => {
  for (const { hex } of ACCENT_COLORS) expect(legibleAccent(hex)).toBe(hex)
  const colors = ['#ff0000', '#0000ff', '123456', '#abc', 'red', '#ABCDEF']
  expect(colors.map(legibleAccent)).toEqual(['#ff6666', '#8989ff', '#8294a6', '#a984e8', '#a984e8', '#abcdef'])
})

test('the page keeps the last look, even if the picture of an earlier one arrives late', async () => {
  const { style } = document.documentElement
  applyLook({ ...DEFAULT_LOOK, theme: 'forest', accent: '#e8c15a', wall: { kind: 'picture', v: 5 } })
  expect([style.getPropertyValue('--ground'), style.getPropertyValue('--accent-rgb')]).toEqual([
    '#0d1512',
    '232, 193, 90',
  ])
  applyLook({ ...DEFAULT_LOOK, wall: { kind: 'color', color: '#102030' } })
  await new Promise(setImmediate)
  expect(style.getPropertyValue('--wall')).toBe('#102030')
  expect([style.getPropertyValue('--ground'), style.getPropertyValue('--copper')]).toEqual(['', ''])
})

test('the dim darkens a wallpaper that the user chose, but not the default one', () => {
  const dark = { ...DEFAULT_LOOK, dim: 0.5 }
  expect(wallpaperCss(dark, null)).toBe('')
  expect(wallpaperCss({ ...dark, wall: { kind: 'preset', id: 'plain' } }, null)).toMatch(/0\.50\).*, var\(--desk/)
  expect(wallpaperCss({ ...dark, fit: 'tile', wall: { kind: 'picture', v: 1 } }, 'blob:x')).toContain(
    'url("blob:x") left top',
  )
})
