/*
 * Runs moves, melting and listing against one test network that all tests share, and checks what
 * wallets report against what the network's ledger says. A typical test funds a new wallet, gives
 * it pieces, moves them and then compares the wallet's lists before and after a refresh. Others
 * break something on purpose: answers get lost, transactions are dropped, coins are spent behind
 * the wallet's back, or the user switches wallets halfway. Two tests need no network, as they
 * check only the screening of requests and the fee estimate. Because the network is shared, a test
 * that sets a fault must clear it again.
 */
import { afterAll, beforeAll, expect, test, vi } from 'vitest'
import { listOrdinalsFor, unlistOrdinalsFor } from '#chain/scripts/listings/listing-ordinals.ts'
import { lockAddressFor } from '#chain/scripts/listings/lock-key.ts'
import { toHex } from '#common/bytes.ts'
import type { MoveProgress } from '#common/types/payments.ts'
import { inscribeMany, makeSigil, makeToken } from '../../../../network/assets.ts'
import type { Network } from '../../../../network/open.ts'
import { coin, hold } from '../../holdings.testing.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import {
  fund,
  heldBy,
  inWallet,
  onLedger,
  openChain,
  stranger,
  switchedMeanwhile,
  twinOf,
  twoInOne,
  walletWith,
} from '../../payments/on-chain.testing.ts'
import { holdPieces, originAt, pieceAt } from '../on-chain.testing.ts'
import { feeEstimate } from './move-many.ts'
import { holdingsOf, screened } from './screen.ts'

let network: Network
beforeAll(async () => {
  network = await openChain()
})
afterAll(() => network.close())

/**
 * The P2PKH script for an address as hex, the form in which a move request carries it.
 */
const lockTo = (address: string): string => toHex(network.main.lockOf(address))
/**
 * Txid of the transaction that spent an outpoint, written as txid_vout. It is undefined while the
 * output is unspent, and also when the network doesn't know the transaction.
 */
const spender = (outpoint: string): string | undefined => {
  const [txid = '', vout] = outpoint.split('_')
  return network.main.tx(txid)?.outputs[Number(vout)]?.spentBy?.tx.txid
}

// Seven pieces with three to a transaction make batches of 3, 3 and 1.
test('many pieces move in several transactions, each into an output of its own', async () => {
  const wallet = await walletWith(network, 100_000)
  const outpoints = await holdPieces(network, wallet, 7)
  const to = await stranger()
  const told: MoveProgress[] = []
  // The first piece is asked for twice and the address has spaces around it. Neither may show:
  // seven pieces move, and none is left behind.
  const result = await wallet.sendAssets([...outpoints, outpoints[0] ?? ''], ` ${to} `, {
    per: 3,
    // Throws at every report, to prove that a failing listener doesn't stop the move.
    onProgress: (progress) => {
      told.push(progress)
      throw new Error('A screen that is gone.')
    },
  })
  expect([result.moved, result.txids.length, result.stopped, result.leftBehind]).toEqual([7, 3, undefined, []])
  expect(result.moves.map(({ from }) => from)).toEqual(outpoints)
  // Follows each new place back to the piece's origin. If two pieces shared an output or changed
  // places, this would not match.
  for (const { from, to: place } of result.moves) expect(await originAt(network, place)).toBe(from)
  expect(told.map(({ said }) => said)).toEqual([
    'Setting aside the fees for 3 transactions',
    'Reading 3 pieces from the chain',
    'Sending transaction 1 of 3',
    'Sent 3 of 7',
    'Reading 3 pieces from the chain',
    'Sending transaction 2 of 3',
    'Sent 6 of 7',
    'Reading 1 pieces from the chain',
    'Sending transaction 3 of 3',
    'Sent 7 of 7',
  ])
  // Checked before the refresh, so it is the move itself that took the pieces off the list.
  expect(wallet.ordinals).toEqual([])
  await wallet.refresh()
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
  // Seven pieces of one satoshi came in and went out again, so only the fee is missing. This holds
  // only if `result.fee` includes the fee of the split.
  expect(Object.values(inWallet(wallet)).reduce((sum, sats) => sum + sats, 0)).toBe(100_000 + 7 - 7 - result.fee)
  // No coin may stay reserved after the move, or later payments couldn't use it.
  expect(wallet.busyCoins.size).toBe(0)
})

test('the wallet that was asked pays for moving and melting, even if the user switches to another one', async () => {
  // Each entry is a name for the result and a move to run. They take different routes to a fee
  // coin: a single piece, one batch, a split for several batches, melting, gathering and a Sigil.
  const moves: [string, (wallet: MasterWallet, pieces: string[], to: string) => Promise<unknown>][] = [
    ['one', (wallet, [piece = ''], to) => wallet.sendAsset(piece, to)],
    ['many', (wallet, pieces, to) => wallet.sendAssets(pieces, to)],
    ['many in turn', (wallet, pieces, to) => wallet.sendAssets(pieces, to, { per: 1 })],
    ['melting', (wallet, pieces) => wallet.burnOutpoints(pieces)],
    [
      'gathering',
      async (wallet) => {
        const [source] = wallet.sources
        const home = wallet.identityAddressOf(source?.id ?? '')
        // Gathering needs a piece that lies away from the wallet's identity address, so another of
        // its keys is looked for.
        const key = source?.keys.find(({ address }) => address !== home)
        if (!source || !key) throw new Error('There is no other address.')
        const [piece] = inscribeMany(network.main, key.address, [{ body: 'away' }])
        hold(wallet, { ordinals: [pieceAt(piece ?? '', key)] })
        expect((await wallet.gather(source.id)).moved).toBe(1)
      },
    ],
    [
      'a Sigil',
      (wallet, _, to) => {
        const [home] = wallet.ordinals
        const collection = { id: '51'.repeat(32), name: 'Lost' }
        network.twetch.collections.push(collection)
        // Made at the address of a piece that the wallet holds already, so that one of its keys
        // can unlock the Sigil.
        const sigil = makeSigil(network.main, home?.address ?? '', { collectionId: collection.id })
        hold(wallet, { sigils: [{ ...pieceAt(sigil, { address: '', sourceId: '' }), version: 1 } as never] })
        return wallet.sendAsset(sigil, to)
      },
    ],
  ]
  const to = await stranger()
  const held: Record<string, [number[], boolean]> = {}
  for (const [name, move] of moves) {
    const both = await twoInOne(network)
    const { wallet, asked, other } = both
    const pieces = await holdPieces(network, wallet, 2, asked)
    // The user switches wallets while the move is under way. The one that was on at the start has
    // to pay.
    await switchedMeanwhile(both, () => move(wallet, pieces, to))
    const left = heldBy(wallet, asked).reduce((sum, satoshis) => sum + satoshis, 0)
    // Keeps the other wallet's coins, and whether the asked wallet has between 88,000 and 90,000
    // satoshis left.
    held[name] = [heldBy(wallet, other), left > 88_000 && left < 90_000]
  }
  // Compares all moves at once, so that a failure shows by name which of them paid from the wrong
  // wallet. The other wallet must still have its one coin of 100,000.
  expect(held).toEqual(Object.fromEntries(moves.map(([name]) => [name, [[100_000], true]])))
})

// The transaction may have reached the network although no answer came back. To call that refused
// would invite the user to send again, so both sending and melting must say that it may have gone
// out.
test('a move whose answer was lost is not reported as refused', async () => {
  const wallet = await walletWith(network, 100_000)
  const [piece = '', other = ''] = await holdPieces(network, wallet, 2)
  // All four services lose their answers, so that none of them can confirm the transaction in
  // another's place. For the explorer this applies to the transaction path only.
  for (const name of ['arc', 'explorer', 'reader', 'fallback-reader'])
    network.fault(name, { loseAnswer: true, only: name === 'explorer' ? '/tx/' : '' })
  const to = await stranger()
  for (const move of [() => wallet.sendAsset(piece, to), () => wallet.burnOutpoints([other])])
    await expect(move()).rejects.toThrow(/^No answer from the network\. It may have gone out/)
  // The network is shared, so faults left on would reach the tests that follow.
  for (const name of ['arc', 'explorer', 'reader', 'fallback-reader']) network.fault(name, null)
})

test('if the fee cannot be paid, the error names the wallet that was asked, even if the user switches to another one', async () => {
  const to = await stranger()
  // sendAsset rejects, but sendAssets returns the reason in `stopped`. The second entry turns that
  // into a rejection, so that one check fits both.
  const moves: ((wallet: MasterWallet, pieces: string[]) => Promise<unknown>)[] = [
    (wallet, [piece = '']) => wallet.sendAsset(piece, to),
    (wallet, pieces) => wallet.sendAssets(pieces, to).then(({ stopped }) => Promise.reject(new Error(stopped))),
  ]
  for (const move of moves) {
    const both = await twoInOne(network)
    const pieces = await holdPieces(network, both.wallet, 1, both.asked)
    // The message must name the asked wallet, not the one that is on by now. The 0.001 BSV it
    // mentions is 100,000 satoshis.
    await expect(switchedMeanwhile(both, () => move(both.wallet, pieces), 99_970)).rejects.toThrow(
      "Only the wallet you're on pays: Quenrix. Your other wallets hold 0.001 BSV",
    )
  }
})

// Three pieces with two to a transaction: the saved lists must show one piece left after the first
// transaction and none after the second.
test('an app that is closed between the transactions of a move knows which pieces have left', async () => {
  const wallet = await walletWith(network, 100_000)
  const outpoints = await holdPieces(network, wallet, 3)
  const kept: number[] = []
  await wallet.sendAssets(outpoints, await stranger(), {
    per: 2,
    // Only the report after sending has a txid. The lists must be saved before that report, as the
    // twin counts what it finds at that moment.
    onProgress: ({ txid }) => txid && kept.push(twinOf(wallet).ordinals.length),
  })
  expect(kept).toEqual([1, 0])
})

test('pieces and Sigils whose move the miners lost are back at their old place only', async () => {
  // Only the date is faked. Timers run as usual, so waiting inside the wallet still works.
  vi.useFakeTimers({ toFake: ['Date'] })
  const wallet = await walletWith(network, 100_000)
  const { address } = await wallet.receiveAddress()
  const collection = { id: '5e'.repeat(32), name: 'Muties' }
  network.twetch.collections.push(collection)
  const sigil = makeSigil(network.main, address, { metadata: { number: 4 }, collectionId: collection.id })
  const [kept = '', sent = ''] = await holdPieces(network, wallet, 2)
  // The Sigil was made on the chain and not entered in the wallet, so this refresh has to find it.
  await wallet.refresh(undefined, undefined, { full: true })
  // Sorted, because pieces that come back may stand in another order than before.
  const held = () => [...wallet.ordinals, ...wallet.sigils].map(({ outpoint }) => outpoint).sort()
  const before = held()
  expect(before).toEqual([kept, sent, sigil].sort())

  // Two moves within the wallet, and one to somebody else.
  const moves = [
    await wallet.sendAsset(sigil, address),
    await wallet.sendAsset(kept, address),
    await wallet.sendAsset(sent, await stranger()),
  ]
  // The network forgets the transactions, as if miners had lost them. The pieces are then unspent
  // at their old outpoints again.
  for (const { txid } of moves) network.main.drop(txid)
  // Nine minutes later the wallet's check gives the lost payments up. Without the jump they would
  // still be fresh.
  vi.setSystemTime(Date.now() + 9 * 60_000)
  expect(await wallet.checkOurPays()).toMatchObject({ forgotten: expect.any(Number) })
  await wallet.settled()
  await wallet.refresh()
  vi.useRealTimers()
  // The new places of the two moves within the wallet must be gone too, or those pieces would be
  // listed twice.
  expect(held()).toEqual(before)
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

// Two to a transaction: the first batch has a piece that was spent before the move, the second has
// one that is spent during it. The first case costs one piece, the second ends the move.
test('a piece that was already spent is left behind, and one that is spent at the last moment stops the move', async () => {
  const wallet = await walletWith(network, 100_000, 90_000)
  const outpoints = await holdPieces(network, wallet, 4)
  const [first = '', , third = '', fourth = ''] = outpoints
  const to = await stranger()
  await wallet.sendToScripts([{ lockingScript: lockTo(to), satoshis: 1 }], { inputs: [{ outpoint: first }] })
  // Puts the spent piece back on the list, so that the wallet believes it still has it.
  hold(wallet, { ordinals: [pieceAt(first, await wallet.receiveAddress()), ...wallet.ordinals] })

  // The third piece is spent right after the indexer was asked about it.
  const { spentAlready } = wallet
  // Answers truthfully and then spends the third piece, so the answer is out of date by the time
  // the transaction goes out. The original is called with the wallet as its `this`, which it would
  // lose otherwise.
  wallet.spentAlready = async (asked) => {
    const spent = await spentAlready.call(wallet, asked)
    if (asked.includes(third)) {
      // A second instance of the same wallet does the spending, so the first one doesn't learn of
      // it.
      const twin = twinOf(wallet)
      await twin.refresh()
      await twin.sendToScripts([{ lockingScript: lockTo(to), satoshis: 95_000 }], { inputs: [{ outpoint: third }] })
    }
    return spent
  }
  const result = await wallet.sendAssets(outpoints, to, { per: 2 })
  expect(result.moves.map(({ from }) => from)).toEqual([outpoints[1]])
  expect(result.leftBehind).toEqual([`${first.slice(0, 12)}…: spent already`])
  expect(result.stopped).toMatch(/^A coin this needed had just been spent by another payment/)
  // The fourth piece was to travel with the third in one transaction, so it must not have moved
  // either.
  expect(spender(fourth)).toBeUndefined()
  // The third piece is off the list after the conflict. The first is still on it, as being left
  // behind doesn't remove it.
  expect(wallet.ordinals.map(({ outpoint }) => outpoint)).toEqual([first, fourth])
  await wallet.settled()
  await wallet.refresh()
  expect(inWallet(wallet)).toEqual(onLedger(network, wallet))
})

test('several pieces are listed and taken back together, and only by their seller', async () => {
  const wallet = await walletWith(network, 50_000)
  const outpoints = await holdPieces(network, wallet, 3)
  const { listed } = await listOrdinalsFor(
    wallet,
    outpoints.map((outpoint, i) => ({ outpoint, priceSats: 1_000 + i })),
  )
  // The listings keep the order of the request, with prices of 1,000, 1,001 and 1,002 satoshis.
  expect(listed.map(({ coin, price }) => [coin, price])).toEqual(outpoints.map((outpoint, i) => [outpoint, 1_000 + i]))
  expect(wallet.ordinals).toEqual([])

  const locks = listed.map(({ lock }) => lock)
  const other = await walletWith(network, 50_000)
  // The other wallet has money for the fee but not the key that made the listings, so that alone
  // is the reason for the refusal.
  const refused = await unlistOrdinalsFor(other, locks)
  expect([refused.moved, refused.leftBehind[0]]).toEqual([
    0,
    `${locks[0]?.slice(0, 12)}…: listed by another key, so it is not this wallet's to take back`,
  ])
  // The extra outpoint is the first piece's old place, which was spent by listing it. It must not
  // appear among the pieces taken back.
  const { back } = await unlistOrdinalsFor(wallet, [...locks, outpoints[0] ?? ''])
  expect(back.map(({ lock }) => lock)).toEqual(locks)
  const { seller } = lockAddressFor(wallet)
  for (const [i, { outpoint }] of back.entries()) {
    expect(await originAt(network, outpoint)).toBe(outpoints[i])
    const [txid = '', vout] = outpoint.split('_')
    // The pieces come back under a plain P2PKH script to the seller's address, and no longer under
    // a listing script.
    expect(toHex(network.main.tx(txid)?.outputs[Number(vout)]?.script ?? new Uint8Array())).toBe(lockTo(seller))
  }
})

// One piece holds 1 satoshi and the other 2,000. The large one would be worth spending, so it
// shows whether the wallet keeps pieces apart from money.
test('a piece that goes to another wallet of the user is shown there at once, and never spent as money', async () => {
  const wallet = await walletWith(network, 20_000)
  const { source } = await wallet.createNativeWallet('Other')
  const other = await wallet.receiveAddress(source.id)
  wallet.updateSettings({ funnelToNative: false })
  const home = await wallet.receiveAddress(source.id)
  const [small = ''] = await holdPieces(network, wallet, 1)
  const { txid } = network.main.pay([{ script: network.main.lockOf(other.address), satoshis: 2_000 }])
  const large = `${txid}_0`
  hold(wallet, { ordinals: [...wallet.ordinals, { ...pieceAt(large, other), satoshis: 2_000 }] })
  const result = await wallet.sendAssets([small, large], home.address)
  // There is no refresh before this: the move itself must enter the pieces at their new outpoints,
  // under the wallet that received them.
  expect(wallet.ordinals.map(({ outpoint, sourceId }) => [outpoint, sourceId])).toEqual(
    result.moves.map(({ to }) => [to, source.id]),
  )
  const held = wallet.utxos.filter((one) => one.txid === result.txids[0])
  expect(held.map(({ satoshis, holds }) => [satoshis, holds])).toContainEqual([2_000, 'ordinal'])
  // That wallet holds 2,001 satoshis, but all of them in pieces, so even 500 can't be paid.
  await expect(wallet.send({ to: await stranger(), satoshis: 500, fromSourceIds: [source.id] })).rejects.toThrow(
    'Other does not have enough BSV',
  )
})

test('a single piece is sent, and its fee is paid; if that is impossible, the error says why', async () => {
  const wallet = await walletWith(network, 5_000)
  const [outpoint = ''] = await holdPieces(network, wallet, 1)
  hold(wallet, { ordinals: wallet.ordinals.map((piece) => ({ ...piece, name: 'Taco' })) })
  const to = await stranger()
  // An outpoint with a dot instead of an underscore is accepted as well.
  const sent = await wallet.sendAsset(outpoint.replace('_', '.'), to)
  expect(sent.name).toBe('Taco')
  expect(await originAt(network, `${sent.txid}_0`)).toBe(outpoint)
  expect(wallet.ordinals).toEqual([])
  // Only one coin is left, the change, and the fee in the result accounts for all that is missing.
  expect(Object.values(inWallet(wallet))).toEqual([5_000 - sent.fee])
  // The same piece again: it has left the list, so this fails before anything is sent.
  await expect(wallet.sendAsset(outpoint, to)).rejects.toThrow('That asset is not in this wallet.')
  await expect(wallet.sendAsset('x', to)).rejects.toThrow('That is not a valid outpoint.')

  // One satoshi, like an ordinary piece, but marked as a token, which is what must stop it.
  hold(wallet, { utxos: [coin(5, { holds: 'token', satoshis: 1 })] })
  await expect(wallet.sendAsset(`${coin(5).txid}_0`, to)).rejects.toThrow('That output carries a token.')
  // This wallet has a piece but no money. The piece itself must not be taken to pay the fee.
  const poor = await walletWith(network)
  const [held = ''] = await holdPieces(network, poor, 1)
  await expect(poor.sendAsset(held, to)).rejects.toThrow('No coin is available to pay the network fee.')
})

// Four outpoints are asked for: two are melted, the Sigil is refused, and the one already gone is
// passed over without being counted in either.
test('pieces are melted into one coin, except for Sigils and pieces that are already gone', async () => {
  const wallet = await walletWith(network, 5_000)
  const outpoints = await holdPieces(network, wallet, 3)
  const [gone = '', ...left] = outpoints
  await wallet.sendAsset(gone, await stranger())
  const home = await wallet.receiveAddress()
  // The piece went to somebody else. It is put back so that the wallet's list is out of date.
  hold(wallet, { ordinals: [pieceAt(gone, home), ...wallet.ordinals] })
  const sigil = makeSigil(network.main, home.address)
  hold(wallet, { sigils: [{ ...pieceAt(sigil, home), version: 1 } as never] })
  const before = Object.values(inWallet(wallet)).reduce((sum, sats) => sum + sats, 0)

  const result = await wallet.burnOutpoints([...outpoints, sigil])
  expect([result.burned, result.refused]).toEqual([2, [sigil]])
  expect(wallet.ordinals).toEqual([])
  // Money and melted pieces end up in one output, and it is the only coin left.
  expect(inWallet(wallet)).toEqual({ [`${result.txid}_0`]: result.reclaimed })
  expect(result.reclaimed).toBeGreaterThan(before - 100)
  // Both were spent by the same transaction, so the melting was not done piece by piece.
  expect(left.map(spender)).toEqual([result.txid, result.txid])

  // With nothing but a spent piece to melt there is no transaction to make. The call fails, but it
  // still corrects the list, which is why the same call gets a different error the second time.
  hold(wallet, { ordinals: [pieceAt(gone, home)] })
  await expect(wallet.burnOutpoints([gone])).rejects.toThrow(
    'Those one is no longer on the chain (spent or burned already); the list has been updated.',
  )
  expect(wallet.ordinals).toEqual([])
  await expect(wallet.burnOutpoints([gone])).rejects.toThrow('None of those outputs are in this wallet.')
  await expect(wallet.burnOutpoints([sigil])).rejects.toThrow('Those are Sigil assets.')
  await expect(wallet.burnOutpoints([])).rejects.toThrow('Nothing selected to burn.')
})

// If pieces of the pocket and of the main wallet went out in one transaction, anyone could see
// that they belong together. The same goes for a fee paid by the other side.
test('pieces of the posting pocket never move together with others, and the pocket pays for them itself', async () => {
  const wallet = await walletWith(network, 20_000)
  const source = wallet.createPocket()
  const [mine = ''] = await holdPieces(network, wallet, 1)
  const [hidden = ''] = await holdPieces(network, wallet, 1, source.id)
  const to = await stranger()
  await expect(wallet.sendAssets([mine, hidden], to)).rejects.toThrow('never moved together with the rest')
  // The main wallet has 20,000 satoshis, but they may not pay for the pocket, which has none of
  // its own.
  expect((await wallet.sendAssets([hidden], to)).stopped).toBe('No coin is available to pay the network fee.')
  network.main.pay((await wallet.receiveAddress(source.id)).address, 1_000)
  await fund(network, wallet)
  expect((await wallet.sendAssets([hidden], to)).moved).toBe(1)
  // One small coin in the pocket and one large coin outside it, in either order: the pocket paid
  // from its own money.
  expect(wallet.utxos.map(({ sourceId, satoshis }) => [sourceId === source.id, satoshis > 10_000])).toEqual(
    expect.arrayContaining([
      [true, false],
      [false, true],
    ]),
  )
})

test('Sigils, tokens and jigs, which need another kind of transfer, are left out of a move', () => {
  const home = { address: 'a', sourceId: 's' }
  // A made-up txid of 64 hex digits with output 0. The numbers are small, so each shortened name
  // starts with twelve zeros.
  const at = (n: number) => `${n.toString(16).padStart(64, '0')}_0`
  const sigil = { ...pieceAt(at(1), home), version: 1 } as never
  const unknown = (n: number, guess: string) => ({ ...pieceAt(at(n), home), guess }) as never
  const holdings = holdingsOf({
    sigils: [sigil],
    utxos: [coin(2, { holds: 'token' })],
    unknown: [unknown(3, 'RUN'), unknown(4, 'STAS')],
    ordinals: [{ ...pieceAt(at(5), home), name: 'Taco' }],
  })
  // Request 5 gets a script with an odd number of hex digits, which can't be whole bytes. The
  // others are in capitals, to show that screening turns them into small letters.
  const requests = [1, 2, 3, 4, 5, 6].map((n) => ({ outpoint: at(n), lockingScript: n === 5 ? 'abc' : 'AB' }))
  const { accepted, leftBehind } = screened([...requests, { outpoint: 'x', lockingScript: 'ab' }], holdings)
  // Number 6 is in none of the lists and is accepted all the same: screening turns down only what
  // it knows to be wrong.
  expect(accepted).toEqual([{ outpoint: at(6), lockingScript: 'ab' }])
  expect(leftBehind).toEqual([
    '000000000000…: a Sigil, sent on its own',
    '000000000000…: a token, which needs its own transfer',
    '000000000000…: a RUN jig, which needs its own transfer',
    '000000000000…: a STAS token, which needs its own transfer',
    'Taco: no place to send it',
    'x: not an outpoint',
  ])
})

// Screening goes by the wallet's lists, so this token gets past it. The script read from the chain
// must catch it, or the move would destroy the token.
test('tokens that the wallet’s lists don’t name as tokens are not sent or melted as pieces', async () => {
  const wallet = await walletWith(network, 20_000)
  const home = await wallet.receiveAddress()
  const token = makeToken(network.main, home.address)
  const to = await stranger()
  const { leftBehind } = await wallet.sendAssets([token], to)
  expect(leftBehind).toEqual([`${token.slice(0, 12)}…: a token, which needs its own transfer`])
  // Now the list even calls it an ordinal, and the script must still win over the list.
  hold(wallet, { ordinals: [pieceAt(token, home)] })
  await expect(wallet.sendAsset(token, to)).rejects.toThrow('sending it as an ordinal would destroy it')
  await expect(wallet.burnOutpoints([token])).rejects.toThrow('That carries a token')
  const [piece = ''] = await holdPieces(network, wallet, 1)
  // In a mixed request the token is refused and the ordinary piece is melted all the same.
  expect(await wallet.burnOutpoints([token, piece])).toMatchObject({ burned: 1, refused: [token] })
  expect(spender(token)).toBeUndefined()
})

test('moving 250 pieces sets aside 5,943 satoshis for the fee', () => {
  const lockingScript = '00'.repeat(25)
  const requests = Array.from({ length: 250 }, () => ({ outpoint: '', lockingScript }))
  // Inputs take 149 × 251 = 37,399 bytes, outputs 34 × 251 = 8,534 and the rest 10, so 45,943 in
  // all. At 100 satoshis per 1,000 bytes that is 4,594.3, with the margin 5,743 rounded up, and
  // with 200 to spare 5,943.
  expect(feeEstimate(requests, 100)).toBe(5_943)
})
