import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { setHosts } from '#common/hosts.ts'
import { useRequest } from '#common/request.ts'
import { ZORTA_APP_ID } from '#ui/icons/districts.ts'
import { appActivity, appOfRecord } from './activity.ts'
import { adCycle, adPictureUrl, loadOasisAds } from './ads.ts'
import { oasisApps } from './apps.ts'
import { createOasisReader } from './reader.ts'

const READER = 'https://reader.example'
setHosts({ reader: READER, content: ['https://content.example'] })
const TXID = 'ab'.repeat(32)

/** The reader's answers by path, and what it was asked. */
let answers: Record<string, () => Response | Promise<Response>>
let asked: string[]
let putBack: () => void

beforeEach(() => {
  answers = {}
  asked = []
  // A path that a test doesn't list answers 503, so tests name just the requests that should
  // succeed or fail in a special way.
  putBack = useRequest(async (url, init) => {
    const path = url.replace(`${READER}/api/`, '')
    asked.push(path)
    const answer = answers[path]?.() ?? Response.json({}, { status: 503 })
    // An answer that never comes would hang the test. This promise rejects when the caller's
    // deadline aborts the signal, as a real request would.
    const late = new Promise<never>((_, reject) =>
      init?.signal?.addEventListener('abort', () => reject(init.signal?.reason)),
    )
    return Promise.race([answer, late])
  })
})
afterEach(() => {
  putBack()
  // One test switches to fake timers; without this, later tests would wait on a clock that stands
  // still.
  vi.useRealTimers()
})

test('activity is counted once, in the app where it belongs', () => {
  // The 99 posts in `byTag` are skipped, because posts are counted from `apps`. Morvik gets 3
  // likes and the 2 posts that name no app; "nobodys" belongs to no app.
  const byTag = new Map(Object.entries({ 'morvik-like': 3, 'morvik-post': 99, nobodys: 5 }))
  expect(appActivity({ byTag, apps: [{ app: 'Ploove', n: 4 }, { n: 2 }] })).toEqual({ morvik: 5, ploove: 4 })
  // "constructor" is a name that plain objects inherit, so a lookup without `Object.hasOwn` would
  // find something for it.
  const outside = [
    { app: 'Zorta', n: 7 },
    { app: 'twetch', n: 1 },
    { app: 'constructor', n: 1 },
  ]
  expect(appActivity({ outside })).toEqual({ [ZORTA_APP_ID]: 7, twetch: 1 })
  // With this list, Zorta's 7 from `outside` is dropped, giving 9 and not 16. Twetch still counts,
  // since its id doesn't begin with "app:". The id in capitals fails the pattern for apps on
  // chain.
  const outsideApps = [
    { app: ZORTA_APP_ID, n: 9 },
    { app: `app:${TXID.toUpperCase()}`, n: 3 },
  ]
  expect(appActivity({ outside, outsideApps })).toEqual({ [ZORTA_APP_ID]: 9, twetch: 1 })
  expect([appOfRecord('morvik-post', { app: 'Podcast' }), appOfRecord('morvik-bid'), appOfRecord('?')]).toEqual([
    'player',
    'market',
    null,
  ])
  // Converting this object to a string the usual way would throw, because its `toString` is not a
  // function.
  expect(appOfRecord('morvik-post', { app: { toString: 1 } })).toBe('morvik')
})

test('every app has a house in a district, except the launcher and the city itself', () => {
  const apps = ['oasis', 'launcher', 'wallet', `app:${TXID}`, 'weather'].map((id) => ({
    id,
    name: id,
    glyph: '',
    note: '',
  }))
  expect(oasisApps(apps).map(({ id, district }) => `${id.slice(0, 7)} ${district}`)).toEqual([
    'wallet money',
    'app:aba network',
    'weather explore',
  ])
})

// Taking the reader's address off the front of a longer host name leaves
// ".elsewhere.example/x.png", which has no leading slash and is refused. A path with two slashes
// is put behind the reader's address, so it stays on that host.
test.each([
  ['https://elsewhere.example/who-walks-by.png', null],
  [`${READER}/api/house/x.png`, `${READER}/api/house/x.png`],
  [`${READER}.elsewhere.example/x.png`, null],
  ['http://a.example/x.png', null],
  ['data:image/png;base64,AA==', 'data:image/png;base64,AA=='],
  ['data:text/html;base64,AA==', null],
  [`/api/content/${TXID}_0`, `${READER}/api/content/${TXID}_0`],
  ['/api/../secret', null],
  ['//elsewhere.example/x.png', `${READER}//elsewhere.example/x.png`],
  [`b://${TXID}`, `${READER}/api/b/${TXID}`],
  [` ord:${TXID.toUpperCase()}i3 `, `https://content.example/content/${TXID}_3`],
  [`${TXID}.1`, `https://content.example/content/${TXID}_1`],
  ['nothing', null],
])('the picture of an ad is loaded only from known places: %s', (image, url) => expect(adPictureUrl(image)).toBe(url))

test('ads that somebody booked are shown twice as often as those of the house', async () => {
  // The billboard has no answer here, and its 503 must not spoil the other ads. House ad 8 is
  // dropped because "?" yields no picture.
  answers = {
    'ads/current/square': () =>
      Response.json({ showing: { txid: 'one', image: `b://${TXID}`, url: 'javascript:1', alt: 'x'.repeat(100) } }),
    'ads/current/banner': () => Response.json({ showing: null }),
    'house-ads': () =>
      Response.json({
        ads: [
          { id: 7, image: '/a.png', url: 'https://a.example' },
          { id: 8, image: '?' },
        ],
      }),
  }
  const booked = {
    key: 'ad:one',
    image: `${READER}/api/b/${TXID}`,
    url: null,
    alt: 'x'.repeat(80),
    booked: true,
    shape: 'square',
  }
  const house = { key: 'house:7', image: `${READER}/a.png`, url: 'https://a.example', alt: '', booked: false }
  expect(await loadOasisAds()).toEqual([booked, house, booked])
  const a = { key: 'a' }
  const h = { key: 'h' }
  // An ad in both lists counts as booked, so `a` doesn't take a third turn.
  expect(adCycle([a], [a, h])).toEqual([a, h, a])
})

test('activity is read only once, and again after a failure', async () => {
  const host = createOasisReader()
  // Both requests fail, so the empty answer is not kept.
  expect(await host.busy()).toEqual({})
  answers = { network: () => Response.json({ apps: [{ app: 'vote', n: 3 }] }) }
  expect([await host.busy(), await host.busy()]).toEqual([{ vote: 3 }, { vote: 3 }])
  // Two readings of two requests each. The status request still fails in the second reading, but
  // one success is enough to keep the result, so the third call asks nothing.
  expect(asked).toHaveLength(4)
})

test('the first reading of records only finds the newest one, and the next one brings what is new', async () => {
  const rows =
    (...ids: unknown[]) =>
    () =>
      Response.json({ records: ids.map((id) => ({ id, tag: 'morvik-like', record: { post: 'p' } })) })
  answers = {
    'quelvistor/records?limit=1': rows(500),
    'quelvistor/records?after=500&limit=50': rows(499, 501, '600', 502),
  }
  const host = createOasisReader()
  expect(await host.records()).toEqual({ latest: 500, records: [] })
  const { latest, records } = await host.records(500)
  // 499 is not newer than 500, and the id "600" is text, so neither may move `latest`.
  expect([latest, records[0]]).toEqual([502, { id: 501, tag: 'morvik-like', record: { post: 'p' } }])
  await expect(host.records(502)).rejects.toThrow('The network answered 503.')
})

test('a level of the map is kept for five minutes, but a failure is not kept', async () => {
  vi.useFakeTimers()
  const host = createOasisReader()
  answers = { 'sumaris?at=': () => Response.json({ nodes: [{ id: 1, label: 'Posts', n: 3 }, 'odd'], links: [[0, 1]] }) }
  const root = await host.level('')
  expect(root).toMatchObject({ at: '', title: 'Every kind of thing', more: 0, trail: [], links: [[0, 1]] })
  // The broken entry keeps its place as a node without a label; removing it would shift the
  // indexes that `links` uses.
  expect(root.nodes).toEqual([{ id: '1', label: 'Posts', n: 3 }, { id: '' }])
  await host.level('')
  // A level is kept while its age is below 300,000 ms, so at exactly that age it is read again.
  vi.advanceTimersByTime(300_000)
  await host.level('')
  expect(asked).toHaveLength(2)

  const failures: [string, () => Response | Promise<Response>, string][] = [
    ['gone', () => Response.json({}, { status: 404 }), 'Nothing is there now.'],
    ['down', () => Response.json({}, { status: 500 }), 'The network answered 500.'],
    ['odd', () => Response.json({ nodes: 3 }), 'The network sent something that is not a map.'],
    ['slow', () => new Promise(() => {}), 'The network did not answer in time.'],
  ]
  for (const [at, answer, says] of failures) {
    answers[`sumaris?at=${at}`] = answer
    // The expectation is attached before the clock moves; otherwise the rejection would arrive
    // with nobody handling it. Advancing 15 seconds reaches the deadline that ends the "slow"
    // case.
    const told = expect(host.level(at)).rejects.toThrow(says)
    await vi.advanceTimersByTimeAsync(15_000)
    await told
  }
  // The 404 for this path was forgotten, so the same reader asks again. Without a title in the
  // answer, the path serves as one.
  answers['sumaris?at=gone'] = () => Response.json({ nodes: [] })
  expect((await host.level('gone')).title).toBe('gone')
})
