// @vitest-environment happy-dom
import { expect, test } from 'vitest'
import { utf8 } from '#common/bytes.ts'
import { pageText, pathFrom } from './site-text.ts'

// The simulated browser tries to load styles even for a document that is never shown.
Reflect.get(window, 'happyDOM').settings.handleDisabledFileLoadingAsSuccess = true

test.each([
  ['pages/tea.html', '../a%20b.css', 'a b.css'],
  ['index.html', './pages/', 'pages/'],
  ['index.html', '/', 'index.html'],
  ['index.html', '../../../etc/passwd', 'etc/passwd'],
  ['index.html', '//evil.example/a.css', null],
  ['index.html', 'javascript:alert(1)', null],
])('a link in the file %s to %s leads to the file %s', (page, address, path) =>
  expect(pathFrom(page, address)).toBe(path),
)

test('styles that import each other in circles do not make a page grow without end', () => {
  const many = (line: string) => utf8(line.repeat(20_000))
  const files = new Map([
    ['index.html', utf8('<link rel="stylesheet" href="a.css"><h1>Tea</h1>')],
    ['a.css', many('@import "b.css"; i{background:url(big.png)}')],
    ['b.css', many('@import "a.css"; @import "b.css"; @import ')],
    ['big.png', new Uint8Array(1_000_000)],
  ])
  expect(pageText(files, 'index.html').length).toBeLessThan(100_000_000)
})

test("a page's styles, scripts and pictures are written into it, and a script cannot end its own tag", () => {
  const files = {
    'index.html':
      '<link rel="stylesheet" href="a.css"><h1>Tea</h1><script src="a.js" defer></script><img src="p/a.png">',
    'a.css': '@import "b.css"; h1 { background: url(p/a.png) }',
    'b.css': '@import "a.css"; p { color: red }',
    'a.js': 'const end = "</script><script>alert(1)</script>"',
    'p/a.png': 'png',
  }
  const page = pageText(new Map(Object.entries(files).map(([path, text]) => [path, utf8(text)])), 'index.html')
  const shown = new DOMParser().parseFromString(page, 'text/html')
  expect(shown.querySelector('style')?.textContent).toMatch(
    /^ p \{ color: red \} h1 \{ background: url\("data:image\/png;base64,cG5n"\) \}/,
  )
  expect(shown.querySelectorAll('script')).toHaveLength(1)
  expect(shown.querySelector('img')?.getAttribute('src')).toBe('data:image/png;base64,cG5n')
})
