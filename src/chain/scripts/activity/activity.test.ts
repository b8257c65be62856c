/*
 * Pins the exact English of the wallet's activity list at three levels: a single record, a whole
 * transaction, and a run of similar lines folded into one. The first two levels are mostly tables
 * that pair an input with its expected text. Transactions are built by `facts`, which starts from
 * one that moved nothing, so a row states only the values its case depends on. Folding is tested
 * on finished entries, apart from the code that words them.
 */
import { describe, expect, test } from 'vitest'
import type { ActivityEntry } from '#common/types/activity.ts'
import type { ReadInscription, TxInside } from '../records/read.ts'
import { describeRecord } from './describe-record.ts'
import { describeTransaction, type TransactionFacts } from './describe-transaction.ts'
import { foldActivity } from './fold.ts'

// Rows cover both wording and odd input. A price that is no number drops out and leaves the plot.
// `cards: 0` still counts as drawn cards, because the code asks for a number and not for a truthy
// value. "sky-plot" already starts with its app's name, so "sky" is not put before it again.
// "constructor" is a name that plain objects inherit, so a lookup in one instead of a map would
// find something there.
test.each([
  ['morvik-post', { board: 'art', b: ' two\n lines ' }, 'Posted on /art/', 'two lines'],
  ['morvik-post', { board: 'art', reply: 'ab' }, 'Replied', null],
  ['morvik-chat', { room: 'lobby', enc: 1, body: 'x' }, 'Sent a chat message in lobby', 'sealed'],
  ['morvik-list', { price: 25000, parcel: 7.3 }, 'Listed land for sale', 'plot 7.3 for 25,000 sats'],
  ['morvik-list', { price: 'cheap', parcel: '7.3' }, 'Listed land for sale', 'plot 7.3'],
  ['morvik-list', { price: 25000, coin: 'ab_0' }, 'Listed a piece for sale', 'for 25,000 sats'],
  ['morvik-unlist', { coin: 'ab_0' }, 'Took a piece off sale', null],
  ['morvik-tip', { amount: '' }, 'Tipped', null],
  ['morvik-deed', { parcels: ['7.3'] }, 'Recorded a deed', 'plot 7.3'],
  ['morvik-deed', { parcels: ['7.3', '7.4'] }, 'Recorded a deed', '2 plots'],
  ['morvik-deed', { parcels: ['7.3'], cards: 0 }, 'Drew deed cards', 'plot 7.3'],
  ['morvik-assert', { app: 'clans', type: 'clan', payload: { op: 'leave' } }, 'Left a clan', null],
  ['vivevizu-funds', { parcel: '7.3' }, 'Funded the city on plot 7.3', null],
  ['morvik-assert', { app: 'sky', type: 'land-plot' }, 'Saved an app record', 'sky land plot'],
  ['morvik-assert', { app: 'sky', type: 'sky-plot' }, 'Saved an app record', 'sky plot'],
  ['morvik-blast', { app: 'clicker', m: 'moon' }, 'Clicked', '"moon"'],
  ['morvik-epoch-open', {}, 'Wrote an epoch open record', null],
  ['constructor', {}, 'Wrote a constructor record', null],
])('a record that the user wrote, %s %o, reads "%s"', (tag, record, what, detail) => {
  expect(describeRecord({ tag, record, author: null }, true)).toEqual({ what, detail })
})

test('the amount that is written into a tip is shown only if the user gave the tip', () => {
  const tip = { tag: 'morvik-tip', record: { amount: 1_000_000 }, author: null }
  // Both calls get the same record, so only the flag can make the difference. The amount is what
  // the tip's writer claims, not what was paid.
  expect([true, false].map((own) => describeRecord(tip, own).detail)).toEqual(['1,000,000 sats', null])
})

/**
 * `inside` is merged after `...given`; otherwise a row's partial `inside` would replace the
 * complete one, and the code would fail on missing lists.
 */
const facts = (
  given: Partial<Omit<TransactionFacts, 'inside'>> & { inside?: Partial<TxInside> },
): TransactionFacts => ({
  mine: (author) => author === 'me',
  ours: (address) => address === 'ours',
  sent: 0,
  received: 0,
  outside: 0,
  ordinalsIn: 0,
  ordinalsOut: 0,
  counterparty: null,
  spentListing: false,
  partyLocks: 0,
  spentPartyLock: false,
  tokenName: () => null,
  // An unknown number of decimals counts as 0, so the amount "1000" of a token with an id reads
  // 1,000.
  tokenDecimals: () => undefined,
  tokensSpent: [],
  pool: false,
  ...given,
  inside: { records: [], inscriptions: [], listing: false, ...given.inside },
})
/**
 * A null author counts as the user if the wallet spent something, and as somebody else if it did
 * not.
 */
const record = (tag: string, author: string | null, fields = {}) => ({ tag, author, record: fields })
/**
 * Without a token, a piece is described as an ordinary inscription. A row that sets `token` sends
 * it through the token wording instead.
 */
const piece = (more: Partial<ReadInscription>): ReadInscription => ({
  contentType: 'image/png',
  map: null,
  token: null,
  owner: 'ours',
  ...more,
})
/**
 * Amounts are texts, as in the records, so a row can also hold one that is not a number.
 * "transfer" keeps the line from reading "Made", which needs a deploy or a mint.
 */
const gold = { op: 'transfer', amt: '1000', tick: 'GOLD', id: '' }
/**
 * Differs from 'ours', so it belongs to somebody else. Shortened, it keeps its first 8 and last 6
 * characters.
 */
const SHOP = '1ShopShopShopShopShopShop234567'

// The first description that fits wins, so a row may also meet the conditions of later ones.
// Tokens spent minus tokens that came back give the amounts: 1000 − 300 lists 700, and with a pool
// 1300 − 1000 sells 300, not the 9000 that the pool holds. Other rows sit on both sides of a
// limit: paying 5000 sats is a purchase but 500 is only a fee, and 2 sats to others is a move
// within the wallet but 4 is a payment.
test.each([
  [{ inside: { records: [1, 2, 3].map(() => record('morvik-like', 'me')) } }, 'Liked a post (and 2 more)'],
  [{ inside: { records: [record('morvik-like', null)] }, sent: 5 }, 'Liked a post'],
  [{ inside: { records: [record('maze-run-done', 'you')] }, received: 9 }, 'From a run done record'],
  [{ inside: { records: [record('morvik-post', 'you')] } }, 'With a post'],
  [{ inside: { inscriptions: [piece({ token: { ...gold, op: 'deploy+mint' } })] }, sent: 9 }, 'Made 1,000 GOLD'],
  [
    { inside: { inscriptions: [piece({ token: gold, owner: SHOP })] }, sent: 9 },
    'Sent 1,000 GOLD · to 1ShopSho…234567',
  ],
  [
    { inside: { inscriptions: [piece({ token: gold, owner: SHOP })] }, sent: 1, received: 5000 },
    'Sold 1,000 GOLD · to 1ShopSho…234567',
  ],
  [
    {
      inside: { listing: true, inscriptions: [piece({ token: { ...gold, amt: '300' } })] },
      sent: 9,
      ordinalsOut: 1,
      tokensSpent: [gold],
    },
    'Listed 700 GOLD for sale',
  ],
  [
    { inside: { inscriptions: [piece({ token: gold })] }, sent: 5000, counterparty: SHOP },
    'Bought 1,000 GOLD · from 1ShopSho…234567',
  ],
  // Bought from a pool, which keeps the rest.
  [
    { inside: { inscriptions: [piece({ token: gold, owner: SHOP }), piece({ token: gold })] }, sent: 5000 },
    'Bought 1,000 GOLD',
  ],
  [
    {
      inside: { inscriptions: [piece({ token: { ...gold, amt: '9000' }, owner: SHOP }), piece({ token: gold })] },
      sent: 5000,
      ordinalsOut: 1,
      ordinalsIn: 1,
      pool: true,
      tokensSpent: [{ ...gold, amt: '1300' }],
    },
    'Sold 300 GOLD',
  ],
  [
    {
      inside: { inscriptions: [piece({ token: { ...gold, tick: '', id: 'ab_0', amt: '32000000' } })] },
      sent: 5000,
      tokenName: () => 'LANT',
      // 32000000 units with 8 decimals are 0.32.
      tokenDecimals: () => 8,
    },
    'Bought 0.32 LANT',
  ],
  [{ inside: { inscriptions: [piece({ token: { ...gold, op: 'deploy+mint', dec: 2 } })] }, sent: 9 }, 'Made 10 GOLD'],
  [{ inside: { inscriptions: [piece({ token: gold }), piece({ token: gold })] }, sent: 5000 }, 'Bought 2,000 GOLD'],
  [
    {
      inside: { inscriptions: [piece({ token: gold, owner: SHOP }), piece({ token: gold })] },
      sent: 5000,
      ordinalsOut: 1,
      ordinalsIn: 1,
    },
    'Sent 1,000 GOLD · to 1ShopSho…234567',
  ],
  [
    { inside: { inscriptions: [piece({ token: gold })] }, sent: 500, counterparty: SHOP },
    'Moved 1,000 GOLD within the wallet',
  ],
  [{ inside: { inscriptions: [piece({ token: { ...gold, tick: '', id: 'abcdefgh12' } })] } }, 'Got 1,000 abcdefgh…'],
  [
    { inside: { inscriptions: [piece({ token: { ...gold, amt: '$5: open a.example', tick: 'G'.repeat(99) } })] } },
    `Got some ${'G'.repeat(19)}…`,
  ],
  [{ inside: { inscriptions: [piece({ map: { name: 'Sun' } })] }, sent: 9 }, 'Inscribed Sun · image/png'],
  [
    {
      inside: { inscriptions: [piece({ map: { name: 'Sun', collectionId: 'quenrix-files-v1', type: 'site' } })] },
      sent: 9,
    },
    'Inscribed Sun · a site',
  ],
  [{ inside: { inscriptions: [piece({ map: { name: 'Sun', collection: 'Stars' } })] } }, 'Got Sun · Stars'],
  [{ inside: { inscriptions: [piece({ map: { collection: 'Stars' } })] } }, 'Got Stars'],
  [
    { inside: { inscriptions: [piece({ map: { name: 'Sun' } }), piece({}), piece({ owner: SHOP })] } },
    'Got Sun (and 1 more)',
  ],
  [
    { inside: { inscriptions: [piece({ owner: SHOP })] }, sent: 9 },
    'Inscribed something for someone · to 1ShopSho…234567',
  ],
  [{ spentListing: true, ordinalsIn: 1 }, 'Took an ordinal off sale'],
  [{ spentListing: true }, 'Sold an ordinal'],
  [{ inside: { listing: true }, sent: 5 }, 'Listed an ordinal for sale'],
  [{ ordinalsIn: 2, sent: 50_000, counterparty: SHOP }, 'Bought 2 ordinals · from 1ShopSho…234567'],
  [{ ordinalsIn: 2, sent: 800, counterparty: SHOP }, 'Ordinal received ×2'],
  [{ partyLocks: 2, ordinalsOut: 2, sent: 900 }, 'Locked 2 deeds for party mode'],
  [{ spentPartyLock: true, ordinalsIn: 1 }, 'Got 1 deed back'],
  [{ ordinalsOut: 1, sent: 1, counterparty: SHOP }, 'Ordinal sent · to 1ShopSho…234567'],
  [{ sent: 1000, received: 998, outside: 2 }, 'Moved within the wallet'],
  [{ sent: 1000, received: 996, outside: 4 }, 'Sent'],
  [{ received: 5 }, 'Received'],
])('a transaction with %o reads "%s"', (given, line) => {
  const { what, detail } = describeTransaction(facts(given))
  // A missing detail leaves no " · ", so a row without one also checks that none was added.
  expect(detail ? `${what} · ${detail}` : what).toBe(line)
})

test('the line of a click that paid the user shows its word', () => {
  // The author is not the user and the wallet gained 9 sats, which leads to the "From" wording.
  // Only that wording sets `click` and `word`.
  const records = [record('morvik-blast', 'you', { app: 'clicker', m: 'moon' })]
  expect(describeTransaction(facts({ inside: { records }, received: 9 }))).toEqual({
    what: 'From a click',
    detail: '"moon"',
    group: 'money',
    click: true,
    word: 'moon',
  })
})

describe('similar lines in a row', () => {
  // `fold` comes first and is required, because lines are merged by it. `more` is spread last, so
  // it can override any default.
  const line = (fold: NonNullable<ActivityEntry['fold']>, more: Partial<ActivityEntry> = {}): ActivityEntry => ({
    txid: 'ab',
    what: 'Liked a post',
    group: 'money',
    height: 800_000,
    time: 100,
    delta: 2,
    sent: 0,
    received: 2,
    kind: 'received',
    counterparty: null,
    ordinalsIn: 0,
    ordinalsOut: 0,
    fold,
    ...more,
  })
  const lines = (n: number, ...of: Parameters<typeof line>) => Array.from({ length: n }, () => line(...of))

  test('become one line if they are at least five records', () => {
    // Four are one too few, so the entries must come back unchanged.
    expect(foldActivity(lines(4, 'rec:morvik-like'))).toEqual(lines(4, 'rec:morvik-like'))
    const [folded, ...others] = foldActivity([...lines(4, 'rec:morvik-like'), line('rec:morvik-like', { time: 50 })])
    expect(others).toEqual([])
    // The sum is 5 × 2 = 10. `time` stays that of the first entry, and `since` is that of the last
    // and oldest.
    expect(folded).toMatchObject({ what: 'Liked a post, 5 times', count: 5, delta: 10, since: 50, time: 100 })
  })

  test('keep their first 300 parts, and are counted further when more are added', () => {
    const [folded] = foldActivity(lines(400, 'click-in', { detail: '"moon"' }))
    expect(folded).toMatchObject({ what: '400 clicks paid you', detail: '"moon"', count: 400 })
    expect(folded?.parts).toHaveLength(300)
    // The folded line goes in again as an entry. Its own count must be used, because its 300 kept
    // parts would give 1,300 instead of 1,400.
    const again = foldActivity([...(folded ? [folded] : []), ...lines(1000, 'click-in', { detail: '"sun"' })])
    expect(again).toMatchObject([{ what: '1,400 clicks paid you', count: 1400 }])
  })

  test('are not merged if only some are mined, or if another line comes between them', () => {
    expect(foldActivity([line('small-in'), line('small-in', { time: null })])).toHaveLength(2)
    // Without the key, the line can't be merged, and it also keeps its neighbours apart.
    const { fold: _, ...other } = line('small-in')
    expect(foldActivity([line('small-in'), other, line('small-in')])).toHaveLength(3)
    // Two are enough here, so the minimum of five does not hold for small payments.
    const small = foldActivity(lines(2, 'small-in', { what: 'Received' }))
    expect(small).toMatchObject([{ what: '2 small payments in', small: true }])
    // Needs its own check, because `toMatchObject` ignores extra properties.
    expect(small[0]).not.toHaveProperty('detail')
  })

  test('name the words that occur most', () => {
    const words = ['a', 'b', 'b', 'c', 'd'].map((detail) => line('click-own', { detail }))
    // "b" occurs twice and leads. The others tie and keep their order, so "a" and "c" fill the
    // three places and "d" becomes "and more".
    expect(foldActivity(words)).toMatchObject([{ what: 'You clicked 5 times', detail: 'b, a, c and more' }])
  })
})
