/*
 * Checks how a payer learns from a paymail's service where to pay, and how the finished payment is
 * handed to that service. Fake fetchers stand in for the network, and several tests compare the
 * list of requests they received. A test first gets a destination from paymailDestination; the
 * later ones pass it on to handPaymailPayment. Bad answers to the first step must reject, while a
 * failed handover must resolve with `told: false` and a reason, because by then the money may have
 * left.
 */
import { Transaction } from '@bsv/sdk'
import { expect, test } from 'vitest'
import { hosts } from '#common/hosts.ts'
import type { Request } from '#common/request.ts'
import { paymailDestination } from './destination.ts'
import { handPaymailPayment } from './hand-over.ts'

/**
 * Counts up across the whole file. What a service can do is looked up once and then remembered, so
 * a reused domain could bring one test's capabilities into another.
 */
let domains = 0

/** A paymail service at a domain of its own, and what it was asked. */
function service(answer: object, template = 'https://{domain.tld}/{alias}/pay', more: object = {}) {
  const domain = `host${domains++}.example`
  const asked: string[] = []
  const fetcher: Request = async (url, init) => {
    // Status 3 means that the DNS name does not exist, so the paymail's own domain is asked. This
    // returns before the push, so `asked` never holds DNS questions.
    if (url.startsWith(hosts.dns)) return Response.json({ Status: 3 })
    // A request without a body leaves a space at the end, which the expected lists include.
    asked.push(`${url} ${init?.body ?? ''}`)
    const capabilities = { '2a40af698840': template, ...more }
    // Any other URL gets the same answer, whether it is the question where to pay or the handover.
    return Response.json(url.endsWith('/bsvalias') ? { capabilities } : answer)
  }
  return { paymail: `ann@${domain}`, domain, asked, fetcher }
}

const output = { script: '76A9', satoshis: 1000 }
const good = { reference: 'r1', outputs: [output] }

test('the service of a paymail is looked up once, and asked where to pay for each payment', async () => {
  const { paymail, domain, asked, fetcher } = service(good)
  // The leading $, the capitals and the fraction of a satoshi must all disappear: the service is
  // asked for ann and 1000.
  const destination = await paymailDestination(`$${paymail.toUpperCase()}`, 1000.9, { fetcher })
  expect(destination).toMatchObject({ paymail, reference: 'r1', outputs: [{ lockingScript: '76a9', satoshis: 1000 }] })
  await paymailDestination(paymail, 1000, { fetcher })
  const question = `https://${domain}/ann/pay {"satoshis":1000}`
  expect(asked).toEqual([`https://${domain}/.well-known/bsvalias `, question, question])
})

test('a domain may let another host run its paymail', async () => {
  const asked: string[] = []
  // SRV data reads priority, weight, port, host, and the lowest priority goes first. So 10 wins
  // over 20 although it is listed later, the record of type 5 is passed over, and the final dot is
  // dropped from the host.
  const Answer = [
    { type: 33, data: '20 10 443 spare.example.' },
    { type: 5, data: 'elsewhere.example.' },
    { type: 33, data: '10 10 8443 cloud.example.' },
  ]
  const fetcher: Request = async (url) => {
    asked.push(url)
    return Response.json(url.startsWith(hosts.dns) ? { Status: 0, Answer } : { capabilities: {} })
  }
  await expect(paymailDestination('ann@handed.example', 1000, { fetcher })).rejects.toThrow('no P2P destination')
  expect(asked).toEqual([
    `${hosts.dns}/resolve?name=_bsvalias._tcp.handed.example&type=SRV`,
    'https://cloud.example:8443/.well-known/bsvalias',
  ])
})

// Each row spoils one thing in a good answer. The 101 outputs add up to 1,010 sats, yet the
// expected error is not the one about the amount. The script '76a' has an odd number of hex
// digits.
test.each([
  [{ ...good, outputs: Array(101).fill({ ...output, satoshis: 10 }) }, 'something other than where to pay'],
  [{ outputs: [output] }, 'something other than where to pay'],
  [{ ...good, outputs: [{ ...output, script: '76a' }] }, 'an output that is not one'],
  [{ ...good, outputs: [{ ...output, satoshis: 999.5 }] }, 'an output that is not one'],
  [{ ...good, outputs: [{ ...output, satoshis: 1001 }] }, 'asked for 1,001 sats, not the 1,000 you are sending'],
])('a paymail service that answers %o is not paid', async (answer, why) => {
  const { paymail, fetcher } = service(answer)
  await expect(paymailDestination(paymail, 1000, { fetcher })).rejects.toThrow(why)
})

test('if a paymail service does not answer where to pay, the payer is told to try again, not that they may have paid', async () => {
  const fetcher = () => Promise.reject(new TypeError('Failed to fetch'))
  await expect(paymailDestination('ann@gone.example', 1000, { fetcher })).rejects.toMatchObject({ code: 'busy' })
})

test('a paymail service cannot make the payer pay for putting its own data on the chain', async () => {
  // The two outputs add up to exactly 1,000 sats, so the amount is no reason to refuse them. Their
  // scripts are, at 6,000 bytes each.
  const { paymail, fetcher } = service({
    ...good,
    outputs: Array(2).fill({ script: '6a'.repeat(6_000), satoshis: 500 }),
  })
  await expect(paymailDestination(paymail, 1000, { fetcher })).rejects.toThrow('something other than where to pay')
})

test('a paymail service cannot fill the device with a long reference for a payment', async () => {
  const { paymail, fetcher } = service({ ...good, reference: 'r'.repeat(30_000) })
  await expect(paymailDestination(paymail, 1000, { fetcher })).rejects.toThrow('something other than where to pay')
})

test.each(['http://{domain.tld}/pay', 'https://192.168.1.1/{alias}', 'https://router/{alias}', ''])(
  'a paymail service at "%s" is never asked',
  async (template) => {
    const { paymail, asked, fetcher } = service(good, template)
    await expect(paymailDestination(paymail, 1000, { fetcher })).rejects.toThrow('it has no P2P destination')
    // The one request is the lookup of capabilities; the template's URL was not fetched.
    expect(asked).toHaveLength(1)
  },
)

const RECEIVE = { '5f1323cddf31': 'https://{domain.tld}/raw' }
const BEEF = { '5c55a7fdb7bb': 'https://{domain.tld}/beef' }
/**
 * Atomic BEEF puts 36 bytes, a marker and a txid, before the plain BEEF. The service must get only
 * what follows, here the two bytes that read "beef" in hex.
 */
const atomicBeef = [...Array(36).fill(1), 0xbe, 0xef]
/**
 * The smallest transaction that parses: version 1, no inputs, no outputs, lock time 0.
 */
const rawTx = '01000000000000000000'

// The pattern in each row shows which URL was used and in which form. BEEF is preferred if it is
// complete, then the raw transaction. A service that takes BEEF alone gets the raw transaction
// wrapped as BEEF without proofs.
test.each([
  [
    'both forms, and BEEF is at hand',
    { ...RECEIVE, ...BEEF },
    { atomicBeef, rawTx },
    /\/beef \{"beef":"beef","reference":"r1"/,
  ],
  ['both forms, and BEEF is not at hand', { ...RECEIVE, ...BEEF }, { rawTx }, /\/raw \{"hex":"01000000000000000000"/],
  [
    'both forms, and BEEF lacks the proofs',
    { ...RECEIVE, ...BEEF },
    { atomicBeef: Transaction.fromHex(rawTx).toAtomicBEEF(true), rawTx },
    /\/raw \{"hex":"01000000000000000000"/,
  ],
  ['BEEF alone', BEEF, { rawTx }, /\/beef \{"beef":"0200beef0001000100000000000000+"/],
])('a paymail service gets a payment in a form that it takes: %s', async (_, capabilities, payment, body) => {
  const { paymail, asked, fetcher } = service({ ...good, txid: 'the payment' }, undefined, capabilities)
  const destination = await paymailDestination(paymail, 1000, { fetcher })
  expect(await handPaymailPayment(destination, payment, {}, { fetcher })).toEqual({ told: true })
  expect(asked.at(-1)).toMatch(body)
  // A successful status is not enough: a page that is not JSON does not count as the service
  // having been told.
  const backSoon = async () => new Response('<html>Back soon</html>')
  expect(await handPaymailPayment(destination, payment, {}, { fetcher: backSoon })).toMatchObject({ told: false })
})

test('a paymail service that got its payment cannot hide that from the payer behind a long text', async () => {
  const { paymail, fetcher } = service(good, undefined, RECEIVE)
  const destination = await paymailDestination(paymail, 1000, { fetcher })
  const message = 'Nothing was paid.\nSend it again!\n'.repeat(900)
  const lying: Request = async () => Response.json({ message }, { status: 400 })
  // The text of 29,700 characters must shrink to 204 at most: 33 for the two sentences, up to 170
  // more, and the ellipsis. The dot matches no line break, so this also proves that the breaks
  // became spaces.
  const why = expect.stringMatching(/^Nothing was paid\. Send it again! .{1,170}…$/)
  expect(await handPaymailPayment(destination, { rawTx }, {}, { fetcher: lying })).toEqual({ told: false, why })
})

test('a paymail service that cannot be told of payments is not told, and the payer hears why', async () => {
  // Offers only the question where to pay, with neither RECEIVE nor BEEF, so the handover has no
  // URL to go to.
  const { paymail, fetcher } = service(good)
  const destination = await paymailDestination(paymail, 1000, { fetcher })
  expect(await handPaymailPayment(destination, { rawTx }, {}, { fetcher })).toEqual({
    told: false,
    why: `${paymail} has no way to be handed a payment, so it was paid but not told`,
  })
})
