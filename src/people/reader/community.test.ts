/*
 * Runs the community client and `zezSay` against a local network, and then reads the transactions
 * to see what was really written. One network serves all the tests, so records pile up, and checks
 * filter by app or compare counts. Before each test, a new facade makes Ann the active identity.
 * Faults set on the network's hosts refuse requests or lose answers, which shows what the user is
 * told and whether a repeated post is written twice.
 */
import '../../../test/page-in-node.ts'
import { afterAll, afterEach, beforeAll, beforeEach, expect, test, vi } from 'vitest'
import { setHosts } from '#common/hosts.ts'
import { record, text } from '#common/shape.ts'
import { type Network, openNetwork } from '../../../network/open.ts'
import type { Faults } from '../../../network/service.ts'
import { genuineRecords, recordsOf } from '../../../network/services/reader/records/index.ts'
import { fakeFacade } from '../../../test/fake-facade.ts'
import { person, walletOf } from '../../../test/person.ts'
import { postPictureUrl } from '../pictures/references.ts'
import { zezSay } from '../zez.ts'
import { communityClient, uploadSponsored } from './community.ts'

const ann = person('ann')
const CLAIM = 'ab'.repeat(32)

let network: Network
beforeAll(async () => {
  network = await openNetwork()
  setHosts(network.hosts)
  network.numbers.set(ann.address, [12])
})
afterAll(() => network.close())
// One test replaces `Date`; without this, later tests would keep the stopped clock.
afterEach(() => vi.useRealTimers())
beforeEach(() => {
  fakeFacade({ wallet: walletOf(network, ann) })
})

/**
 * Gives the first record of a transaction, or undefined if the network has no such transaction.
 */
function written(txid: string) {
  const tx = network.main.tx(txid)
  return tx && recordsOf(tx)[0]
}
/**
 * Refuses one request only. A string is sent as it is, so a test can also answer with something
 * that is not JSON.
 */
const refuse = (status: number, body: object | string) =>
  network.fault('reader', {
    refuse: { status, text: typeof body === 'string' ? body : JSON.stringify(body) },
    times: 1,
  })

test('a record is signed with the tag and the time of the app, whatever it had before', async () => {
  const txid = await communityClient({ tag: 'hexrel' }).postSponsored('post', {
    p: 'morvik-post',
    b: 'hello',
    app: 'another',
    t: 1,
  })
  const { author, record } = written(txid) ?? {}
  expect([author, record?.app, Number(record?.t) > 1]).toEqual([ann.address, 'hexrel', true])
})

const house = { refused: (status: number) => `the house said ${status}` }
// The reader's own `error` comes first, and otherwise the sentence with the status. A 200 without
// a usable answer fails as well, and only there does `unwritten` replace that sentence.
test.each([
  [{}, 400, { error: 'Not today.' }, 'Not today.'],
  [{}, 418, 'no JSON', 'The network said 418.'],
  [{}, 200, 'no JSON', 'The network said 200.'],
  [house, 418, '', 'the house said 418'],
  [{ unwritten: 'The network did not say where.' }, 200, {}, 'The network did not say where.'],
  [{ unwritten: 'The network did not say where.' }, 418, {}, 'The network said 418.'],
])('with %o, status %i and %o mean: %s', async (voice, status, body, said) => {
  refuse(status, body)
  await expect(communityClient(voice).postSponsored('post', { p: 'morvik-post' })).rejects.toThrow(said)
})

test('if a read fails, the user sees the words of the reader, or a plain sentence', async () => {
  const shape = record({ name: text })
  await expect(communityClient({}).readerGet('/tip/quote/1?sats=1', shape)).rejects.toThrow('no such post')
  // Both hosts have to fail, or the fallback could answer in place of the reader. The HTML must
  // not reach the user.
  for (const name of ['reader', 'fallback-reader'])
    network.fault(name, { refuse: { status: 500, text: '<html>Internal Server Error</html>' }, times: 1 })
  await expect(communityClient({}).readerGet('/tip/quote/1', shape)).rejects.toThrow(
    'The network could not answer just now. Try again in a moment.',
  )
})

test('a post whose answer was lost is not made twice when it is pressed again, and later posts come after it', async () => {
  const board = communityClient({ tag: 'snivvit' })
  // Only `Date` is replaced, so that timers and requests to the network still run.
  vi.useFakeTimers({ toFake: ['Date'] })
  // Let two seconds pass: equal posts in the same second would be one post.
  const say = (b: string) => {
    vi.advanceTimersByTime(2000)
    return board.postSponsored('post', { p: 'morvik-post', b })
  }
  const said = () =>
    genuineRecords(network.main, 'morvik-post').flatMap(({ record }) => (record.app === 'snivvit' ? [record.b] : []))
  const lose = (faults: Faults | null) => {
    for (const host of ['reader', 'fallback-reader']) network.fault(host, faults)
  }
  // The post is written, but its answer is lost. The second press finds that post instead of
  // adding one, and the third is a new post: two records after three presses.
  lose({ loseAnswer: true })
  await expect(say('heron')).rejects.toThrow()
  lose(null)
  await say('heron')
  await say('heron')
  expect(said()).toEqual(['heron', 'heron'])

  // "first" is on chain although its answer was lost. Once "second" has been posted, pressing
  // "first" again is a new wish and not a retry, so it appears twice.
  lose({ loseAnswer: true })
  await expect(say('first')).rejects.toThrow()
  lose(null)
  await say('second')
  await say('first')
  expect(said().slice(2)).toEqual(['first', 'second', 'first'])

  lose({ loseAnswer: true })
  await expect(say('mine')).rejects.toThrow()
  lose(null)
  // Another identity becomes active, and posts the same text.
  fakeFacade({ wallet: walletOf(network, person('bob')) })
  // The same text from another identity is no retry of Ann's post, so both are written. The five
  // records before them are the two herons and the three posts after those.
  await say('mine')
  expect(said().slice(5)).toEqual(['mine', 'mine'])
})

test('an anonymous post is only sent once, and not at all if it is too long', async () => {
  const board = communityClient({ tag: 'snivvit', tooLong: 'Up to 2,000.', tooLongToSend: 'Shorten it.' })
  await expect(board.postAnonymous({ b: 'x'.repeat(2001) })).rejects.toThrow('Shorten it.')
  await expect(communityClient({ tooLong: 'Up to 2,000.' }).postAnonymous({ b: 'x'.repeat(2001) })).rejects.toThrow(
    'Up to 2,000.',
  )
  // With its leading space, the text has exactly 2,000 characters, which is still allowed. The
  // empty board and the undefined reply must not leave a key in the record.
  const txid = await board.postAnonymous({ b: ` ${'x'.repeat(1999)}`, board: '', reply: undefined })
  expect(Object.keys(written(txid)?.record ?? {}).sort()).toEqual(['anon', 'app', 'b', 'p', 'pub', 'sig', 't'])

  const count = () => [...network.main.transactions()].length
  const before = count()
  // The fault applies once, so a second attempt would get its answer. The error and the single new
  // transaction together show that nothing was sent again.
  network.fault('reader', { loseAnswer: true, times: 1 })
  await expect(board.postAnonymous({ b: 'once' })).rejects.toThrow()
  expect(count()).toBe(before + 1)
})

test('a picture can be uploaded and seen, both by name and anonymously', async () => {
  // If the reference is unknown, the empty address makes `fetch` fail, and the test with it.
  const seen = async (ref: unknown) => (await fetch(postPictureUrl(String(ref)) ?? '')).text()
  expect(await seen(await uploadSponsored(new Blob(['a fox'], { type: 'image/png' })))).toBe('a fox')
  const picture = { imgType: 'image/png', imgData: `data:image/png;base64,${btoa('an owl')}` }
  // A picture is enough for a post: the text may be empty. The record holds a reference in `img`,
  // which must lead back to the same bytes.
  const txid = await communityClient({ tag: 'hexrel' }).postAnonymous({ b: '', board: 'FG', ...picture })
  expect(await seen(written(txid)?.record?.img)).toBe('an owl')
})

test('a reason for ZEZ is signed by name or anonymous, and a vote is written as a vote', async () => {
  const reason = { body: 'I was there.', proofs: [], anon: false }
  const open = written(await zezSay('back', CLAIM, 0, reason))
  expect(open).toMatchObject({ author: ann.address, record: { reply: CLAIM, declare: { on: CLAIM, kind: 'back' } } })
  const hidden = written(await zezSay('crush', CLAIM, 0, { ...reason, anon: true }))
  // Searches the whole record, so neither Ann's address nor her public key may appear in any
  // field.
  expect(JSON.stringify(hidden)).not.toMatch(new RegExp(`${ann.address}|${ann.pub}`))
  const vote = written(await zezSay('vote', CLAIM, 1, reason))
  expect(vote?.record).toMatchObject({ p: 'morvik-vote', poll: CLAIM, choice: 1, app: 'declare' })
})
