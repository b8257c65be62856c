/*
 * Checks how a stranger's page becomes an SVG, mostly by looking at the text that `pageAsSvg`
 * returns. `snapshotPage` is tested only for a page that can't be read, and `drawnPage` for one
 * that ended the app.
 */
import { expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { drawnPage } from '#common/strangers-pictures/drawn-once.ts'
import { pageAsSvg, snapshotPage } from './snapshot.ts'

test("a stranger's page is drawn without running its scripts or opening it in a frame", () => {
  // The script in the page would set this to true, so it has to start as false.
  Object.assign(window, { ran: false })
  const svg = pageAsSvg('<p>Tea &amp; cake<br><SCRIPT>window.ran = true</SCRIPT><script src="x.js"></script>')
  expect(svg).toContain('Tea &amp; cake')
  expect(svg).not.toMatch(/script/i)
  expect([Reflect.get(window, 'ran'), document.querySelector('iframe')]).toEqual([false, null])
})

test('a page that cannot be read is reported as such', async () => {
  // A 404 makes `readPage` return null, which `snapshotPage` reports as a `Failure`.
  const end = answerRequests(async () => new Response('', { status: 404 }))
  await expect(snapshotPage('https://a.example/')).rejects.toThrow('page is not readable')
  end()
})

test('parts of a page that could stall the app are left out of its picture', () => {
  // Only style elements and attributes are rewritten, so `backdrop-filter:` becomes
  // `backdrop-filter-no:`, while the same word in the paragraph's text stays.
  const svg = pageAsSvg(
    `<style>p { color: red; backdrop-filter: blur(9px) }</style><p style="filter: blur(9px)">A filter: none</p>
    <svg><g id="a"/><use href="#a"/></svg><img src="data:image/svg+xml,x">`,
  )
  expect(svg).toContain('A filter: none')
  expect(svg).toContain('color: red')
  expect(svg).not.toMatch(/filter: blur|<use|image\/svg/)
})

test('a style that is one very long word does not stall the app', { timeout: 5_000 }, () => {
  // These 400,000 letters contain no colon. Without its limit, the search would read on to the end
  // of the word from each of the 100,000 matches.
  expect(pageAsSvg(`<style>${'mask'.repeat(100_000)}</style><p>Hi`)).toContain('Hi')
})

test('a page that has crashed the app once is not drawn again', async () => {
  let left: Record<string, string> = {}
  const end = () => {
    // Copies the storage in the middle of drawing. It is put back after the error, as a real crash
    // would have left it.
    left = { ...localStorage }
    throw new Error('The app ended.')
  }
  await drawnPage('<b>Stuck', end).catch(() => {})
  Object.assign(localStorage, left)
  expect(await drawnPage('<b>Stuck', pageAsSvg)).toBeNull()
})
