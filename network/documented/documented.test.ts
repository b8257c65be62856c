// Holds the app's clients and the local network against what the real services document, so that neither drifts away
// from it.
import { afterAll, afterEach, beforeAll, beforeEach, describe, expect, test, vi } from 'vitest'
import { broadcastManyViaArc, broadcastViaArc } from '#chain/broadcast/arc.ts'
import { fetchFeePolicy } from '#chain/broadcast/fee-policy.ts'
import { refusalKind } from '#chain/broadcast/refusals.ts'
import { WhatsOnChain } from '#chain/explorer/client.ts'
import { rawTxFromJungleBus } from '#chain/explorer/jungle-bus.ts'
import { classifyAddress } from '#chain/indexer/classify.ts'
import { tokenRowsOf } from '#chain/tokens/held-tokens.ts'
import { txidOf } from '#chain/tx/read.ts'
import { bellsBalance } from '#chains/bells/api.ts'
import { ethereumTokens } from '#chains/catalogue/ethereum-tokens.ts'
import { fetchChainPrices } from '#chains/catalogue/prices.ts'
import { solanaTokens } from '#chains/catalogue/solana-tokens.ts'
import { usdcHlBalance } from '#chains/hyperliquid/api.ts'
import { paymailDestination } from '#chains/paymail/destination.ts'
import { solBalance } from '#chains/solana/rpc.ts'
import { usdcSolBalance } from '#chains/solana/usdc.ts'
import { toHex } from '#common/bytes.ts'
import { codeOf } from '#common/errors.ts'
import { type Hosts, hosts, setHosts } from '#common/hosts.ts'
import { type Request as Ask, useRequest } from '#common/request.ts'
import { inscribe, makeToken } from '../assets.ts'
import { type Network, openNetwork } from '../open.ts'
import { answerer, type Routes } from '../service.ts'
import * as bsv from './bsv.ts'
import { ADDRESS, PIECE, SOL_OWNER, TOKEN, TXID } from './examples.ts'
import { otherThan } from './form.ts'
import { ordinals } from './ordinals.ts'
import * as others from './other-chains.ts'
import * as paymail from './paymail.ts'

/** By the service's name on the local network. */
const DOCUMENTED: Readonly<Record<string, Routes>> = {
  explorer: bsv.explorer,
  arc: bsv.arc,
  'policy-arc': bsv.policyArc,
  junglebus: bsv.jungleBus,
  ordinals,
  solana: others.solana,
  'token-search': others.tokenSearch,
  'ethereum-tokens': others.ethereumTokens,
  prices: others.prices,
  hyperliquid: others.hyperliquid,
  bells: others.bells,
  ...paymail,
}
/**
 * Each service gets its own answerer, made once from its routes and kept under the name that comes
 * first in its path on the local network.
 */
const answers = new Map(Object.entries(DOCUMENTED).map(([name, routes]) => [name, answerer(routes)]))

/** Answers a call to an address of the local network with what the documentation says. */
async function documented(url: string, init?: RequestInit): Promise<Response> {
  // The path of "/explorer/v1/bsv/main/chain/info" splits into "", "explorer" and the rest. The
  // empty first part is skipped, the second picks the service, and the others are joined again as
  // "/v1/bsv/main/chain/info".
  const [, name = '', ...path] = new URL(url).pathname.split('/')
  const answer = answers.get(name)
  // A call to the service's own address has no further parts and must give "", not "/": Solana's
  // only route is "POST " with nothing after the space.
  const rest = path.length > 0 ? `/${path.join('/')}` : ''
  return answer ? answer(new Request(url, init), rest, {}) : new Response('', { status: 404 })
}

const EVM = `0x${'ab'.repeat(20)}`

/** What a client asks about: in the documentation, and on the local network. */
interface Subject {
  address: string
  txid: string
  token: string
  sol: string
  evm: string
}

/**
 * Set once in `beforeAll` and shared by all tests below, which therefore see the same ledgers.
 */
let network: Network
let before: Hosts
let here: Subject
beforeAll(async () => {
  // A copy, so that `afterAll` can put back the addresses that held before the local network's
  // were set.
  before = { ...hosts }
  network = await openNetwork()
  setHosts(network.hosts)
  const { main, chains } = network
  const { txid } = main.pay(ADDRESS, 5_000)
  inscribe(main, ADDRESS, { map: { name: 'Owl' } })
  const token = makeToken(main, ADDRESS, { sym: 'LEAF', dec: 2 })
  main.mine()
  // Paid after the block was mined, so this payment still waits. The address thus has both
  // confirmed and unconfirmed entries whose form can be compared.
  main.pay(ADDRESS, 700)
  here = {
    address: ADDRESS,
    txid,
    token,
    sol: SOL_OWNER,
    evm: `0x${'ab'.repeat(20)}`,
  }
  // Every balance must be above zero: `otherThan` finds no differences in an empty list, so a
  // missing row would go unchecked. The amounts are in smallest units; 1_500_000_000 is 1.5 SOL.
  chains.coins.sol.pay(here.sol, 1_500_000_000n)
  chains.coins.usdcSol.pay(here.sol, 2_500_000n)
  chains.coins.usdcEth.pay(here.evm, 2_500_000n)
  chains.coins.usdcHl.pay(here.evm, 350_000_000n)
})
afterAll(async () => {
  setHosts(before)
  await network.close()
})

/** Set the clock forward for each test, so that clients no longer use answers from an earlier one. */
let time = Date.now()
/**
 * Undoes the latest `useRequest`. Some tests call it themselves halfway, and `afterEach` calls it
 * again, also after tests that replaced nothing, so calling it repeatedly must do no harm.
 */
let restore = () => {}
// The time adds up from test to test: the third one runs 45 minutes ahead. Only `Date` is faked,
// because real timers must go on for the calls to the local network.
beforeEach(() => {
  time += 900_000
  vi.useFakeTimers({ toFake: ['Date'], now: time })
})
afterEach(() => {
  restore()
  vi.useRealTimers()
})

/**
 * The subject for documented answers, made of the examples they contain. `here` is its
 * counterpart, with the txid and token that the local ledger made.
 */
const there: Subject = { address: ADDRESS, txid: TXID, token: TOKEN, sol: SOL_OWNER, evm: EVM }
/**
 * The shortest form of a transaction: version 1, no inputs, no outputs, lock time 0, which is 4 +
 * 1 + 1 + 4 bytes. It only has to be something to send, as the answers to it are given by the
 * tests.
 */
const TX = '01000000000000000000'

/**
 * `understood` is what the client must make of the documented answer, and only the first test of
 * each pair uses it. It may leave out fields, but its lists must have the right length and order:
 * in the histories, the waiting transaction comes before the confirmed one.
 */
const CLIENTS: readonly [name: string, ask: (about: Subject) => Promise<unknown>, understood: unknown][] = [
  [
    'histories',
    ({ address }) => new WhatsOnChain().history([address]),
    [{ address: ADDRESS, history: [{ tx_hash: 'ab'.repeat(32) }, { tx_hash: TXID, height: 620_539 }] }],
  ],
  [
    'balances',
    ({ address }) => new WhatsOnChain().balances([address]),
    [{ address: ADDRESS, balance: { confirmed: 1_000, unconfirmed: -400 } }],
  ],
  [
    'coins',
    ({ address }) => new WhatsOnChain().unspentAll(address),
    { result: [{ tx_hash: TXID, value: 1_000 }], capped: false },
  ],
  ['the tip', () => new WhatsOnChain().chainInfo(), { blocks: 620_540 }],
  ['a transaction', ({ txid }) => rawTxFromJungleBus(txid).then((hex) => txidOf(hex ?? '')), TXID],
  ['the fee', () => fetchFeePolicy(), 250],
  [
    'pieces and tokens',
    ({ address }) => classifyAddress(address, 'a'),
    {
      ordinals: [{ outpoint: PIECE, name: 'Owl' }],
      tokens: [{ id: TOKEN, symbol: 'LEAF', amount: '300', decimals: 2 }],
    },
  ],
  [
    'outputs of a token',
    ({ address, token }) => tokenRowsOf(address, token),
    { held: [{ outpoint: TOKEN, amt: '250' }] },
  ],
  ['SOL', ({ sol }) => solBalance(sol), 1_500_000_000n],
  ['USDC on Solana', ({ sol }) => usdcSolBalance(sol), 2_500_000n],
  ['tokens on Solana', ({ sol }) => solanaTokens(sol), [{ sym: 'USDC', amount: '2.5', usd: 2.5, known: true }]],
  ['tokens on Ethereum', ({ evm }) => ethereumTokens(evm), [{ sym: 'USDC', amount: '2.5', usd: 2.5, known: true }]],
  ['USDC on Hyperliquid', ({ evm }) => usdcHlBalance(evm), { perps: 150_000_000n, spot: 200_000_000n }],
  ['BELLS', () => bellsBalance('bel1'), 500n],
  ['prices', () => fetchChainPrices(), { sol: 150.5 }],
  [
    'a paymail that another host runs',
    () => paymailDestination('ann@hosted.example', 700),
    { reference: 'an-id-of-the-payment', outputs: [{ satoshis: 700 }] },
  ],
]

describe.each(CLIENTS)('%s', (_, ask, understood) => {
  test('are read as the service documents them', async () => {
    // From here on the client's requests are answered by `documented`, so nothing goes over the
    // network.
    restore = useRequest(documented)
    const told = await ask(there)
    // Some results are bare values, such as 250 or 500n. Wrapped in a record, they go through the
    // same partial match as the others.
    expect({ told }).toMatchObject({ told: understood })
  })

  test('are answered by the local network in that form', async () => {
    const differences: string[] = []
    let compared = 0
    // Passes each request on to the local network and asks the documentation the same question.
    // The client gets the real answer, so it can go on to further calls that depend on it, and
    // those are compared as well.
    const compare: Ask = async (url, init) => {
      const answer = await fetch(url, init)
      // A body can be read only once, so the comparison reads a clone and leaves the original to
      // the client.
      const given = await answer.clone().json()
      const wanted = await (await documented(url, init)).json()
      compared++
      differences.push(...otherThan(wanted, given))
      return answer
    }
    restore = useRequest(compare)
    await ask(here)
    // Without this, a client that made no call, for instance because it still had an answer, would
    // pass with nothing compared.
    expect(compared).toBeGreaterThan(0)
    expect(differences).toEqual([])
  })
})

const NOBODY = '1'.repeat(32)
const UNKNOWN = '00'.repeat(32)
/**
 * Turns a failure into its code, so that one `toBe` can check results and refusals alike.
 */
const outcome = (asked: Promise<unknown>) => asked.catch(codeOf)

test.each<[string, (about: Subject) => Promise<unknown>, unknown]>([
  ['USDC of somebody who never had any', () => usdcSolBalance(NOBODY), 0n],
  ['what spends an output that nothing spends', ({ txid }) => new WhatsOnChain().spentBy(txid, 1), null],
  ['what spends an output of no transaction', () => new WhatsOnChain().spentBy(UNKNOWN, 0), null],
  ['a transaction that nobody has', () => new WhatsOnChain().txKnown(UNKNOWN), false],
])('the local network answers as documented when it is asked for %s', async (_, ask, understood) => {
  // The same question is put twice, first to the documentation and then, after `restore`, to the
  // local network. Both must lead the client to exactly the same result.
  restore = useRequest(documented)
  expect(await outcome(ask(there))).toBe(understood)
  restore()
  expect(await outcome(ask(here))).toBe(understood)
})

test.each(Object.entries(bsv.ARC_STATES))('ARC calls a payment "%s": it is %s', async (txStatus, meaning) => {
  const said = { ...bsv.contested, txStatus }
  // The address that ends in "/txs" takes many payments and answers with a list; the one for a
  // single payment answers with a record.
  restore = useRequest(async (url) => Response.json(url.endsWith('/txs') ? [said] : said))
  const told = { taken: TXID, open: 'outcome-unknown', refused: 'refused' }
  // For a state that means "taken", the client returns the txid from ARC's answer: `TXID` is not
  // the id of `TX`.
  expect(await outcome(broadcastViaArc(TX))).toBe(told[meaning])
  // When many are sent at once, a payment that may have gone out never counts as refused.
  const [one] = await broadcastManyViaArc([TX])
  if (meaning === 'open' && one && !one.ok) expect(refusalKind(one.why)).toBe('busy')
})

test('a payment that ARC refuses counts as refused, and the local network refuses it in the same form', async () => {
  restore = useRequest(async () => Response.json(bsv.arcRefusal, { status: bsv.arcRefusal.status }))
  expect(await outcome(broadcastViaArc(TX))).toBe('refused')
  restore()
  // A single byte is too short for a transaction, so the local network has to refuse it as
  // malformed. The call goes out directly, because the client would hide the status and the body.
  const answer = await fetch(`${hosts.arc}/v1/tx`, { method: 'POST', body: JSON.stringify({ rawTx: '00' }) })
  expect([answer.status, otherThan(bsv.arcRefusal, await answer.json())]).toEqual([463, []])
})

test('a payment is taken, or contested, as ARC documents it', async () => {
  restore = useRequest(documented)
  expect(await broadcastViaArc(TX)).toBe(TXID)
  restore()
  restore = useRequest(async () => Response.json(bsv.contested))
  await expect(broadcastViaArc(TX)).rejects.toMatchObject({ code: 'outcome-unknown' })
  restore()
  // A transaction that the ledger already holds is sent again, which saves building a valid one.
  const taken = [...network.main.transactions()].at(-1)
  const answer = await fetch(`${hosts.arc}/v1/tx`, {
    method: 'POST',
    headers: { 'content-type': 'application/json' },
    body: JSON.stringify({ rawTx: toHex(taken?.raw ?? new Uint8Array()) }),
  })
  // A refusal would not pass here, since its fields `type` and `detail` are not in `contested`.
  expect(otherThan(bsv.contested, await answer.json())).toEqual([])
})

// In order: values do not matter, types and extra fields do; a row may match any documented row,
// and fields may be absent; if no row matches, the differences from the first are told; "*" stands
// for any name.
test.each([
  [{ a: 1 }, { a: 2 }, []],
  [{ a: 1 }, { a: '2', b: 1 }, ['answer.a: string, documented as number', 'answer.b: not documented']],
  [[{ a: 1 }, { b: 1 }], [{ b: 2 }], []],
  [{ list: [{ a: 1 }] }, { list: [{ c: 1 }] }, ['answer.list.0.c: not documented']],
  [{ '*': { usd: 1 } }, { any: { usd: 'x' } }, ['answer.any.usd: string, documented as number']],
])('differences from the documented answer %j are found in %j', (wanted, given, differences) =>
  expect(otherThan(wanted, given)).toEqual(differences),
)
