import '../../../../test/page-in-node.ts'
import { beforeEach, expect, test, vi } from 'vitest'
import { Failure } from '#common/errors.ts'
import { setHosts } from '#common/hosts.ts'
import { useRequest as answerRequests } from '#common/request.ts'
import { listCacheClear } from '#common/storage/list-cache.ts'
import type { FoundingResult } from '#common/types/facade-assets.ts'
import { fakeFacade } from '../../../../test/fake-facade.ts'
import { sampleState } from '../../../../test/samples.ts'
import { LandData } from '../data/land-data.ts'
import { Market } from '../market/market.ts'
import { Founding, isUnderWay } from './founding.ts'
import { OwnDeeds } from './own-deeds.ts'
import { queuedParcels } from './queue.ts'
import { foundingSummary } from './said.ts'

const CARD = `${'c'.repeat(64)}_0`
setHosts({ reader: 'https://reader.invalid' })
const reader = async (url: string) => {
  if (url.endsWith('/txos/outpoints'))
    return Response.json([{ outpoint: CARD, data: { insc: {}, map: { p: 'morvik-deed', parcel: '7.3' } } }])
  if (url.includes('/sponsor/')) return Response.json({ txid: 'a'.repeat(64) })
  if (url.includes('/deed/')) return Response.json({ outpoint: CARD, card: CARD })
  if (url.includes('/free?')) return Response.json({ parcels: ['5.3'] })
  if (url.includes('/170.')) return Response.json({ vykOnly: true, mayFound: false })
  if (url.includes('/parcels/9?')) return Response.json({ parcels: [{ parcel: '9.1', founder: '1Bob' }] })
  if (url.includes('/parcel/8.')) return Response.json({ founded: true })
  return Response.json({ priceSats: url.includes('/180.') ? 900 : 700 })
}
beforeEach(() => {
  listCacheClear()
  answerRequests(reader)
})

function open() {
  const data = new LandData()
  const own = new OwnDeeds(data)
  return { data, own, founding: new Founding(data, own), market: new Market(data, own) }
}

const state = { ...sampleState(), spendableSatoshis: 21_500 }
const result: FoundingResult = {
  founded: ['1.0'],
  skipped: [],
  waiting: ['1.1'],
  failed: [{ parcels: ['1.2'], why: 'refused' }],
  txids: [],
  paid: 1_000,
  fee: 5,
  cards: null,
}

test.each([
  [new Failure('busy', 'The reader could not be read. Ask again.'), 'nothing was paid'],
  [new Failure('busy', 'the reader answered 503'), 'nothing was paid'],
  [new Failure('outcome-unknown', 'It may have gone out all the same.'), 'It may have gone out'],
  [new Failure('taken', '5.3 is founded already'), null],
])(
  'when founding a plot fails, the steps end, and the user is told whether anything was paid: %s',
  async (foundParcel, note) => {
    fakeFacade({ wallet: { state, foundParcel } })
    const { founding } = open()
    await founding.foundOne('5.3', 20_000)
    const { step } = founding.now()
    expect(isUnderWay(step)).toBe(false)
    if (note) expect(step?.note).toContain(note)
    else expect(step).toBeNull()
  },
)

test('a user who paid for a plot a moment too late is told that it belongs to somebody else', async () => {
  vi.useFakeTimers()
  fakeFacade({ wallet: { state, foundParcel: { record: '', parcel: '5.3', paid: 700 } } })
  answerRequests(async (url) => Response.json(url.includes('/parcel/5.3') ? { founder: '1Bob' } : { deeds: [] }))
  const { founding, own } = open()
  own.setAddress('1Ann')
  await founding.foundOne('5.3', 700)
  expect(founding.now().step).toMatchObject({ at: 'done', failed: false })
  await vi.advanceTimersByTimeAsync(5_000)
  expect(founding.now().step).toMatchObject({ failed: true, note: expect.stringContaining('it is theirs') })
  vi.useRealTimers()
})

test('nothing is paid before the user has seen the price', async () => {
  const facade = fakeFacade({
    wallet: { state, foundParcel: { record: '', parcel: '', paid: 0 }, foundParcels: result },
  })
  const { founding } = open()
  await founding.foundOne('5.3', null)
  expect(founding.now().question).toEqual({ ids: ['5.3'], sats: 700 })
  await founding.ask(['5.3', '5.4'])
  expect(founding.now().question?.sats).toBe(1_400)
  await founding.foundOne('5.3', 20_001)
  expect(founding.now().step?.note).toMatch(/about 21,501 sats .* has 21,500 .* Add 1 sats/)
  expect(facade.argsOf('wallet.foundParcel')).toEqual([])
  await founding.foundOne('5.3', 20_000)
  expect(facade.argsOf('wallet.foundParcel')).toEqual([['5.3', 20_000]])
})

test('a question about plots in several districts leaves out those that the user may not found, and adds up the prices', async () => {
  fakeFacade({ wallet: { state } })
  const { founding, data } = open()
  await founding.ask(['5.3', '170.0', '180.1', '5.4'])
  expect(founding.now().question).toEqual({ ids: ['5.3', '5.4', '180.1'], sats: 2_300 })
  expect(data.facts.message).toBe('This district is for holders of a Glimwick.')
})

test('a plot that somebody holds is not offered with the others', async () => {
  fakeFacade({ wallet: { state } })
  const { founding } = open()
  await founding.ask(['9.0', '9.1', '9.2'])
  expect(founding.now().question).toEqual({ ids: ['9.0', '9.2'], sats: 1_400 })
})

test('if all plots that were asked for are taken, the user is told so, and asked nothing', async () => {
  fakeFacade({ wallet: { state } })
  const { founding, data } = open()
  await founding.ask(['8.0', '8.1'])
  expect(founding.now().question).toBeNull()
  expect(data.facts.message).toBe('Somebody has founded that land already.')
})

test('after founding many plots, only those that failed stay in the queue, and the summary says what was paid', async () => {
  fakeFacade({ wallet: { foundParcels: result } })
  queuedParcels.add(...['1.0', '1.1', '1.2', '9.9'].map((parcel) => ({ parcel })))
  const { founding } = open()
  await founding.foundMany(['1.0', '1.1', '1.2'], 1_500)
  expect(queuedParcels.all().map(({ parcel }) => parcel)).toEqual(['1.2', '9.9'])
  expect(founding.now().run?.note).toBe(foundingSummary(result))
  expect(foundingSummary(result)).toBe(
    '1 plot is yours. 1 plot is paid for, but the network has not listed it yet; press Draw deed cards once it has. ' +
      '1 plot did not go through (refused); try those again. Paid 1,000 sats for the land.',
  )
})

test.each([
  ['that the wallet lists', '7.3', '7.4'],
  ['that the wallet does not list yet', '7.4', null],
])(
  'if the reader mistakes another piece for a deed, that piece is not put up for sale: one %s',
  async (_, parcel, listed) => {
    const [piece] = sampleState().ordinals
    if (!piece) throw new Error('The sample has no piece.')
    const ordinals = listed ? [{ ...piece, outpoint: CARD, map: { p: 'morvik-deed', parcel: listed } }] : []
    const facade = fakeFacade({ wallet: { state: { ...state, ordinals } } })
    const { data, market } = open()
    await market.list(parcel, '2500')
    expect(data.facts.message).toContain(`mistakes another piece in your wallet for the deed of plot ${parcel}`)
    expect(facade.argsOf('wallet.listOrdinal')).toEqual([])
  },
)

test.each([
  [
    { stopped: 'No answer from the network. It may have gone out all the same.', unsure: true as const },
    'Plot 7.3: No answer from the network.',
  ],
  [{ skipped: [`${CARD}: you bought it a moment ago`], unsure: true as const }, 'Plot 7.3: you bought it a moment ago'],
  [{ skipped: [`${CARD}: bought by someone else first`] }, 'Plot 7.3 was not bought: bought by someone else first'],
])('the user is told whether a plot was not bought, or may have been paid for: %o', async (outcome, told) => {
  const nothing = { txids: [], bought: 0, got: [], skipped: [], paid: 0, fee: 0, state }
  const facade = fakeFacade({ wallet: { buyListings: { ...nothing, ...outcome } } })
  const { data, market } = open()
  const seller = { seller: '1Bob', since: 0 }
  await market.buy({ parcel: '7.3', height: 7, idx: 3, price: 500, outpoint: CARD, ...seller })
  expect(data.facts.message).toContain(told)
  expect(facade.argsOf('wallet.buyListings')).toEqual([[[{ outpoint: CARD, price: 500 }]]])
})

test('claiming a free plot pays nothing, even if the plot has a price by now', async () => {
  const facade = fakeFacade({ wallet: { foundParcels: result } })
  await open().founding.claimFree(1, 0)
  expect(facade.argsOf('wallet.foundParcels')).toEqual([[['5.3'], { cards: true, most: 0 }]])
})

test('a founder who cannot afford a plot is offered free ones, but not one who cannot afford deed cards', async () => {
  const short = new Failure('short-of-coins', 'Not enough BSV.')
  fakeFacade({ wallet: { foundParcels: short, drawDeedCards: short } })
  answerRequests(async (url) => Response.json(url.includes('?for=') ? { free: true } : {}))
  const { founding, own } = open()
  own.setAddress('1Ann')
  await vi.waitFor(() => expect(own.now().isFounder).toBe(true))
  await founding.drawCards(['5.3'])
  expect(founding.now().run).toMatchObject({ failed: true, offerFree: [] })
  await founding.foundMany(['5.3'], 700)
  expect(founding.now().run).toMatchObject({ failed: true, offerFree: ['5.3'] })
})

test('if a founder switches wallets while many free plots are founded, the other wallet signs nothing', async () => {
  const { founding, own } = open()
  own.setAddress('1Ann')
  const signRecord = (record: object) => {
    own.setAddress('1Bob')
    return { ...record, pub: '', sig: '' } as never
  }
  const facade = fakeFacade({ wallet: { signRecord } })
  await founding.foundByHouse(Array.from({ length: 1_500 }, (_, at) => `5.${at}`))
  expect(founding.now().run).toMatchObject({ running: false, failed: true, done: 1_000 })
  // The reader may still list these plots as free. They must not be offered again.
  expect([founding.now().paid.size, founding.now().paid.get('5.999')]).toEqual([1_000, '1Ann'])
  expect(facade.argsOf('wallet.signRecord')).toHaveLength(1)
})

test('deeds that could not be read appear once the reader answers again', async () => {
  vi.useFakeTimers()
  let isDown = true
  answerRequests(async (url) => {
    if (!url.includes('/founded/')) return Response.json({})
    if (isDown) throw new TypeError('Failed to fetch')
    return Response.json({ deeds: [{ parcel: '5.3', card: null, outpoint: null }] })
  })
  const { own } = open()
  own.setAddress('1Ann')
  await vi.advanceTimersByTimeAsync(1_000)
  isDown = false
  await vi.advanceTimersByTimeAsync(15_000)
  expect([...own.now().deeds.keys()]).toEqual(['5.3'])
  own.close()
  vi.useRealTimers()
})

test("a plot that somebody bought is no longer called the user's", async () => {
  const sale = { parcel: '7.3', height: 7, idx: 3, price: 5, seller: '1Ann', outpoint: CARD, since: 0 }
  let isSold = false
  let isCounted = false
  answerRequests(async (url) => {
    if (url.includes('/forsale')) return Response.json({ deeds: isSold ? [] : [sale] })
    if (url.includes('/founded/'))
      return Response.json({ deeds: isCounted ? [] : [{ parcel: '7.3', card: CARD, outpoint: CARD }] })
    return reader(url)
  })
  const listed = { txid: 'b'.repeat(64), fee: 1, lock: CARD }
  fakeFacade({
    wallet: {
      state: sampleState(),
      identityAddress: { address: '1Ann', pub: '' },
      signRecord: (record) => ({ ...record, pub: '', sig: '' }),
      lockAddress: { cancel: '1Ann', seller: '1Ann' },
      listOrdinal: listed as never,
    },
  })
  const { data, own, market } = open()
  own.setAddress('1Ann')
  await vi.waitFor(() => expect(own.now().deeds.has('7.3')).toBe(true))
  await market.list('7.3', '5')
  expect(data.facts.message).toMatch(/^Plot 7.3 is for sale/)
  isSold = true
  vi.useFakeTimers()
  await data.readSales()
  await vi.advanceTimersByTimeAsync(1_000)
  isCounted = true
  await vi.advanceTimersByTimeAsync(15_000)
  vi.useRealTimers()
  await vi.waitFor(() => expect([own.now().deeds.size, data.facts.message]).toEqual([0, null]))
})
