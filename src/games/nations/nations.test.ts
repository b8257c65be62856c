/*
 * Checks how records of flags and nations are cut down to what is valid, which colours stand in
 * for missing ones, and how long the list of nations is reused. The tests of shapes and drawing
 * are plain calls. The last test answers requests itself, and `putBack` undoes that after the
 * test, even when an expectation fails.
 */
import { afterEach, expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { readAs } from '#common/shape.ts'
import { flagDataUrl, flagSvg } from './flag.ts'
import { FlagShape, NationShape, nationColor } from './nation.ts'
import { fetchNations } from './nations.ts'

let putBack = () => {}
afterEach(() => putBack())

// "red" is no hex colour, so `h3` is left with two of its three colours and the whole flag is
// refused. A surplus colour is only cut off, and an unknown emblem takes its colour with it.
// "constructor" exists on every plain object, so a lookup that followed inherited keys would
// wrongly accept it.
test.each([
  [{ field: 'h3', colors: ['#111111', '#222222', 'red'] }, null],
  [
    { field: 'v2', colors: ['#ABCDEF', '#222222', '#333333'] },
    { field: 'v2', colors: ['#abcdef', '#222222'] },
  ],
  [
    { field: 'plain', colors: ['#111111'], emblem: 'moon' },
    { field: 'plain', colors: ['#111111'], emblem: 'moon', emblemColor: '#ffffff' },
  ],
  [
    { field: 'plain', colors: ['#111111'], emblem: 'skull', emblemColor: '#222222' },
    { field: 'plain', colors: ['#111111'] },
  ],
  [{ field: 'constructor', colors: ['#111111'] }, null],
])('only what is valid is read of the flag %o', (given, read) => expect(readAs(FlagShape, given)).toEqual(read))

test('only what is valid is read of a nation, and one without a proper name is refused', () => {
  const read = (fields: object) => readAs(NationShape, { name: 'Ash', ...fields })
  // Without the two invisible characters and the blank only "A" is left, below the minimum of two.
  expect(read({ name: '\u202e A\u0007' })).toBeNull()
  // Turning this object into text throws in plain JavaScript; the reader has to answer null
  // instead.
  expect(read({ name: { toString: 1 } })).toBeNull()
  // The leading blank makes the capital fail its pattern, since plots are not trimmed as names
  // are.
  expect(read({ name: 'x'.repeat(50), motto: '  ', capital: ' 170.5', color: '#ABCDEF' })).toEqual({
    name: 'x'.repeat(40),
    motto: null,
    flag: null,
    capital: null,
    color: '#abcdef',
    mode: 'peace',
  })
  expect(read({ capital: '0170.5' })?.capital).toBe('0170.5')
})

test('a nation without a colour takes one of its flag', () => {
  const flag = readAs(FlagShape, { field: 'h2', colors: ['#ffffff', '#c8102e'] })
  expect(nationColor({ color: null, flag })).toBe('#c8102e')
  expect(nationColor({ color: null, flag: null })).toBe('#9aa0a6')
})

test('a flag is drawn even if colours are missing, and its title cannot contain markup', () => {
  expect(flagSvg({ field: 'h3', colors: ['#111111'] })).toContain('#6b6478')
  const moon = flagSvg(
    { field: 'hoist', colors: ['#111111', '#222222', '#333333'], emblem: 'moon' },
    { title: '"><b>&' },
  )
  expect(moon).toContain('<title>&quot;&gt;&lt;b&gt;&amp;</title>')
  // Index 1 is the second circle of the drawing, expected in the third colour of the cloth.
  expect(moon.match(/<circle[^>]+>/g)?.[1]).toContain('#333333')
  expect(decodeURIComponent(flagDataUrl(null))).toContain('width="60" height="40"')
})

test('the list of nations is kept for a while, but is asked for again after a failure', async () => {
  // Without `lands`, each of the two seats counts as one plot.
  const row = { addr: '1a', nation: { name: 'Ash' }, seats: [12, 40] }
  const answers = [
    Response.json({ error: 'Resting.' }, { status: 403 }),
    Response.json({
      nations: [
        row,
        { nation: { name: 'A' } },
        {
          ...row,
          lands: [
            [12, 0],
            [9, 2],
          ],
        },
      ],
    }),
  ]
  // Answers are used up in order, and later requests get an empty list, which shows whether a call
  // reached the network.
  putBack = answerRequests(async () => answers.shift() ?? Response.json({ nations: [] }))
  await expect(fetchNations()).rejects.toThrow('Resting.')
  const nations = await fetchNations()
  expect(nations.map(({ lands }) => lands)).toEqual([
    [
      [12, 1],
      [40, 1],
    ],
    [[9, 2]],
  ])
  // The same array comes back, so no request was made; forcing one then yields the empty list.
  expect(await fetchNations()).toBe(nations)
  expect(await fetchNations(true)).toEqual([])
})
