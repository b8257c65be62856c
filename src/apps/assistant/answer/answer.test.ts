/*
 * Checks the answer readers from the small parts up to the whole. Block cases compare full
 * structures from `blocksOf`, while mark cases go through `told`, which flattens nested marks into
 * a short string. The later tests render `AnswerView` to an HTML string, so no browser is needed,
 * and then send very long texts through the same path and through the drawing helpers.
 */
import { createElement } from 'react'
import { renderToStaticMarkup } from 'react-dom/server'
import { expect, test } from 'vitest'
import { chunksOf, stripToolBlocks } from '../core/chunks.ts'
import { detectDrawing, svgAspect, svgDataUrl } from '../core/drawings.ts'
import { AnswerView } from './answer-view.tsx'
import { type Block, blocksOf } from './blocks.ts'
import { type Mark, marksOf } from './marks.ts'

const item = (text: string, deep = false) => ({ text, deep })

// A table row takes the width of its head: "| 1 |" is filled up to two cells, and "1 | 2 | 3"
// loses its third. Four hash signs give level 3, the deepest level.
test.each<[string, Block[]]>([
  [
    '# One\n#### Four\n#Five',
    [
      { kind: 'heading', level: 1, text: 'One' },
      { kind: 'heading', level: 3, text: 'Four' },
      { kind: 'paragraph', text: '#Five' },
    ],
  ],
  ['- - -', [{ kind: 'rule' }]],
  [
    '> a\n>b\nc',
    [
      { kind: 'quote', text: 'a\nb' },
      { kind: 'paragraph', text: 'c' },
    ],
  ],
  [
    '| a | b |\n|:--|--:|\n| 1 |\n1 | 2 | 3\nx',
    [
      {
        kind: 'table',
        head: ['a', 'b'],
        rows: [
          ['1', ''],
          ['1', '2'],
        ],
      },
      { kind: 'paragraph', text: 'x' },
    ],
  ],
  [
    '3. a\n   more\n   - b\n4) c\nd',
    [
      { kind: 'list', start: 3, items: [item('a more'), item('b', true), item('c')] },
      { kind: 'paragraph', text: 'd' },
    ],
  ],
  [
    'Write:\n* a',
    [
      { kind: 'paragraph', text: 'Write:' },
      { kind: 'list', start: null, items: [item('a')] },
    ],
  ],
  ['a | b\nc', [{ kind: 'paragraph', text: 'a | b\nc' }]],
])('reads the blocks of %j', (text, blocks) => expect(blocksOf(text)).toEqual(blocks))

/** Writes marks in a short form: *bold*, /italic/, {code}, ^page, <address|label>. */
const told = (marks: readonly Mark[]): string =>
  marks
    .map((mark) => {
      if (mark.kind === 'text') return mark.text
      if (mark.kind === 'code') return `{${mark.text}}`
      if (mark.kind === 'cite') return `^${mark.page}`
      // Past the three returns above, a mark has marks inside it, so the recursion is done once
      // for links, bold and italic.
      const inside = told(mark.inside)
      if (mark.kind === 'link') return `<${mark.address}|${inside}>`
      return mark.kind === 'bold' ? `*${inside}*` : `/${inside}/`
    })
    .join('')

// Each line is read with two pages, so [2] becomes a citation and [3] stays text. An address that
// is refused leaves its whole match in the text.
test.each([
  ['**a _b_** and `**c**`', '*a /b/* and {**c**}'],
  ['snake_case_name and 2 * 3 * 4', 'snake_case_name and 2 / 3 / 4'],
  ['one [1] two [2] three [3]', 'one ^1 two ^2 three [3]'],
  ['[2](https://a.example/x)', '<https://a.example/x|2>'],
  ['[x](javascript:alert(1)) [y](ftp://a.example)', '[x](javascript:alert(1)) [y](ftp://a.example)'],
  ['see https://a.example/x.', 'see <https://a.example/x|https://a.example/x>.'],
  ['[x](https://a.example/"onclick=1)', '[x](https://a.example/"onclick=1)'],
])('reads the marks in "%s"', (line, marks) => expect(told(marksOf(line, 2))).toBe(marks))

test('an answer is split at blank lines and code blocks, even if the last code block is still open', () => {
  expect(chunksOf('a\nb\n\n\nc\n```svg\n<svg>\n\n```\nd\n ```py\nx')).toEqual([
    { text: 'a\nb' },
    { text: 'c' },
    { fence: { language: 'svg', body: '<svg>\n', closed: true } },
    { text: 'd' },
    { fence: { language: 'py', body: 'x', closed: false } },
  ])
})

/**
 * `block` returns null, so each fence falls back to an ordinary `CodeBlock`.
 */
const drawn = (text: string) =>
  renderToStaticMarkup(
    createElement(AnswerView, { text, swaps: [], streaming: false, pages: 0, onCite: () => {}, block: () => null }),
  )

test('quotes inside each other are drawn at most eleven deep', () => {
  // Depths 0 to 10 each draw one quote, which makes eleven; the other 4,989 signs stay as text in
  // the innermost one.
  expect(drawn(`${'>'.repeat(5000)} deep`).match(/<blockquote>/g)).toHaveLength(11)
})

// Each of these answers once kept the app busy for half a minute.
test.each([
  ['a fence', `\`\`\`${' '.repeat(200_000)}%`],
  ['fences', '```use\n'.repeat(30_000)],
  ['a table', `a|b\n--|--${' '.repeat(200_000)}x`],
  ['pictures', '<svg viewBox="'.repeat(15_000)],
])('an answer that was written to freeze the app is drawn without delay: %s', (_, text) => {
  expect(drawn(text).length).toBeGreaterThan(text.length / 2)
  // Every text is passed off as an SVG, whatever it holds, and none has a readable aspect.
  expect([stripToolBlocks(text).length > 0, detectDrawing('svg', text)?.kind, svgAspect(text)]).toEqual([
    true,
    'svg',
    null,
  ])
  expect(svgDataUrl(text)).toBeTruthy()
})
