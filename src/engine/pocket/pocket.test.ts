/*
 * Drives the posting pocket through a real wallet on a local chain: how it comes to be, how it
 * pays for posts, what a look at it reports, and how it is emptied into another wallet. One
 * network is opened before the tests and shared by them, so a fault that a test sets has to be
 * cleared again, while wallets are made fresh inside the tests that need one. Most expectations
 * compare coins before and after a payment, to show whose money paid. The last test needs no
 * chain: it hands rows straight to the function that adds up tokens.
 */
import { afterAll, beforeAll, expect, test } from 'vitest'
import { voidBoardAddress } from '#chain/meeting-points/void-board.ts'
import { heldTokenOutputs, identityAddressOf } from '#chain/tokens/held-tokens.ts'
import { payWithTokens, tokenOutput } from '#chain/tokens/pay-tokens.ts'
import { transferScript } from '#chain/tokens/write-token.ts'
import { makeSigil, makeToken } from '../../../network/assets.ts'
import type { Network } from '../../../network/open.ts'
import { hold } from '../holdings.testing.ts'
import { fund, inWallet, onLedger, openChain, paidTo, walletWith } from '../payments/on-chain.testing.ts'
import { holdPieces, originAt, pieceAt } from '../pieces/on-chain.testing.ts'
import { coinsOf } from './look.ts'

let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())

const POST = 'sealed-'.repeat(5)

test('posts are paid from the posting pocket, and never from the user’s other money', async () => {
  const wallet = await walletWith(network, 50_000)
  const identity = wallet.settings.identitySourceId
  expect([wallet.pocketPeek(), await wallet.pocketLook()]).toEqual([null, null])
  // The outputs of a post are built before the pocket is looked up or made. A text that is refused
  // therefore leaves no pocket behind, which the next line checks.
  await expect(wallet.postVoid('music', 'short')).rejects.toThrow('A post is a small sealed message.')
  expect(wallet.pocketSource()).toBeNull()
  // This text is accepted, so the pocket is made before its balance is checked. The refusal leaves
  // an empty pocket behind: the second source counted below, while the identity wallet stays the
  // same.
  await expect(wallet.postVoid('music', POST)).rejects.toThrow('Your posting pocket is empty.')
  const { sourceId, address, sats } = await wallet.voidPocket()
  expect([sats, wallet.settings.identitySourceId, wallet.sources.length]).toEqual([0, identity, 2])

  // One satoshi below the 60 that a post is taken to cost, so the post is still refused. With the
  // 500 that follow, the pocket holds 559.
  await wallet.send({ to: address, satoshis: 59 })
  await expect(wallet.postVoid('music', POST)).rejects.toThrow('Your posting pocket is empty.')
  await wallet.send({ to: address, satoshis: 500 })
  await wallet.refresh()
  // Taken after both transfers to the pocket, so their change is already in it. If the post used
  // one coin of another source, the comparison at the end would fail.
  const others = wallet.utxos.filter((coin) => coin.sourceId !== sourceId)
  const { fee } = await wallet.postVoid('music', POST)
  expect(paidTo(network, voidBoardAddress('music'))).toBe(1)
  // One satoshi goes to the board's address and the fee to the miner; the rest of the 559 has to
  // come back to the pocket as change.
  expect(wallet.pocketPeek()).toEqual({ sourceId, sats: 559 - 1 - fee })
  expect(wallet.utxos.filter((coin) => coin.sourceId !== sourceId)).toEqual(others)
})

test('a posting pocket that is made before any wallet does not become the wallet the user is on', async () => {
  const wallet = await walletWith(network)
  // Turns the wallet into one with no sources and no chosen identity. Making the pocket must not
  // fill either setting, or the user would end up on the pocket as if it were their main wallet.
  wallet.contents.sources = []
  wallet.contents.settings = { ...wallet.settings, appSpendingSourceIds: [] }
  delete wallet.contents.settings.identitySourceId
  await wallet.voidPocket()
  expect(wallet.settings).toMatchObject({ appSpendingSourceIds: [] })
  expect(wallet.settings.identitySourceId).toBeUndefined()
})

test('a look at the pocket says so if the chain could not be read', async () => {
  const wallet = await walletWith(network)
  await wallet.voidPocket()
  network.fault('explorer', { refuse: { status: 503 } })
  const look = await wallet.pocketLook()
  // Cleared before the expectation, since the later tests use the same network.
  network.fault('explorer', null)
  expect(look?.notes[0]).toMatch(/^The chain could not be read just now/)
})

test('the pocket is emptied into another wallet, and pays for that itself', async () => {
  const wallet = await walletWith(network, 50_000)
  const target = wallet.identitySource()?.id ?? ''
  // Three refusals that come before any payment: there is no pocket yet, the target is the pocket
  // itself, and nothing was chosen to move.
  await expect(wallet.pocketMove({ to: target, bsv: true })).rejects.toThrow('This wallet has no posting pocket.')
  const { sourceId, address } = await wallet.voidPocket()
  await expect(wallet.pocketMove({ to: sourceId, bsv: true })).rejects.toThrow('Pick one of your own wallets')
  await expect(wallet.pocketMove({ to: target })).rejects.toThrow('Say what to move.')

  // With two decimals, an amount of 150 reads as 1.5 in messages. Both tokens sit at the pocket's
  // address, but LATE is not confirmed by the token index yet.
  const token = makeToken(network.main, address, { amt: 150, dec: 2, sym: 'GOLD' })
  const late = makeToken(network.main, address, { amt: 150, dec: 2, sym: 'LATE', indexed: 0 })
  const pieces = await holdPieces(network, wallet, 3, sourceId)
  makeSigil(network.main, address)
  const poor = await wallet.pocketMove({ to: target, coins: true, pieces: true, bsv: true })
  // A pocket without money does not make the move throw. What could not go is explained line by
  // line in `left`, and the match tolerates further lines there.
  expect(poor.moved).toEqual([])
  expect(poor.left).toEqual(
    expect.arrayContaining([
      expect.stringMatching(/^GOLD: The pocket has no BSV to pay the network fee of moving this/),
      'LATE: 1.5 are still waiting for the token index to confirm them. Move them in a few minutes.',
      expect.stringMatching(/^3 pieces: The pocket has no BSV/),
      'BSV: the pocket has none.',
    ]),
  )

  network.main.pay(address, 9_000)
  await fund(network, wallet)
  const look = await wallet.pocketLook()
  expect(look).toMatchObject({ sourceId, address, sats: 9_000, notes: [] })
  // Amounts are in the smallest unit here, so 150 and not 1.5. The look counts LATE too, although
  // it cannot be moved yet.
  expect(look?.coins.map(({ id, amount }) => [id, amount])).toEqual(
    expect.arrayContaining([
      [token, '150'],
      [late, '150'],
    ]),
  )
  // The coins of the receiving wallet before the move. They must all still be there afterwards,
  // which shows that the pocket paid the fees itself.
  const mine = wallet.utxos.filter((coin) => coin.sourceId === target)
  const said: string[] = []
  hold(wallet, { ordinals: pieces.map((outpoint) => pieceAt(outpoint, { address, sourceId })) })
  const { moved, toLabel } = await wallet.pocketMove({ to: target, coins: true, pieces: true, bsv: true }, (text) =>
    said.push(text),
  )
  expect(toLabel).toBe('Quenrix')
  // The satoshis that arrive depend on the fees, so for them just the kind is compared. There is
  // one row of coins because LATE stays behind. Money goes last, as the moves before it need it
  // for their fees.
  expect(moved.map(({ what, amount }) => [what, what === 'bsv' || amount])).toEqual([
    ['coins', '150'],
    ['pieces', '3'],
    ['bsv', true],
  ])
  expect(said).toContain('Moving 3 pieces')
  const txid = moved.find(({ what }) => what === 'pieces')?.txid ?? ''
  // Piece number n must arrive in output n of the one transaction. Asking the chain for the origin
  // of each output shows that no two pieces were swapped.
  for (const [vout, outpoint] of pieces.entries()) expect(await originAt(network, `${txid}_${vout}`)).toBe(outpoint)
  expect(wallet.ordinals.map((piece) => piece.sourceId)).toEqual([target, target, target])
  for (const coin of mine) expect(wallet.utxos).toContainEqual(coin)
  expect(wallet.utxos.find((coin) => coin.txid === moved.at(-1)?.txid)?.sourceId).toBe(target)
  // Up to here the wallet relied on its own record of the payments; after a fresh read it must
  // agree with the ledger.
  await wallet.refresh()
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

// The columns are the pocket's satoshis, the amount that leaves, and what is reported as left.
// With 1,500 sats, the 1,700 and 49 of the single units can be paid for, which makes 1,749; with
// 9,000 the full 2,000 goes.
test.each([
  [1_500, '1749', [expect.stringMatching(/^GOLD: the rest is in small amounts/)]],
  [9_000, '2000', []],
])(
  'with %i sats, %s of a token leave the pocket, though a stranger sent it hundreds of tiny amounts',
  async (sats, ...out) => {
    const wallet = await walletWith(network, 50_000)
    const to = wallet.identitySource()?.id ?? ''
    const { address } = await wallet.voidPocket()
    const rival = await walletWith(network, 100_000)
    const id = makeToken(network.main, identityAddressOf(rival), { amt: 2_000, sym: 'GOLD', indexed: 1_000 })
    const { held } = await heldTokenOutputs(rival, id)
    // 300 single units and 1,700 add up to the 2,000 that were made, so the rival's payment has no
    // token change.
    const amounts = [...Array.from({ length: 300 }, () => '1'), '1700']
    const outputs = amounts.map((amt) => tokenOutput(transferScript(address, id, amt)))
    await payWithTokens(rival, outputs, held)
    network.main.pay(address, sats)
    await fund(network, wallet)
    const { moved, left } = await wallet.pocketMove({ to, coins: true, bsv: true })
    expect([moved[0]?.amount, left]).toEqual(out)
  },
)

test('if a token is counted twice at one address, the larger count is used', () => {
  const row = { id: 'a', protocol: 'bsv-21' as const, symbol: '', decimals: 0, sourceId: 's' }
  const rows = [
    { ...row, address: 'x', amount: '5' },
    { ...row, address: 'x', amount: '7' },
    { ...row, address: 'y', amount: '1' },
    { ...row, address: 'y', amount: '1', protocol: 'bsv-20' as const },
  ]
  // At x the larger of 5 and 7 counts. At y the two rows are one token under two protocol names,
  // so they count once: 7 + 1 = 8. The empty symbol is replaced by the id.
  expect(coinsOf(rows)).toEqual([{ id: 'a', symbol: 'a', decimals: 0, amount: '8' }])
})
