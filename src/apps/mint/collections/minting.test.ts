import '../../../../test/page-in-node.ts'
import { afterEach, beforeEach, expect, test, vi } from 'vitest'
import { txidOf } from '#chain/tx/read.ts'
import { heardNetworkTime } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { useRequest } from '#common/request.ts'
import { orderId } from '#people/paying/one-purchase.ts'
import { type FakeFacade, fakeFacade } from '../../../../test/fake-facade.ts'
import { IDENTITY, newWalletState } from '../../../../test/samples.ts'
import type { Collection } from './collection.ts'
import { finishPendingMints, mintOrders, mintPiece } from './minting.ts'

const HOUR_MS = 3_600_000
const PAID = 'ab'.repeat(32)
const OWLS: Collection = {
  id: 'owls',
  name: 'Owls',
  description: '',
  status: 'live',
  supply: 9,
  minted: 0,
  featured: false,
  creator: '1maker',
  houseCutSats: 3000,
  creatorCutSats: 9000,
  houseAddress: '1house',
  housePays: [],
  royaltyBps: 0,
  width: 1,
  height: 1,
  mode: 'both',
  layers: [],
}
const OWL = { txid: 'cd'.repeat(32), number: 3, traits: [['Sky', 'Night']] }

type Answer = [status: number, body: object]
let canMint: Answer
/** The answers to mints, in order; the last one repeats. */
let mints: Answer[]
let asked: number
/** Txid → hex. */
const onChain = new Map<string, string>()
let houseCutSats: number
let clockAhead: number
let facade: FakeFacade
let putBack: () => void

beforeEach(() => {
  vi.useFakeTimers()
  localStorage.clear()
  onChain.clear()
  canMint = [200, { ok: true }]
  mints = [[200, OWL]]
  asked = 0
  houseCutSats = OWLS.houseCutSats
  clockAhead = 0
  putBack = useRequest(async (url, init) => {
    if (url.includes('/can-mint')) return Response.json(canMint[1], { status: canMint[0] })
    if (url.endsWith('/collections/owls')) return Response.json({ collection: { ...OWLS, houseCutSats }, pieces: [] })
    const txid = /\/(?:rawtx|tx)\/([0-9a-f]{64})/.exec(url)?.[1]
    if (txid) return Response.json({ hex: onChain.get(txid) }, { status: onChain.has(txid) ? 200 : 404 })
    const time = Date.now() - clockAhead
    if (url.endsWith('/api/price')) return Response.json({ usd: 50, at: Math.floor(time / 1000) })
    if (url.endsWith('/v1/policy')) return Response.json({ timestamp: new Date(time).toISOString() })
    // The network's clock is a minute ahead, and the network refuses signatures that are more than ten minutes off.
    const { t } = JSON.parse(String(init?.body))
    if (Math.abs(time / 1000 + 60 - t) > 600) return Response.json({ error: 'Not signed just now.' }, { status: 400 })
    const [status, body] = mints[Math.min(asked++, mints.length - 1)] ?? [500, {}]
    return Response.json(body, { status })
  })
  facade = fakeFacade({
    wallet: {
      identityAddress: IDENTITY,
      signRecord: async (record) => ({ ...record, pub: IDENTITY.pub, sig: '' }),
      send: async ({ onSigned }) => {
        onSigned?.({ txid: PAID, rawTx: '' })
        return { txid: PAID, fee: 1, rawTx: '', satoshisSent: 1, inputsUsed: 1, sourcesUsed: [], ...REST }
      },
    },
  })
})
afterEach(() => {
  putBack()
  heardNetworkTime(Date.now())
  vi.useRealTimers()
})
const REST = { change: 0, changeOutputs: 0, changeSourceId: '', state: newWalletState() }

async function mint(): Promise<unknown> {
  const minted = mintPiece(OWLS, '', () => {}).catch((error: Error) => error.message)
  await vi.runAllTimersAsync()
  return minted
}
async function finish(refused?: (why: string) => void): Promise<number> {
  const finished = finishPendingMints(refused)
  await vi.runAllTimersAsync()
  return finished
}
const payments = () => facade.argsOf('wallet.send').length

test('a piece is paid for once, to the network and the maker', async () => {
  expect(await mint()).toEqual(OWL)
  expect(facade.argsOf('wallet.send')).toMatchObject([
    [{ to: '1house', satoshis: 3000, extraOutputs: [{ to: '1maker', satoshis: 9000 }] }],
  ])
  expect(mintOrders.paid()).toEqual([])
})

test('pressing twice at once mints and pays only once', async () => {
  expect(await Promise.all([mint(), mint()])).toMatchObject([OWL, OWL])
  expect(payments()).toBe(1)
})

test('if the user switches wallets while the network is asked, the other wallet pays nothing', async () => {
  facade.set({
    wallet: {
      identityAddress: vi
        .fn(() => ({ ...IDENTITY, address: '1ben' }))
        .mockReturnValueOnce(IDENTITY)
        .mockReturnValueOnce(IDENTITY),
    },
  })
  expect(await mint()).toContain('You switched to another wallet')
  expect([payments(), mintOrders.paid()]).toEqual([0, []])
})

test.each<[string, Answer, string | null]>([
  [
    'an answer that says no stops it',
    [200, { ok: false, error: 'Sold out.', hint: 'Try another.' }],
    'Sold out. Try another.',
  ],
  ['a "no" without a reason stops it', [403, { ok: false, error: 'Forbidden' }], 'The network will not mint this.'],
  ['a refusal with a reason stops it', [410, { error: 'Sold out.' }], 'Sold out.'],
  ['a broken network does not stop it', [503, { error: 'Down.' }], null],
])('before a mint is paid for, %s: %j', async (_, answer, told) => {
  canMint = answer
  const result = await mint()
  expect([result, payments()]).toEqual(told ? [told, 0] : [OWL, 1])
})

test('nothing is paid if the price has changed', async () => {
  houseCutSats = 5000
  expect(await mint()).toContain('Its price has changed')
  expect(payments()).toBe(0)
})

test.each<[Answer[], unknown, pending: number]>([
  [
    [
      [409, { error: 'not seen' }],
      [429, {}],
      [500, {}],
      [200, OWL],
    ],
    OWL,
    0,
  ],
  // Proxies and firewalls send answers like these, too.
  [
    [
      [404, {}],
      [403, {}],
      [404, { error: 'Not Found', statusCode: 404 }],
      [401, { error: 'Unauthorized' }],
      [400, { error: 'HTTP 400: Bad Request.', message: 'Bad Request' }],
      [200, OWL],
    ],
    OWL,
    0,
  ],
  [
    [
      [500, {}],
      [400, { error: 'That payment was already used.' }],
    ],
    null,
    0,
  ],
  [
    [[400, { error: 'That payment was already used.' }]],
    'That payment was already used. If you press again, you pay again. (paid in abababababab…)',
    0,
  ],
  [[[400, { error: 'No.' }]], 'No. If you press again, you pay again. (paid in abababababab…)', 0],
  [[[409, { error: 'not seen' }]], expect.stringContaining('Your payment is safe (abababababab…)'), 1],
])('a mint that was paid for succeeds, fails or waits, as the network answers: %j', async (answers, told, pending) => {
  mints = answers
  expect([await mint(), mintOrders.paid().length]).toEqual([told, pending])
})

test('a mint that the network was too busy for is finished later, by the identity that paid', async () => {
  mints = [[409, {}]]
  await mint()
  mints = [[200, OWL]]
  const other = { ...IDENTITY, address: '1other' }
  facade.set({ wallet: { identityAddress: other } })
  expect([await finish(), mintOrders.paid().length]).toEqual([0, 1])
  facade.set({ wallet: { identityAddress: IDENTITY } })
  expect([await finish(), mintOrders.paid().length, payments()]).toEqual([1, 0, 1])
})

test.each<[string, Answer, ...unknown[]]>([
  ['made', [200, OWL], 1, []],
  ['refused', [410, { error: 'Sold out.' }], 0, [['Sold out. (paid in abababababab…)']]],
])(
  'if a paid piece is %s while the wallet is locked, the user is told at the next look',
  async (_, answer, came, told) => {
    const signRecord = <R>(record: R) => {
      announce('quenrix:locking')
      return { ...record, pub: IDENTITY.pub, sig: '' }
    }
    facade.set({ wallet: { signRecord } })
    mints = [answer, answer[0] === 200 ? [400, { error: 'That payment was already used.' }] : answer]
    await mint()
    facade.set({ wallet: { signRecord: (record) => ({ ...record, pub: IDENTITY.pub, sig: '' }) } })
    const refused = vi.fn()
    expect([await finish(refused), refused.mock.calls, mintOrders.paid().length]).toEqual([came, told, 0])
  },
)

test('the user is told if a paid mint is refused later', async () => {
  mints = [[409, {}]]
  await mint()
  mints = [[410, { error: 'Sold out.' }]]
  const refused = vi.fn()
  expect([await finish(refused), mintOrders.paid().length]).toEqual([0, 0])
  expect(refused.mock.calls).toEqual([['Sold out. (paid in abababababab…)']])
})

test.each([HOUR_MS, -HOUR_MS])(
  'a piece is minted and paid for once, even if the clock is %i ms ahead',
  async (ahead) => {
    clockAhead = ahead
    expect([await mint(), payments()]).toEqual([OWL, 1])
  },
)

test('a piece is minted even if the network sees its payment only after ten minutes', async () => {
  mints = [...Array.from({ length: 41 }, (): Answer => [409, {}]), [200, OWL]]
  expect(await mint()).toEqual(OWL)
})

test('if the user switches identities after paying, the mint waits for the identity that paid', async () => {
  const other = '0279be667ef9dcbbac55a06295ce870b07029bfcdb2dce28d959f2815b16f81798'
  facade.set({ wallet: { signRecord: async (record) => ({ ...record, pub: other, sig: '' }) } })
  expect(await mint()).toContain('Your payment is safe')
  expect([asked, mintOrders.paid().length]).toEqual([0, 1])
})

test.each([
  ['outcome-unknown', 1, 'Your payment may have gone out. If it did, Mint finishes this the next time you open it.'],
  ['declined', 0, 'No.'],
] as const)('a payment that ends with "%s" leaves %i mint to finish later', async (code, pending, told) => {
  facade.set({
    wallet: {
      send: async ({ onSigned }) => {
        onSigned?.({ txid: PAID, rawTx: '' })
        throw new Failure(code, 'No.')
      },
    },
  })
  expect(await mint()).toBe(told)
  expect(mintOrders.paid()).toHaveLength(pending)
})

test('opening Mint during a payment does not finish the mint, and pressing again afterwards does not pay again', async () => {
  const hex = '01000000000000000000'
  const pay = txidOf(hex)
  onChain.set(pay, hex)
  let come = 0
  facade.set({
    wallet: {
      send: async ({ onSigned }) => {
        onSigned?.({ txid: pay, rawTx: '' })
        come = await finishPendingMints()
        throw new Failure('outcome-unknown', 'No answer.')
      },
    },
  })
  expect([await mint(), come]).toEqual([expect.stringContaining('Your payment may have gone out'), 0])
  expect([await mint(), payments()]).toEqual([{ ...OWL, isFromBefore: true }, 1])
})

test('a mint is not paid for again just because no service knows its payment yet', async () => {
  facade.set({ wallet: { state: newWalletState() } })
  await mintOrders.buy(orderNow(), async (onSigned) => {
    onSigned({ txid: PAID, rawTx: '' })
    return { txid: PAID }
  })
  expect([await mint(), payments()]).toEqual([{ ...OWL, isFromBefore: true }, 0])
})

test.each([
  ['yesterday is minted', 1, 1],
  ['fifteen days ago is given up without asking the network', 15, 0],
])('a piece that an earlier version of the app paid for %s', async (_, days, came) => {
  const req = { p: 'morvik-collection-mint', id: 'owls', a: IDENTITY.address, pay: PAID, seed: '' }
  const ts = Date.now() - days * 86_400_000
  localStorage.setItem('quenrix.mint.pending', JSON.stringify([{ id: 'owls', req, pay: PAID, ts }]))
  expect([await finish(), mintOrders.paid(), asked, payments()]).toEqual([came, [], came, 0])
  expect(await finish()).toBe(0)
})

test('a paid piece is still minted if the clock was years ahead when it was paid for', async () => {
  await mintOrders.buy({ ...orderNow(), at: Date.now() + 3 * 365 * 86_400_000 }, async () => ({ txid: PAID }))
  expect(await finish()).toBe(1)
})

const said = { id: 'owls', a: IDENTITY.address, seed: '' }
const orderNow = () => ({ id: orderId(said.a, [said.id, said.seed]), at: Date.now(), said })

test('checking five payments that never left takes less than 200 seconds', async () => {
  mints = [[409, { error: 'Not seen yet.' }]]
  const begun = Date.now()
  for (const txid of ['01', '02', '03', '04', '05']) await mintOrders.buy(orderNow(), async () => ({ txid }))
  expect(await finish()).toBe(0)
  expect(Date.now() - begun).toBeLessThan(200_000)
})

test('a paid piece is not paid for again, even if an earlier payment for it never left', async () => {
  const hex = '01000000000000000000'
  const paid = txidOf(hex)
  for (const txid of ['ef'.repeat(32), paid]) await mintOrders.buy(orderNow(), async () => ({ txid }))
  onChain.set(paid, hex)
  expect([await mint(), payments()]).toEqual([{ ...OWL, isFromBefore: true }, 0])
})
