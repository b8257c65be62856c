import { afterAll, expect, test } from 'vitest'
import { hosts, setHosts } from '#common/hosts.ts'
import { inScript, intoHead, siteCsp, TOD_CSP } from './policies.ts'

const outside = { ...hosts }
afterAll(() => setHosts(outside))

test.each([
  ['\n<!DOCTYPE html><p>', '\n<!DOCTYPE html>+<p>'],
  // Any other blank already counts as text, so what follows is not a doctype.
  ['\uFEFF<!DOCTYPE html><p>', '+\uFEFF<!DOCTYPE html><p>'],
  [' <p>', '+ <p>'],
  ['<!-- <!doctype html> --><p>', '+<!-- <!doctype html> --><p>'],
  ['<!-- <b>Saved</b> -->\n<!----><!doctype html><p>', '<!-- <b>Saved</b> -->\n<!----><!doctype html>+<p>'],
  // These comments end sooner than they seem to, so that the script would run before our text.
  ...['<!--a-->', '<!--a--!>', '<!-->', '<!--->'].map((comment) => {
    const page = `${comment}<script>1</script>--><!doctype html>`
    return [page, `+${page}`]
  }),
  // A doctype ends at its first ">", whatever its quotes say.
  ['<!doctype html "><script>1</script>', '<!doctype html ">+<script>1</script>'],
])('our own head is put before anything that could run in the page %j', (page = '', expected = '') =>
  expect(intoHead(page, '+')).toBe(expected),
)

test('sites may read the chain and show inscriptions, but reach no other host', () => {
  setHosts({
    explorer: 'https://explorer.example',
    jungleBus: 'https://bus.example',
    ordinals: 'http://127.0.0.1:1/ordinals/api',
  })
  const ordinals = 'http://127.0.0.1:1/ordinals/'
  const widened = new Map([
    ['connect-src', `connect-src https://explorer.example https://bus.example ${ordinals}`],
    ['img-src', `img-src data: blob: ${ordinals}`],
    ['media-src', `media-src data: blob: ${ordinals}`],
  ])
  const expected = TOD_CSP.split('; ').map((rule) => widened.get(rule.split(' ')[0] ?? '') ?? rule)
  expect(siteCsp()).toBe(expected.join('; '))
})

test('text that is written into a script cannot end it', () => {
  const text = '</script><!--"\u2028'
  expect(inScript(text)).not.toMatch(/[<\u2028]/)
  expect(JSON.parse(inScript(text))).toBe(text)
})
