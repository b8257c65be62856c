// Moves what the posting pocket holds to one of the user's wallets.
import { chunk } from '#chain/explorer/apart.ts'
import { bsv21BalancesOf } from '#chain/indexer/tokens.ts'
import { heldTokenOutputs, sumOf } from '#chain/tokens/held-tokens.ts'
import { sendTokenFor } from '#chain/tokens/pay-tokens.ts'
import type { TokenWallet } from '#chain/wallet.ts'
import { codeOf, Failure, messageOf } from '#common/errors.ts'
import { formatTokenAmount } from '#common/texts/token-amount.ts'
import type { PocketMoved } from '#common/types/facade-assets.ts'
import type { TokenHolding, WalletSource } from '#common/types/wallet.ts'
import { saveLists } from '../holdings/lists.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { movablePieces, moveToAddress } from '../pieces/moving/own-pieces.ts'
import { findSource } from '../sources/list.ts'
import { coinsOf, type PocketCoin } from './look.ts'
import { pocketAsWallet, shortOfPocketMoney } from './pay-alone.ts'
import { pocketSats, pocketSource } from './pocket.ts'

const PIECES_AT_ONCE = 50
/**
 * How many outputs of a token move if the pocket can't pay the fee to move them all: strangers may have sent hundreds
 * of tiny amounts.
 */
const LARGEST = 50

interface PocketMoveRequest {
  /** The id of the wallet to which everything moves. */
  to: string
  coins?: boolean
  pieces?: boolean
  bsv?: boolean
}

type OnStep = (text: string) => void

/**
 * What the steps of one move share. They add to `moved` and `left`, which become the answer.
 */
interface Move {
  wallet: MasterWallet
  pocket: WalletSource
  /** The pocket's own identity address. */
  home: string
  /** Where coins and pieces go. */
  to: string
  say: OnStep
  moved: PocketMoved['moved']
  /** What did not move, and why. */
  left: string[]
}

/**
 * Checks the whole request before anything moves, and throws if it can't be met. After that,
 * whatever fails to move is noted in `left`, so one kind of thing can fail while the next still
 * goes. The BSV moves last, because the pocket needs it for the fees of the coins and pieces.
 */
export async function pocketMove(
  wallet: MasterWallet,
  request: PocketMoveRequest,
  onStep: OnStep = () => {},
): Promise<PocketMoved> {
  const pocket = pocketSource(wallet)
  if (!pocket) throw new Failure('not-found', 'This wallet has no posting pocket.')
  const target = findSource(wallet, request.to)
  const to = addressToMoveTo(wallet, target)
  const identity = wallet.material.get(pocket.id)?.identity
  const home = wallet.identityAddressOf(pocket.id)
  if (!identity || !home) throw new Failure('not-found', 'The posting pocket has no key of its own here.')
  if (!request.coins && !request.pieces && !request.bsv) throw new Failure('invalid', 'Say what to move.')

  const move: Move = { wallet, pocket, home, to, say: onStep, moved: [], left: [] }
  if (request.coins) await moveCoins(move, pocketAsWallet(wallet, pocket.id, identity))
  if (request.pieces) await movePieces(move)
  if (request.bsv) await moveMoney(move, target)
  saveLists(wallet)
  return { to: target.id, toLabel: target.label, moved: move.moved, left: move.left }
}

/**
 * Returns the target's identity address, or throws if the target is kept apart, is watch-only or
 * has no such address.
 */
function addressToMoveTo(wallet: MasterWallet, { id, kind, label }: WalletSource): string {
  if (wallet.apartSourceIds().has(id)) throw new Failure('invalid', 'Pick one of your own wallets to move it to.')
  if (kind === 'watch')
    throw new Failure(
      'invalid',
      `"${label}" is watch-only: it holds addresses, not their keys, so nothing is moved to it.`,
    )
  const address = wallet.identityAddressOf(id)
  if (!address)
    throw new Failure('invalid', `"${label}" has no Quenrix address of its own to take them. Pick another wallet.`)
  return address
}

async function moveCoins(move: Move, payer: TokenWallet): Promise<void> {
  const { wallet, pocket, home, say, left } = move
  let indexed: TokenHolding[]
  // Without the index no coin is tried, but pieces and BSV can still move.
  try {
    indexed = await bsv21BalancesOf(home, pocket.id)
  } catch {
    left.push('The token index did not answer, so the coins were not moved. Try again in a minute.')
    return
  }
  const held = wallet.tokens.filter(({ sourceId }) => sourceId === pocket.id)
  // The wallet's own rows are added so that a token the index doesn't list still gets a line in
  // `left`.
  for (const coin of coinsOf([...indexed, ...held])) {
    say(`Moving ${coin.symbol}`)
    // Caught for each token, so one that fails doesn't hold up the others.
    try {
      await moveCoin(move, payer, coin)
    } catch (error) {
      left.push(`${coin.symbol}: ${messageOf(error)}`)
    }
  }
}

/**
 * The code is read from the cause, because the failure that arrives here is wrapped around the one
 * that says so.
 */
const isShortOfMoney = (error: unknown): boolean => error instanceof Failure && codeOf(error.cause) === 'short-of-coins'

async function moveCoin({ to, moved, left }: Move, payer: TokenWallet, coin: PocketCoin): Promise<void> {
  const { id, symbol } = coin
  // Keeps the decimals between 0 and 18, so 20 becomes 18 and -1 becomes 0.
  const decimals = Math.min(18, Math.max(0, coin.decimals))
  const { held, pending } = await heldTokenOutputs(payer, id)
  // Takes the thousands separators out, so 1,250.5 is written as 1250.5. It is null if nothing is
  // pending, and so also decides whether the notes below are added.
  const waiting = pending > 0n ? formatTokenAmount(pending, decimals).replaceAll(',', '') : null
  if (held.length === 0) {
    left.push(
      waiting
        ? `${symbol}: ${waiting} are still waiting for the token index to confirm them. Move them in a few minutes.`
        : `${symbol}: the token index lists none of it in the pocket now.`,
    )
    return
  }
  let sent = held
  // Reads `sent` when it is called, so the second try sends the shorter list and its sum.
  const send = () => sendTokenFor(payer, { id, amt: String(sumOf(sent)), to, held: sent })
  // Tries everything first. If the fee is too high for the pocket and there are, say, 300 outputs,
  // it tries once more with the first 50. With 50 or fewer, or after any other error, it gives up
  // and `moveCoins` notes why.
  const { txid } = await send().catch((error) => {
    if (!isShortOfMoney(error) || held.length <= LARGEST) throw error
    sent = held.slice(0, LARGEST)
    return send()
  })
  const amount = String(sumOf(sent))
  // `amount` and `waiting` are in the token's smallest units here, while the notes in `left` show
  // decimals.
  moved.push({ what: 'coins', id, name: symbol, amount, decimals, ...(waiting && { waiting: String(pending) }), txid })
  // `sent` is a different array only after the second try, so this tells whether something was
  // held back.
  if (sent !== held)
    left.push(
      `${symbol}: the rest is in small amounts, and the pocket has too little BSV for the fee to move them all.`,
    )
  if (waiting)
    left.push(
      `${symbol}: ${waiting} more are still waiting for the token index to confirm them. Move those in a few minutes.`,
    )
}

/**
 * Moves the pieces in groups, one transaction for each. Groups that went out before a failure stay
 * in `moved`.
 */
async function movePieces({ wallet, pocket, home, to, say, moved, left }: Move): Promise<void> {
  const isHere = (item: { sourceId: string }) => item.sourceId === pocket.id
  const { movable, staying } = await movablePieces(wallet, pocket, wallet.ordinals.filter(isHere))
  for (const { piece, why } of staying)
    left.push(`${piece.name || `${piece.outpoint.slice(0, 12)}…`}: ${why ?? 'its transaction could not be read'}`)

  // Counts the pieces moved so far. With 120 pieces the texts say 1 to 50, 51 to 100 and 101 to
  // 120.
  let done = 0
  for (const group of chunk(movable, PIECES_AT_ONCE)) {
    const which = group.length === 1 ? 'the piece' : `${group.length} pieces`
    say(
      movable.length > PIECES_AT_ONCE
        ? `Moving pieces ${done + 1} to ${done + group.length} of ${movable.length}`
        : `Moving ${which}`,
    )
    try {
      const { txid } = await moveToAddress(wallet, group, to, home)
      moved.push({ what: 'pieces', name: group.length === 1 ? 'piece' : 'pieces', amount: String(group.length), txid })
      done += group.length
    } catch (error) {
      left.push(`${group.length === 1 ? 'A piece' : `${group.length} pieces`}: ${messageOf(shortOfPocketMoney(error))}`)
      break
    }
  }

  // These are never moved, so they are only counted, to tell the user that they are still there.
  const others = [...wallet.sigils, ...wallet.unknown].filter(isHere).length
  if (others > 0)
    left.push(
      `${others === 1 ? 'One thing in the pocket is' : `${others} things in the pocket are`} of a kind this cannot move (a Sigil, or an output nothing could name).`,
    )
}

async function moveMoney({ wallet, pocket, say, moved, left }: Move, target: WalletSource): Promise<void> {
  say('Moving the BSV')
  if (pocketSats(wallet, pocket.id) < 1) {
    left.push('BSV: the pocket has none.')
    return
  }
  try {
    // The money goes to a receiving address of the target, not to the identity address that coins
    // and pieces use.
    const { address } = await wallet.receiveAddress(target.id)
    // With `sweep` the amount is worked out from what is there, so 0 is passed and the real sum is
    // read from the answer. `fromSourceIds` keeps the other wallets' money out of it.
    const sent = await wallet.send({ to: address, satoshis: 0, sweep: true, fromSourceIds: [pocket.id] })
    moved.push({ what: 'bsv', name: 'BSV', amount: String(sent.satoshisSent), txid: sent.txid })
  } catch (error) {
    left.push(`BSV: ${messageOf(error)}`)
  }
}
