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
])('from %s, %s is %s', (page, address, path) => expect(pathFrom(page, address)).toBe(path))

test('pictures and styles that name each other without end still make a page', () => {
  const many = (line: string) => utf8(line.repeat(20_000))
  const files = new Map([
    ['index.html', utf8('<link rel="stylesheet" href="a.css"><h1>Tea</h1>')],
    ['a.css', many('@import "b.css"; i{background:url(big.png)}')],
    ['b.css', many('@import "a.css"; @import "b.css"; @import ')],
    ['big.png', new Uint8Array(1_000_000)],
  ])
  expect(pageText(files, 'index.html').length).toBeLessThan(100_000_000)
})

test('what a page loads from its folder is written into it, and cannot break out of its place', () => {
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
