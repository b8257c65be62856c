/*
 * Checks the search, the directory of places, the reading of name targets and the fee of a claim,
 * with made-up answers instead of the network. A test that needs answers swaps in its own request
 * function and keeps the returned undo in `putBack`, which runs after each test.
 */
import '../../../test/page-in-node.ts'
import { afterEach, expect, test } from 'vitest'
import { APPS } from '#apps/apps.ts'
import { useRequest } from '#common/request.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { readClaim } from './claim.ts'
import { search, targetOf } from './find.ts'
import { places } from './places.ts'

let putBack = () => {}
afterEach(() => putBack())

/**
 * The keys are the first word after `/api/` in an address. There is no `wiki` entry, so the pages
 * get a 503 and have to count as empty.
 */
const ANSWERS: Record<string, unknown> = {
  names: { names: [{ name: 'tea.vyk', target: 'app:MAP' }, { name: 'sun.vyk' }] },
  memes: { memes: [{ txid: 'a', title: 'Pot', tags: ['tea'] }] },
  feed: { posts: [{ txid: 'b'.repeat(64), body: 'Tea at five' }] },
}

test('one word finds names, pictures and posts, even if another source fails', async () => {
  putBack = useRequest(async (address) => {
    const answer = ANSWERS[/\/api\/(\w+)/.exec(address)?.[1] ?? '']
    return answer ? Response.json(answer) : new Response('', { status: 503 })
  })
  // The picture matches by its tag, as its title is "Pot".
  expect((await search(' TEA ')).map(({ kind }) => kind)).toEqual(['name', 'image', 'post'])
  const all = await search('')
  expect(all.filter(({ kind }) => kind === 'post')).toEqual([])
  expect(all.filter(({ kind }) => kind === 'name')).toHaveLength(2)
  // The directory lists eleven apps itself, so this holds even without any site.
  expect(all.filter(({ kind }) => kind === 'place').length).toBeGreaterThan(10)
})

test('a place is found by its earlier name, too', async () => {
  putBack = useRequest(async () => new Response('', { status: 503 }))
  expect(await search('Snivvit')).toMatchObject([{ name: 'Brakewood' }])
})

test('every place that is an app can be opened', () => {
  const ids = new Set(APPS.map(({ id }) => id))
  expect(places().filter(({ app }) => app && !ids.has(app))).toEqual([])
})

test.each([
  ['app:MAP', { app: 'map' }],
  ['tea.example/x', { url: 'http://tea.example/x' }],
  ['javascript:alert(1)', { url: 'http://javascript:alert(1)' }],
  ['tod:Tea-timer', { app: 'tod:tea-timer' }],
  ['ord:ab_0', { url: 'ord:ab_0' }],
  ['', null],
])('finds where a name that points to "%s" leads', (target, place) => expect(targetOf(target)).toEqual(place))

test('claiming a picture costs the fee rate of the wallet', async () => {
  fakeFacade({ wallet: { feeRate: 5_000 } })
  putBack = useRequest(async () => new Response(new Uint8Array(600), { headers: { 'Content-Type': 'image/png' } }))
  const { fee } = await readClaim({ txid: 'a', image: 'https://pictures.invalid/tea.png', title: 'Tea' })
  expect(fee).toBe(5_000)
})
