/*
 * Checks what the screens receive: thinned and paged pieces, lists without the pocket's items,
 * balances, unsent payments and token amounts. Most tests fill a fresh phrase wallet through
 * `hold` or by setting its maps, then read it through `state`, `balances` or `tokensShown`.
 * Several compare with `toBe`, because handing back the same object while nothing has changed is
 * part of what the views promise.
 */
import { expect, test, vi } from 'vitest'
import type { HeldLock, TokenHolding } from '#common/types/wallet.ts'
import { showLocks } from '../holdings/learn.ts'
import { coin, hold, phraseWallet, piece } from '../holdings.testing.ts'
import type { TokenMove } from '../records.ts'
import { pageOfPieces, piecesForScreens } from './screen-pieces.ts'

const pieces = (count: number, collectionId: string, from = 0) =>
  Array.from({ length: count }, (_, i) => piece(from + i, { collectionId }))

test('up to 20,000 pieces are all shown; if there are more, each collection shows 2,000 and the rest in pages', () => {
  // Exactly at the limit, so nothing is thinned yet.
  const small = pieces(20_000, 'a')
  expect(piecesForScreens(small)).toEqual({ list: small, more: null })

  const own = piece(1, { collectionId: 'a', map: { app: 'varnok' } })
  // 2,001 + 9 × 2,000 + 1 makes 20,002 pieces, just over the limit. Only the unnamed collection
  // exceeds 2,000, so a single piece is left out.
  const many = [...pieces(2_001, ''), ...Array.from({ length: 9 }, (_, n) => pieces(2_000, `c${n}`)).flat(), own]
  const shown = piecesForScreens(many)
  expect(shown.more).toEqual({ Unnamed: 1 })
  expect(shown.list).toHaveLength(many.length - 1)
  expect(shown.list.at(-1)).toBe(own)
  // The answer is remembered by the identity of the list, so asking again with the same array
  // gives the same object.
  expect(piecesForScreens(many)).toBe(shown)
  // Pages start after the 2,000 pieces already shown, so offset 0 is index 2,000, the last unnamed
  // piece, and offset 1 is past the end.
  expect(pageOfPieces(many, 'Unnamed')).toEqual([many[2_000]])
  expect(pageOfPieces(many, 'Unnamed', 1)).toEqual([])
  // 7,000 pieces remain after the first 2,000 and 10,000 are asked for, but a page is capped at
  // 5,000.
  expect(pageOfPieces(pieces(9_000, 'a'), 'a', 0, 10_000)).toHaveLength(5_000)
})

test('screens get the wallet’s lists uncopied while the pocket is empty, and never see what the pocket holds', async () => {
  const { wallet, id } = await phraseWallet()
  hold(wallet, { utxos: [coin(1, { sourceId: id })] })
  expect(wallet.state().utxos).toBe(wallet.utxos)

  const source = wallet.createPocket()
  // A pocket without coins filters nothing out, and then the original list is returned, not a
  // copy.
  expect(wallet.state().utxos).toBe(wallet.utxos)
  hold(wallet, { utxos: [...wallet.utxos, coin(2, { sourceId: source.id, satoshis: 7_000 })] })
  hold(wallet, { ordinals: [piece(3, { sourceId: source.id })] })
  const state = wallet.state()
  expect(state).toMatchObject({ utxos: [coin(1, { sourceId: id })], ordinals: [], totalSatoshis: 1_000 })
  expect(state.balances.map(({ sourceId }) => sourceId)).toEqual([id])
  // The filtered list is a new array, but it is kept until the source list or the set of wallets
  // kept apart changes.
  expect(wallet.state().utxos).toBe(state.utxos)
})

test('locks shared with others and new addresses are shown, except those of the pocket', async () => {
  const { wallet, id } = await phraseWallet()
  const pocket = wallet.createPocket().id
  const addressOf = (sourceId: string) =>
    wallet.sources.find((source) => source.id === sourceId)?.keys[0]?.address ?? ''
  const lockOf = (sourceId: string): HeldLock => ({
    address: addressOf(sourceId),
    sourceId,
    sats: 500,
    coins: 1,
    m: 1,
    n: 2,
    mine: 1,
    script: '51',
  })
  // The pocket gets a lock too, so that there is something to leave out.
  for (const sourceId of [id, pocket]) showLocks(wallet, addressOf(sourceId), [lockOf(sourceId)])
  wallet.discovered = [addressOf(id), addressOf(pocket)]
  expect(wallet.state()).toMatchObject({ held: [lockOf(id)], discovered: [addressOf(id)] })
})

test('a balance is split into money and what carries assets, and grows while coins are read', async () => {
  const { wallet, id } = await phraseWallet()
  const address = wallet.allAddresses()[0] ?? ''
  hold(wallet, {
    utxos: [
      coin(1, { sourceId: id, address, satoshis: 20_000 }),
      coin(2, { sourceId: id, satoshis: 500, unconfirmed: true }),
      coin(3, { sourceId: id, satoshis: 1 }),
      coin(4, { sourceId: id, satoshis: 90, holds: 'token', protected: true }),
    ],
  })
  // The coins add up to 20,591, of which 500 are unconfirmed. The single satoshi and the protected
  // 90 cannot be spent, which gives 91 in assets.
  const before = { confirmed: 20_091, unconfirmed: 500, spendable: 20_500, inAssets: 91 }
  expect(wallet.balances()).toMatchObject([before])
  expect(wallet.balances()[0]).not.toHaveProperty('reading')

  // The address lists 20,000 of the reported 50,000, so 30,000 are still being read. Of these,
  // 10,000 count as unconfirmed, as reported, and the other 20,000 as confirmed.
  wallet.reading.set(address, { reported: 50_000, toCome: 30_000 })
  wallet.reported.set(address, { confirmed: 40_000, unconfirmed: 10_000 })
  expect(wallet.balances()).toMatchObject([{ ...before, confirmed: 40_091, unconfirmed: 10_500, reading: 30_000 }])
})

test('an unsent payment is shown for a day', async () => {
  vi.useFakeTimers({ now: 0 })
  const { wallet } = await phraseWallet()
  expect(wallet.state()).not.toHaveProperty('unsent')
  const told = { txid: 't', at: 0, sent: 5, why: 'lost' as const }
  wallet.unsent = [{ ...told, paidAt: 0, inputs: [], addrs: [] }]
  // The inputs, addresses and `paidAt` of the record are not passed on to the screens.
  expect(wallet.state().unsent).toEqual([told])
  vi.advanceTimersByTime(24 * 60 * 60_000)
  expect(wallet.state()).not.toHaveProperty('unsent')
  vi.useRealTimers()
})

/**
 * Each case changes a base move of 5 coming in, against a row of 10 whose count was asked for at
 * time 100. A move seen at 50 is therefore already counted, while one seen at 200 is still added.
 * Taking 11 from 10 stops at 0, and rows at 0 are not shown.
 */
const moves: [what: string, move: Partial<TokenMove>, amount: string | undefined][] = [
  ['came in is added to the amount', {}, '15'],
  ['went out is taken from the amount', { dir: 'out' }, '5'],
  ['went out and is larger than the known amount leaves no amount to show', { dir: 'out', amt: '11' }, undefined],
  ['was refused by the indexer is ignored', { invalid: true }, '10'],
  ['the index has counted is not counted twice', { seen: 50 }, '10'],
  ['was seen after the last count is added to the amount', { seen: 200 }, '15'],
  ['cannot be read is ignored', { amt: 'x' }, '10'],
]

test.each(moves)('a token payment that %s', async (_what, move, amount) => {
  const { wallet, id } = await phraseWallet()
  const owner = wallet.allAddresses()[0] ?? ''
  const row: TokenHolding = {
    id: 't',
    protocol: 'bsv-21',
    symbol: 'T',
    amount: '10',
    decimals: 0,
    sourceId: id,
    address: owner,
  }
  hold(wallet, { tokens: [row] })
  wallet.countAskedAt.set(owner, 100)
  wallet.tokenMoves.set('in:x_0', { id: 't', amt: '5', owner, dir: 'in', at: 1, txid: 'x', ...move })
  expect(wallet.tokensShown()[0]?.amount).toBe(amount)
  // The moves are applied to copies, so the indexer's own rows stay as they were.
  expect(wallet.tokens).toEqual([row])
})
