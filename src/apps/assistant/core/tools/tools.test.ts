/*
 * Runs each tool through `runTool`, with prepared answers in place of the network, and compares
 * the whole text that the assistant would get. A table covers the sums, the lookups and the
 * searches, together with their failures. The tests after it check that details are hidden before
 * results are cut, and how tool calls and titles are read from text.
 */
import { expect, test } from 'vitest'
import { parseToolCall, titleOf } from '../conversation.ts'
import type { ToolDeps } from './deps.ts'
import { runTool } from './run-tool.ts'

/**
 * 64 hex digits, the form that the chain tool takes for a post or a transaction.
 */
const ID = 'ab'.repeat(32)
const ADDRESS = '1BoatSLRHtKNngkdXEeobR76b53LETtpyT'
/**
 * A time on 2026-02-25 in UTC, the date that the expected texts show.
 */
const AT = 1_772_000_000

const output = (value: number, more: object = { type: 'pubkeyhash', addresses: [ADDRESS] }) => ({
  value,
  scriptPubKey: more,
})

/**
 * Builds the tools' dependencies around a table of answers by path. `more` comes last, so a case
 * can replace any of them.
 */
function depsWith(answers: Readonly<Record<string, unknown>>, more: Partial<ToolDeps> = {}): ToolDeps {
  const asked = async (path: string) => {
    // A path that isn't in the table gives null, just as the real reader and explorer do for a
    // 404. An `Error` in the table is thrown, like any other failed request.
    const answer = answers[path] ?? null
    if (answer instanceof Error) throw answer
    return answer
  }
  return {
    reader: asked,
    woc: asked,
    // 4,000,000 sats for a dollar makes a BSV, 100,000,000 sats, worth $25.00.
    satsPerUsd: async () => 4_000_000,
    txCount: async () => 1,
    // Out of order on purpose: the results must name #7 first. Number 7 has another address in
    // `at` and is found through `ids`. With six numbers, the list shows five and "1 more".
    holders: async () => [42, 7, 8, 9, 10, 11].map((n) => ({ n, at: n === 7 ? 'x' : ADDRESS, ids: [ADDRESS] })),
    names: async () => new Map([[ADDRESS, { n: 'Bob' }]]),
    // Hides nothing, so the expected texts stay readable. Tests about hiding pass their own.
    hide: (text) => text,
    ...more,
  }
}

const failed = new Error('it answered 503')

/**
 * Each row is one call: the tool, its input, the answers by path and the exact result. The long
 * transaction has ten outputs, of which eight are listed: the data output, the 0.5 and six of 0.1.
 * The other two are only counted, but the total of 1.3 BSV includes them.
 */
const cases: [
  what: string,
  name: string,
  input: string,
  answers: Record<string, unknown>,
  result: string,
  more?: Partial<ToolDeps>,
][] = [
  ['a sum', 'math', '1 usd in sats', {}, '1 usd = 4,000,000 sats (at $25.00 a BSV)'],
  [
    'a sum in dollars without a rate',
    'math',
    '1 usd in sats',
    {},
    "It could not work that out: Dollars need the day's price of BSV, and it could not be read.",
    { satsPerUsd: async () => 0 },
  ],
  ['an empty input', 'math', '  ', {}, 'There was nothing to work out.'],
  ['a tool that does not exist', 'constructor', '1', {}, 'There is no tool called constructor.'],
  [
    'a text that names nothing on the chain',
    'chain',
    'hello 42',
    {},
    'Give it a transaction id, an address, a user number like #42, or a $handle.',
  ],
  [
    'a user number',
    'chain',
    'No. 42',
    {
      '/api/handle/42': {
        handle: { owner_addr: ADDRESS, minted_ts: AT },
        profile: { name: 'Bob', bio: 'I mend  boats' },
        posts: [{ ts: AT, body: 'tea' }, { body: 'x' }],
      },
    },
    `#42 is held by ${ADDRESS}, named "Bob"; minted 2026-02-25.\nIts profile says: "I mend boats"\nLatest posts: (2026-02-25) "tea"; "x".`,
  ],
  ['a user number that nobody holds', 'chain', 'who is # 43?', {}, 'Nobody holds #43.'],
  [
    'a name',
    'chain',
    'a$Bob',
    { '/api/resolve/%24bob': { address: ADDRESS, name: 'Bob' } },
    `$bob ("Bob") pays to ${ADDRESS}, and is #7's.`,
  ],
  [
    'an address',
    'chain',
    `pay ${ADDRESS}`,
    { [`/address/${ADDRESS}/balance`]: { confirmed: 1_500_000, unconfirmed: -500_000 } },
    `Address ${ADDRESS} holds 1,000,000 sats (0.01 BSV), -500,000 sats (-0.005 BSV) of it not in a block yet. It has had 1 transaction. On Quenrix it is #7's (Bob); 6 numbers in all: #7, #8, #9, #10, #11 and 1 more.`,
  ],
  [
    'an address that cannot be read',
    'chain',
    ADDRESS,
    { [`/address/${ADDRESS}/balance`]: failed },
    `What address ${ADDRESS} holds could not be read just now. It has had 2 transactions. Who it is on Quenrix could not be read just now.`,
    { txCount: async () => 2, holders: async () => null },
  ],
  [
    'a post',
    'chain',
    ID.toUpperCase(),
    {
      [`/api/post/${ID}`]: {
        post: { handle: 42, name: 'Bob', ts: AT, body: 'The tide\nis out', likes: 1, tips: 5000, reply_to: 'cd' },
        replies: [1, 2],
      },
    },
    'A post on Quenrix by #42 (Bob), 2026-02-25: "The tide is out"\n1 like, 2 replies, 5,000 sats (0.00005 BSV) in tips; a reply to cd.',
  ],
  [
    'a transaction',
    'chain',
    ID,
    {
      [`/api/post/${ID}`]: failed,
      [`/tx/hash/${ID}`]: {
        size: 1200,
        vin: [1],
        vout: [
          output(0, { type: 'nulldata' }),
          output(0.5, { type: 'nonstandard' }),
          ...Array.from({ length: 8 }, () => output(0.1)),
        ],
        blockheight: 900_000,
        blocktime: AT,
        confirmations: 1,
      },
    },
    `Transaction ${ID}: in block 900,000 (2026-02-25), 1 confirmation, 1,200 bytes, 1 input, 10 outputs paying 130,000,000 sats (1.3 BSV) in all.\nOutputs: a data output; 50,000,000 sats (0.5 BSV) to a script; ${`10,000,000 sats (0.1 BSV) to ${ADDRESS}; `.repeat(6)}and 2 more.`,
  ],
  ['a transaction that does not exist', 'chain', ID, {}, `The chain has no transaction ${ID}.`],
  [
    'a transaction while the explorer fails',
    'chain',
    ID,
    { [`/tx/hash/${ID}`]: failed },
    'It could not work that out: it answered 503',
  ],
  ['a search that finds no pages', 'dravo', 'tea & milk', {}, 'Dravo and Quenrix have no pages about "tea & milk".'],
  [
    'a search that finds pages',
    'dravo',
    'tea',
    {
      '/api/oramel/search?k=6&q=tea': {
        pages: [
          { kind: 'post', title: 'Tea', text: 'Hot.' },
          { title: 'Milk', text: 'Cold.' },
        ],
      },
    },
    '(1) Quenrix: Tea\nHot.\n\n(2) Dravo: Milk\nCold.',
  ],
]
// The row is spread over the parameters, and its first entry only names the test.
test.each(cases)('answers a tool call for %s', async (_, name, input, answers, result, more) => {
  expect(await runTool({ name, input }, depsWith(answers, more))).toBe(result)
})

test('results are cut to 4,000 characters, but only after the private details in them were hidden', async () => {
  // Every page has an empty title and 8,100 characters of text, far more than its share, so the
  // lengths below show how the room is divided.
  const search = (count: number, hide: ToolDeps['hide'] = (text) => text) =>
    runTool(
      { name: 'dravo', input: 'x' },
      depsWith(
        { '/api/oramel/search?k=6&q=x': { pages: Array(count).fill({ title: '', text: 'Falmouth '.repeat(900) }) } },
        { hide },
      ),
    )
  const one = await search(1)
  const six = await search(6)
  // A single page may have 3,660 characters of text, plus 12 for its heading and line break. With
  // six pages it is 493 plus 12. The precision of -1.5 allows a difference of about 15, as the
  // clipping need not use up all the room.
  expect([one.length <= 3680, one.length > 3640, six.split('\n\n')[0]?.length ?? 0]).toEqual([
    true,
    true,
    expect.closeTo(500, -1.5),
  ])
  // If the text were cut first, an end like "Fal" could remain, which this replacement would not
  // find.
  expect(await search(6, (text) => text.replaceAll('Falmouth', 'Milo'))).not.toContain('Fal')
  // Here hiding itself makes the text longer, to 5,000 characters, so the final cut has to come
  // after it.
  expect(await runTool({ name: 'dravo', input: 'x' }, depsWith({}, { hide: () => 'x'.repeat(5000) }))).toBe(
    `${'x'.repeat(3999)}…`,
  )
})

test('reads the call of a tool, and shortens long titles', () => {
  // The name is put in lower case, and the line break in the input becomes a single space.
  expect(parseToolCall(' Math: 2 ^\n 64 ')).toEqual({ name: 'math', input: '2 ^ 64' })
  // A call needs a name, a colon and an input; without any one of them it is not a call.
  expect([parseToolCall('math:'), parseToolCall(': 1'), parseToolCall('2 + 2')]).toEqual([null, null, null])
  // The title ends after a whole word: these are 56 characters with the ellipsis, and another
  // "keep" would have made 61.
  expect(titleOf(`How  long ${'does it keep '.repeat(8)}`)).toBe(
    'How long does it keep does it keep does it keep does it…',
  )
})
