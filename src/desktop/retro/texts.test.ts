/*
 * Pins the exact texts of the text-mode display, where a change of one character would shift a
 * column, and the words that are typed to reach its extras. The expected values are written out in
 * full, so any change to padding, caps or the hash shows up here.
 */
import { expect, test } from 'vitest'
import { isRetroCode } from './mode.ts'
import { isPartnerWord, matchedEnding } from './partner-word.ts'
import { coreTexts, hex10, memoryText, type RetroWindow, retroWindowCode, statusText, windowLines } from './texts.ts'

const stats = {
  now: new Date(2026, 0, 4, 7, 8, 9),
  fps: 120,
  busy: 7,
  key: 'ENTER',
  keys: 12,
  clicks: 3,
  used: 255,
  limit: 4096,
}

// The empty id leaves the hash at its seed: 0x100000 + 0x3A6A68 = 0x4A6A68. Ids 1 and 2 differ by
// one character code, hence neighbouring codes.
test.each([
  [1, '92E339'],
  [2, '92E33A'],
  [12, 'E98519'],
  ['', '4A6A68'],
])('window %s has the code %s', (id, code) => expect(retroWindowCode(id)).toBe(code))

// 120 frames are capped at 99, free memory is 4096 − 255 = 3841 = F01 in hexadecimal, and twelve
// cores are cut to eight.
test('the numbers of the retro mode have columns of a fixed width', () => {
  expect(hex10(-5)).toBe('0000000000')
  expect(statusText(stats)).toBe('Sun 01/04 07:08:09 FPS:99 Mem:0000000F01 CPU')
  expect(coreTexts(7, 12)).toEqual([' 7', ' 0', ' 0', ' 0', ' 0', ' 0', ' 0', ' 0'])
  expect(memoryText(stats, 10)).toBe('00000000FF/0000001000          12           3          10')
})

test('the table lists the eight frontmost windows with their size in characters', () => {
  const wins = Array.from(
    { length: 10 },
    (_, i): RetroWindow => ({ id: i + 1, title: `Window ${i}`, z: i, min: i === 9, max: i === 8, w: 330, h: 10 }),
  )
  // Window 9 has the highest `z`, yet "put away" wins over "in front". Its 330 pixels give 20 − 2
  // = 18 columns, and its 10 pixels are raised to 1 row. Window 8 fills the screen: 1280 / 16 − 2
  // = 78 columns, and 750 / 16, rounded down, − 2 = 44 rows.
  const lines = windowLines(wins, { width: 1280, height: 800 })
  expect(lines).toHaveLength(8)
  expect(lines[0]).toMatch(/^ {2}Window 9 {11}#00[0-9A-F]{6} {10}18x1 put away$/)
  expect(lines[1]).toMatch(/ 78x44 full size$/)
  expect(windowLines([], { width: 1280, height: 800 })).toEqual([])
})

test.each([
  ['512x342', true, false],
  [' 512 X 342', true, false],
  [' QuillsOnBard ', false, true],
  ['quills onbard', false, false],
])('"%s" is the code for the retro mode: %s, and the word of the partner: %s', (text, isCode, isWord) => {
  expect(isRetroCode(text)).toBe(isCode)
  expect(isPartnerWord(text)).toBe(isWord)
})

test('after a wrong letter, the end of what was typed still counts if the word begins with it', () => {
  expect(matchedEnding('quiq')).toBe('q')
  expect(matchedEnding('quix')).toBe('')
  expect(matchedEnding('quillsonbard')).toBe('quillsonbard')
})
