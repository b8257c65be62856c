import { expect, test } from 'vitest'
import { fromUtf8 } from '#common/bytes.ts'
import { headingOf, writtenSite } from './written-page.ts'

test('what is typed becomes a page, and nothing in it becomes code', () => {
  const text = '\nAda & Bo\nTwo lines,\n<script>x</script>\n\n\nSee https://a.example/b?c=1&d=2.'
  const page = fromUtf8(writtenSite(text).get('index.html') ?? new Uint8Array())
  expect(headingOf(text)).toBe('Ada & Bo')
  expect(page.slice(page.indexOf('<h1>'))).toBe(
    [
      '<h1>Ada &amp; Bo</h1>',
      '<p>Two lines,\n&lt;script&gt;x&lt;/script&gt;</p>',
      '<p>See <a href="https://a.example/b?c=1&amp;d=2">https://a.example/b?c=1&amp;d=2</a>.</p>',
      '</body></html>',
    ].join('\n'),
  )
})
