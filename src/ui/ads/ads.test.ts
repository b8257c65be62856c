import { afterEach, expect, test } from 'vitest'
import { setHosts } from '#common/hosts.ts'
import { useRequest } from '#common/request.ts'
import { adContent, adLink, readAd } from './ads.ts'

const TXID = 'a'.repeat(64)
let putBack = () => {}
afterEach(() => putBack())

test.each([
  [{ showing: { alt: 'x' }, changesIn: 5 }, 15],
  [{ showing: null, changesIn: 3600 }, 600],
  [{ showing: null, changesIn: 'soon' }, 60],
  [{ error: 'no' }, 60],
])('after the answer %j, the next ad is asked for in %i seconds', async (answer, seconds) => {
  putBack = useRequest(async () => Response.json(answer))
  expect((await readAd('banner')).again).toBe(seconds)
})

test('if the ad cannot be read, none is shown for two minutes', async () => {
  putBack = useRequest(() => Promise.reject(new Error('no')))
  expect(await readAd('square')).toEqual({ ad: null, again: 120 })
})

test("an ad's page only runs where it cannot stall the app, and its references cannot name other paths of the reader", () => {
  setHosts({ reader: 'https://r.example', content: ['https://c.example'] })
  const piece = { html: `${TXID}_0`, image: `b://${TXID}`, alt: 'tea' }
  expect(adContent(piece, true)).toEqual({ kind: 'page', address: `https://c.example/content/${TXID}_0` })
  expect(adContent(piece, false)).toEqual({ kind: 'picture', address: `https://r.example/api/b/${TXID}` })
  expect(adContent({ ...piece, html: `${TXID}.0` }, true).kind).toBe('picture')
  expect(adContent({ image: 'b://../ads/go/x', alt: 'tea' }, true)).toEqual({ kind: 'text', text: 'tea' })
  expect([adLink({ txid: TXID }), adLink({ url: 'javascript:alert(1)' }), adLink({})]).toEqual([
    `https://r.example/api/ads/go/${TXID}`,
    null,
    null,
  ])
})
