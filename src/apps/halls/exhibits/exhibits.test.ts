import { afterEach, beforeEach, expect, test } from 'vitest'
import { setHosts } from '#common/hosts.ts'
import { useRequest } from '#common/request.ts'
import { ExhibitRing, exhibitPlace } from './ring.ts'
import { createHallsSource } from './source.ts'

/**
 * Repeats one sign to the 64 characters that a picture reference needs.
 */
const id = (sign: string) => sign.repeat(64)
const READER = 'https://reader.example'
setHosts({ reader: READER, socialSite: 'https://social.example' })

/** The reader's answers by path, and what it was asked. */
let answers: Record<string, () => Response>
let asked: string[]
let putBack: () => void

beforeEach(() => {
  asked = []
  // The body is noted after the path, so a test can check what was sent, but the answer is looked
  // up by the path alone. A path without an answer gets a 404.
  putBack = useRequest(async (url, init) => {
    const path = url.replace(`${READER}/api/halls/`, '')
    asked.push(init?.body ? `${path} ${init.body}` : path)
    return answers[path]?.() ?? new Response('{}', { status: 404 })
  })
})
afterEach(() => putBack())

test('posts of the catalog are shown as pictures or texts, and memes only if they have a picture', async () => {
  // Values go by position. The capital "B" must come out in lower case. The outside address and
  // the ".0" ending are no references, so those rows become posts. The last two rows, without an
  // id and without columns, are dropped.
  const posts = [
    [id('a'), 'A picture', `b://${id('B')}`, 1_700_000_000, 'Lena', 'b', 'hexrel'],
    [id('c'), 'Words', 'https://elsewhere.example/x.png', 0, 'Kofi', null, 'morvik'],
    [id('d'), '', `${id('e')}.0`],
    [null, 'nobody'],
    'nonsense',
  ]
  // An empty caption is kept for a meme, whereas an empty text is left out of a post. "lost" is no
  // reference, so that meme disappears.
  const memes = [
    [id('f'), `${id('F')}_2`, '', 'Ada', 1_700_000_000],
    [id('1'), 'nothing', 'lost'],
  ]
  answers = { catalog: () => Response.json({ posts, memes }) }
  // Seconds become milliseconds, and a time of 0 gives no `when`. A post without an app is placed
  // in "Morvik".
  expect(await createHallsSource(() => {}).catalog()).toEqual([
    {
      id: id('a'),
      kind: 'picture',
      text: 'A picture',
      author: 'Lena',
      when: 1_700_000_000_000,
      imageUrls: [`${READER}/api/b/${id('b')}`],
      link: `https://social.example/#/post/${id('a')}`,
      from: 'Hexrel /b/',
    },
    {
      id: id('c'),
      kind: 'post',
      text: 'Words',
      author: 'Kofi',
      link: `https://social.example/#/post/${id('c')}`,
      from: 'Morvik',
    },
    { id: id('d'), kind: 'post', link: `https://social.example/#/post/${id('d')}`, from: 'Morvik' },
    {
      id: id('f'),
      kind: 'picture',
      text: '',
      author: 'Ada',
      when: 1_700_000_000_000,
      imageUrls: [`${READER}/api/content/${id('f')}_2`],
      link: `${READER}/api/content/${id('f')}_2`,
      from: 'the Skorvy Library',
    },
  ])
})

test('the catalog is read only once, and again after a failure or a report', async () => {
  // The answers read both variables at each request, so changing them later changes the next
  // reply.
  let status = 503
  let refused = false
  answers = {
    catalog: () => Response.json({ posts: [], memes: [] }, { status }),
    report: () => (refused ? Response.json({ error: 'Not now.' }, { status: 429 }) : Response.json({ ok: true })),
  }
  const source = createHallsSource(() => {})
  await expect(source.catalog()).rejects.toThrow('The network answered 503.')
  status = 200
  // Two calls at once share one request. Together with the failed one that makes two entries in
  // `asked`, not three.
  expect(await Promise.all([source.catalog(), source.catalog()])).toEqual([[], []])
  expect(asked).toEqual(['catalog', 'catalog'])
  refused = true
  const work = { id: id('a'), kind: 'picture' } as const
  expect(await source.report?.(work, 'Spam or a scam')).toEqual({ ok: false, error: 'Not now.' })
  await source.catalog()
  // The refused report is the only new entry: the catalog call after it was answered from memory.
  expect(asked.slice(2)).toEqual([`report {"id":"${id('a')}","why":"Spam or a scam"}`])
  refused = false
  expect(await source.report?.(work, 'Hateful')).toEqual({ ok: true })
  await source.catalog()
  // Had the accepted report not dropped the remembered catalog, the last entry would be the
  // report.
  expect(asked.at(-1)).toBe('catalog')
})

test('links open in the app, the page for headsets outside it', () => {
  const opened: unknown[] = []
  // Gathers the arguments of each call into one list, so the flag is checked along with the
  // address.
  const source = createHallsSource((...link) => opened.push(link))
  // A work without a link opens nothing, hence two entries for three calls.
  source.open?.({ id: 'a' })
  source.open?.({ id: 'a', link: 'https://a.example' })
  source.open?.({ id: 'vr', link: 'https://vr.example' })
  expect(opened).toEqual([
    ['https://a.example', false],
    ['https://vr.example', true],
  ])
})

test("only texts are taken as the janitor's lines", async () => {
  answers = { janitor: () => Response.json({ lines: ['a line', 3, null] }) }
  expect(await createHallsSource(() => {}).janitor?.()).toEqual(['a line'])
})

test('a frame shows the next work on the ring', () => {
  // The first eight hex digits give the place, and the rest of a longer id is ignored. An id too
  // short for that still gets a fixed place.
  expect([exhibitPlace('deadbeef99'), exhibitPlace('abc')]).toEqual([0xdeadbeef, 0x17e0f1a7])
  const works = ['c0000000', '40000000', '80000000', '40000000'].map((one, at) => ({ id: one, at }))
  // Five works go in and three remain: the empty id is dropped, and of the two at 40000000 the
  // first is kept.
  const ring = new ExhibitRing([...works, { id: '', at: 9 }])
  // A key on a work's place gives that work, and one just above it gives the next: 0x40000001
  // leads to 80000000. Past the last place, 0xc0000001 wraps round to 40000000.
  const keys = [0, 0x40000000, 0x40000001, 0xc0000000, 0xc0000001]
  expect([ring.size, ...keys.map((key) => ring.at(key)?.at)]).toEqual([3, 1, 1, 2, 0, 1])
  expect(new ExhibitRing([]).at(5)).toBeUndefined()
})
