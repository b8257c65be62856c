/*
 * Checks how payments, batches and fee requests behave when the miners' services accept, refuse or
 * stay silent. Before each test the transport is replaced by one that answers from `says`, a
 * script with a list per service, and notes each request in `asked`. A test fills the script,
 * calls one of the broadcasting functions, and compares the result or the error code, often
 * together with the order in which services were asked. The explorer is a hand-made object
 * instead, which adds its calls to the same `asked` list. A few tables at the end feed error texts
 * and fee figures straight to the functions that interpret them.
 */
import { LockingScript, Transaction } from '@bsv/sdk'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { later } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { wasStopped } from '#common/files/upload.ts'
import { hosts } from '#common/hosts.ts'
import { useRequest } from '#common/request.ts'
import { txidOf } from '../tx/read.ts'
import { broadcastManyViaArc, broadcastViaArc } from './arc.ts'
import { broadcastErrorText } from './error-text.ts'
import { fetchFeePolicy } from './fee-policy.ts'
import { refusalKind } from './refusals.ts'
import { broadcastManyViaRelay } from './relay.ts'
import { broadcast, broadcastFast } from './routes.ts'

/**
 * A status without a body becomes an empty response, while 'silence' means that no response
 * arrives.
 */
type Said = [status: number, body?: unknown] | 'silence'

/** The answers of each service, in order; the last one is repeated. */
let says: { arc?: Said[]; relay?: Said[]; second?: Said[]; policy?: Said[] }
let asked: { who: string; type: string | null }[] = []
let putBack: () => void

beforeEach(() => {
  says = {}
  asked = []
  putBack = useRequest(async (url, init) => {
    const places = [
      ['arc', hosts.arc],
      ['policy', hosts.policyArc],
      ['relay', hosts.reader],
      ['second', hosts.fallbackReader],
    ] as const
    // A URL that belongs to none of the four hosts counts as a request to ARC.
    const who = places.find(([, host]) => url.startsWith(host))?.[0] ?? 'arc'
    asked.push({ who, type: new Headers(init?.headers).get('content-type') })
    const list = says[who] ?? []
    // `shift` uses up the test's own list until one answer is left. A service without a list is
    // silent, so a test has to script each service that should answer.
    const said = (list.length > 1 ? list.shift() : list[0]) ?? 'silence'
    // This error carries no `Failure` code, so `mayHaveSent` treats the request as one that may
    // have gone out.
    if (said === 'silence') throw new TypeError('fetch failed')
    return new Response(said[1] === undefined ? '' : JSON.stringify(said[1]), { status: said[0] })
  })
})
afterEach(() => putBack())
const whoWasAsked = () => asked.map(({ who }) => who)

/**
 * With no inputs and no outputs this is 10 bytes, which `txSizeText` rounds up to its minimum of
 * "1 KB".
 */
const payment = new Transaction(1, [], [], 7)
const hex = payment.toHex()
const txid = txidOf(hex)

/** An explorer that refuses with these words. `knows` says whether it has the payment; null if it can't tell. */
const explorer = (words: string, knows: boolean | null = false) => ({
  broadcast: async () => {
    asked.push({ who: 'explorer', type: null })
    // The code 'refused' keeps the explorer itself from making the outcome uncertain, so doubt has
    // to come from another route or from `knows`.
    throw new Failure('refused', words)
  },
  txKnown: async () => {
    asked.push({ who: 'known?', type: null })
    return knows
  },
})

// The cases pin the order in which a reason is picked: `detail` wins over `title`, while an empty
// `extraInfo` and the title "OK" are passed over until `txStatus` is left. Without any words, only
// 413 has a reason of its own.
test.each([
  [200, { txid, txStatus: 'seen_on_network' }, txid],
  [
    200,
    { txid, txStatus: 'SEEN_IN_ORPHAN_MEMPOOL' },
    'ARC rejected the transaction: Missing inputs: an input is not on the chain (orphan)',
  ],
  [
    200,
    { txid, txStatus: 'DOUBLE_SPEND_ATTEMPTED', title: 'OK', extraInfo: '' },
    'ARC rejected the transaction: DOUBLE_SPEND_ATTEMPTED',
  ],
  [465, { title: 'Fee too low', detail: 'pay more' }, 'ARC rejected the transaction (HTTP 465): pay more'],
  [413, undefined, 'ARC rejected the transaction (HTTP 413): the transaction is too large for it'],
  [500, undefined, 'ARC rejected the transaction (HTTP 500): no reason given'],
])('what became of a payment is read from the answer %i %o', async (status, body, outcome) => {
  says = { arc: [[status, body]] }
  expect(await broadcastViaArc(hex).catch((error) => error.message)).toBe(outcome)
})

test('a payment that may still win against another one does not count as refused', async () => {
  // This status is in neither `TAKEN` nor `REFUSED`, so with HTTP 200 the outcome stays open.
  says = { arc: [[200, { txid, txStatus: 'DOUBLE_SPEND_ATTEMPTED', title: 'OK' }]] }
  await expect(broadcastViaArc(hex)).rejects.toMatchObject({ code: 'outcome-unknown' })
})

test('a big transaction is sent as bytes, or as JSON if bytes are not taken', async () => {
  says = { arc: [[415], [200, { txid, txStatus: 'MINED' }]] }
  // 600,000 bytes make 1,200,000 hex characters, above `BIG_TX_HEX` (1,048,576), so bytes go
  // first. The 415 then triggers the second request as JSON.
  expect(await broadcastViaArc('00'.repeat(600_000))).toBe(txid)
  expect(asked.map(({ type }) => type)).toEqual(['application/octet-stream', 'application/json'])
})

test('a large file goes up on a slow line, and is not sent four times to a network that is silent', async () => {
  vi.useFakeTimers()
  // The transport from `beforeEach` is taken out before another goes in; `afterEach` then removes
  // the new one through the same variable.
  putBack()
  /** Bytes per millisecond. */
  let speed = 12
  let sent = 0
  putBack = useRequest(async (_, init) => {
    sent += 1
    const bytes = new Blob([init?.body as Uint8Array<ArrayBuffer>]).size
    // The upload lasts as long as its size demands, unless the signal cuts it. It must fail with
    // the signal's own reason, because `tryRoutes` recognises a timeout by the error's name.
    await new Promise<void>((arrived, cut) => {
      later(bytes / speed, arrived)
      init?.signal?.addEventListener('abort', () => cut(init.signal?.reason))
    })
    return Response.json({ txid, txStatus: 'MINED' })
  })
  // About 2.5 MB at 12 bytes per millisecond takes some 208 seconds. That is more than the 120
  // seconds of `BINARY_MS`, so it succeeds only because large bodies get extra time.
  const lockingScript = LockingScript.fromBinary([0, 106, ...new Uint8Array(2_500_000)])
  const large = new Transaction(1, [], [{ satoshis: 0, lockingScript }])
  const going = broadcastFast(large, explorer('no', null))
  await vi.advanceTimersByTimeAsync(300_000)
  expect(await going).toBe(txid)

  // The same upload would now need about 2,500 seconds and times out. The explorer answers null,
  // so `tryRoutes` gives up without trying the relay: one more request, two in all.
  speed = 1
  // The expectation is attached before the clock moves, so that the rejection already has a
  // handler when it happens.
  const failed = expect(broadcastFast(large, explorer('no', null))).rejects.toMatchObject({ code: 'outcome-unknown' })
  await vi.advanceTimersByTimeAsync(400_000)
  await failed
  expect(sent).toBe(2)

  // This explorer would say that it does not have the payment, which lets a timeout go on to the
  // next route. A stop by the user ends the sending before that question.
  const stopped = expect(broadcastFast(large, explorer('no'))).rejects.toSatisfy(wasStopped)
  announce('quenrix:stop-sending')
  await stopped
  expect(sent).toBe(3)
  vi.useRealTimers()
})

test('the answer to a batch says what became of each transaction', async () => {
  says = {
    arc: [
      [
        200,
        [
          { txid, txStatus: 'STORED' },
          { txid, txStatus: 'SEEN_IN_ORPHAN_MEMPOOL' },
          { txid, txStatus: 'RECEIVED' },
        ],
      ],
    ],
  }
  const orphan = { txid, ok: false, why: 'an input is not on the chain yet' }
  // Four transactions meet three answers, so the last one has neither a txid nor a status.
  // 'STORED' counts as taken only in a batch.
  expect(await broadcastManyViaArc([hex, hex, hex, hex])).toEqual([
    { txid, ok: true },
    orphan,
    // The transaction may still be sent, so this is not a refusal.
    { txid, ok: false, why: 'no answer from the miners yet' },
    { ok: false, why: 'no answer' },
  ])
  expect(await broadcastManyViaArc([])).toEqual([])
  says = { arc: [[200, { detail: 'no list' }]] }
  await expect(broadcastManyViaArc([hex])).rejects.toThrow('ARC did not take the batch (HTTP 200): no list')
})

test.each([
  [[400, { error: 'bad' }], ['relay'], 'our relay did not take the batch (HTTP 400): bad'],
  [[503], ['relay', 'second'], [{ txid, ok: true }]],
  ['silence', ['relay', 'second'], [{ txid, ok: true }]],
] as [Said, string[], unknown][])(
  'the second relay is asked unless the first refused: %o',
  async (first, who, outcome) => {
    // The second relay would always succeed, so an error as the outcome proves that a refusal by
    // the first ended the loop.
    says = { relay: [first], second: [[200, { results: [{ ok: true, txid }] }]] }
    expect(await broadcastManyViaRelay([hex]).catch((error) => error.message)).toEqual(outcome)
    expect(whoWasAsked()).toEqual(who)
  },
)

/**
 * One answer per list, so the transport never shifts it away and several tests can share the
 * constant.
 */
const refused: Said[] = [[467, { detail: 'no' }]]
const relayed = (result: unknown): Said[] => [[200, { results: [result] }]]

// The last column shows when the explorer is asked `txKnown`: not after a double spend from ARC or
// a clear "already known", but after all routes have failed. The relay has no `line`, so its
// refusal is absent from the final message, and the explorer's web page shrinks to its title.
test.each([
  [
    'a double spend ends it',
    { arc: [[409, { detail: 'double spend attempted' }]] },
    explorer('no'),
    'ARC rejected the transaction (HTTP 409): double spend attempted',
    ['arc'],
  ],
  [
    'the relay takes over',
    { arc: refused, relay: relayed({ ok: true, txid }) },
    explorer('no'),
    txid,
    ['arc', 'relay'],
  ],
  [
    'known already means sent',
    { arc: refused, relay: relayed({ why: 'no' }) },
    explorer('257: txn-already-known'),
    txid,
    ['arc', 'relay', 'explorer'],
  ],
  [
    'another "already" is settled by asking',
    { arc: [[467, { detail: 'already registered' }]], relay: relayed({ why: 'no' }) },
    explorer('no', true),
    txid,
    ['arc', 'relay', 'explorer', 'known?'],
  ],
  [
    'a lost answer is settled by asking',
    { arc: ['silence'], relay: relayed({ why: 'no' }) },
    explorer('25: Missing inputs', true),
    txid,
    ['arc', 'relay', 'explorer', 'known?'],
  ],
  [
    'all refuse',
    { arc: refused, relay: relayed({ why: 'no' }) },
    explorer('<html><head><title>502  Bad</title></head>…'),
    'Both broadcast routes refused the transaction (1 KB).\nARC: ARC rejected the transaction (HTTP 467): no\nWhatsOnChain: 502 Bad',
    ['arc', 'relay', 'explorer', 'known?'],
  ],
  [
    'all refuse what a miner has taken',
    { arc: [[465, { title: 'Fee too low' }]], relay: relayed({ why: 'Generic error' }) },
    explorer('no', true),
    txid,
    ['arc', 'relay', 'explorer', 'known?'],
  ],
] as [string, typeof says, ReturnType<typeof explorer>, string, string[]][])(
  'a payment goes by one route after the other: %s',
  async (_, answers, woc, outcome, who) => {
    says = answers
    expect(await broadcastFast(payment, woc).catch((error) => error.message)).toBe(outcome)
    expect(whoWasAsked()).toEqual(who)
  },
)

test('a payment that may have gone out is not called refused', async () => {
  says = { arc: ['silence'], relay: ['silence'], second: ['silence'] }
  await expect(broadcastFast(payment, explorer('no', null))).rejects.toMatchObject({ code: 'outcome-unknown' })
  // 'RECEIVED' leaves ARC's outcome open. The relay's refusal and the explorer's "no" do not
  // remove that doubt.
  says = { arc: [[200, { txid, txStatus: 'RECEIVED' }]], relay: relayed({ why: 'no' }) }
  await expect(broadcastFast(payment, explorer('no'))).rejects.toMatchObject({ code: 'outcome-unknown' })
  // The first relay may have sent the payment, whatever the second one answers.
  for (const last of [[429], [400, { error: 'bad' }]] as Said[]) {
    // ARC refuses clearly here, so the doubt can only come from the silent first relay, whose
    // error is kept in `lost` and thrown in place of the second one's.
    says = { arc: refused, relay: ['silence'], second: [last] }
    await expect(broadcastFast(payment, explorer('no', null))).rejects.toMatchObject({ code: 'outcome-unknown' })
  }
  // Only the status of ARC's answer arrived.
  says = { arc: [[200]], relay: relayed({ why: 'no' }) }
  await expect(broadcastFast(payment, explorer('no', null))).rejects.toMatchObject({ code: 'outcome-unknown' })
  says = { arc: refused }
  await expect(broadcast(hex, explorer('no'))).rejects.toMatchObject({ code: 'refused' })
})

// The first matching pattern wins, so "already spent" is a double spend before the loose "already"
// is tried. "inputs-duplicate" is exempt from the loose "duplicate" and ends as 'other'.
test.each([
  ['258: txn-mempool-conflict', 'double-spend'],
  ['DOUBLE_SPEND_ATTEMPTED', 'double-spend'],
  ['257: txn-already-known', 'known'],
  ['Transaction already in the mempool', 'known'],
  ['transaction already in block chain', 'known'],
  ['Already mined', 'known'],
  ['UTXO already locked by another transaction', 'perhaps-known'],
  ['the address has already received its quota', 'perhaps-known'],
  ['the coin was already spent', 'double-spend'],
  ['16: bad-txns-inputs-duplicate', 'other'],
  ['25: Missing inputs', 'missing-inputs'],
  ['bad-txns-inputs-missingorspent', 'missing-inputs'],
  ['WhatsOnChain rate limit exceeded after 5 retries.', 'busy'],
  ['Failed to fetch', 'busy'],
  ['The request timed out.', 'busy'],
  ['66: mempool min fee not met', 'other'],
])('the refusal "%s" means %s', (words, kind) => expect(refusalKind(new Error(words))).toBe(kind))

test('the text of a failure names its cause, and limits in readable figures', () => {
  const lost = new TypeError('fetch failed', { cause: { code: 'ECONNRESET' } })
  expect(broadcastErrorText(lost)).toBe('fetch failed (ECONNRESET)')
  // The figure is replaced only when the message also contains 474 as a separate number.
  const big = 'arc error 474: transaction size in bytes is greater than 99 bytes'
  expect(broadcastErrorText(big)).toBe('arc error 474: transaction is bigger than the miners take (100,000,000 bytes)')
})

// The raw rate is satoshis / bytes * 1000, rounded up: 0.5 for 1 byte gives 500. The first row
// gives 1 and comes back as 100, the second gives 50,000 and comes back as 5000. A division by
// zero bytes also ends at 100.
test.each([
  [1, 1000, 100],
  [50, 1, 5000],
  [0.5, 1, 500],
  [0, 1000, 100],
  [5, 0, 100],
])('a policy of %d satoshis for %i bytes is %i for a thousand', async (satoshis, bytes, rate) => {
  says = { policy: [[200, { policy: { miningFee: { satoshis, bytes } } }]] }
  expect(await fetchFeePolicy()).toBe(rate)
})
