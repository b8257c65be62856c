import { expect, test } from 'vitest'
import { useRequest as answerRequests } from '#common/request.ts'
import { pageAsSvg, snapshotPage } from './snapshot.ts'

test("a stranger's page is drawn from its text: none of its scripts runs, and no frame opens it", () => {
  Object.assign(window, { ran: false })
  const svg = pageAsSvg('<p>Tea &amp; cake<br><SCRIPT>window.ran = true</SCRIPT><script src="x.js"></script>')
  expect(svg).toContain('Tea &amp; cake')
  expect(svg).not.toMatch(/script/i)
  expect([Reflect.get(window, 'ran'), document.querySelector('iframe')]).toEqual([false, null])
})

test('a page that cannot be had says so', async () => {
  const end = answerRequests(async () => new Response('', { status: 404 }))
  await expect(snapshotPage('https://a.example/')).rejects.toThrow('page is not readable')
  end()
})
