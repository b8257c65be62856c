// Reads a coin's pool from the reader, and its outputs from the chain.
import { Transaction } from '@bsv/sdk'
import { deadline } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { jsonOf, listIn, pick } from '#common/json.ts'
import { mapLimited } from '#common/map-limited.ts'
import { request } from '#common/request.ts'
import { textIn, wholeNumber } from '../indexer/rows.ts'
import { identityAddressOf } from '../tokens/held-tokens.ts'
import type { TokenOutput } from '../tokens/plan-send.ts'
import { isTokenId, parseBsv21 } from '../tokens/read-token.ts'
import { isOutpoint, normaliseOutpoint, splitOutpoint } from '../tx/outpoint.ts'
import type { OwnedInput, TokenWallet } from '../wallet.ts'
import { houseUnlocks } from './cosign.ts'
import type { Reserves } from './shares.ts'

const PATIENCE_MS = 20_000
const READ_AT_ONCE = 4

/** Where to ask for a pool: the reader's address and the coin's token id. */
export interface PoolPlace {
  reader: string
  token: string
}

export const poolPlace = ({ reader, token }: PoolPlace): PoolPlace => {
  const id = token.replace('.', '_')
  if (!isTokenId(id)) throw new Failure('invalid', 'A token id is its launch output, <txid>_<vout>.')
  return { reader, token: id }
}

/** The reader's JSON answer, refusals included. */
export async function askReaderAt(reader: string, path: string): Promise<unknown> {
  const answer = await request(reader + path, { signal: deadline(PATIENCE_MS), cache: 'no-store' })
  return jsonOf(answer)
}

export const askPool = ({ reader, token }: PoolPlace, holder?: string): Promise<unknown> =>
  askReaderAt(reader, `/api/pool/${token}${holder ? `?for=${encodeURIComponent(holder)}` : ''}`)

interface OpenPool extends Reserves {
  /** Hex. */
  lock: string
  /** The address at which the indexer is paid for new outputs of the coin. */
  fundAddress: string
  /** The total of all shares. */
  shares: bigint
  /** The pool's outputs, as inputs for which the network signs. */
  inputs: OwnedInput[]
  /** The outputs that hold the pool's coins, with the amounts from their scripts. */
  coinOutputs: TokenOutput[]
  /** The reader's whole answer. */
  answer: unknown
}

/**
 * The address at which the indexer is paid for new outputs of the coin. Throws if the reader does not know the address
 * yet: nobody would see outputs that the indexer was not paid to list.
 */
export function fundAddressIn(answer: unknown): string {
  const address = textIn(pick(answer, 'fundAddress'))
  if (address) return address
  throw new Failure('busy', "The token index has not given this coin's fund address yet. Try again in a minute.")
}

/** Reads the current state of a pool. Throws if the pool is not open. */
export async function readOpenPool(wallet: TokenWallet, place: PoolPlace, holder?: string): Promise<OpenPool> {
  const owner = identityAddressOf(wallet)
  const answer = await askPool(place, holder)
  if (pick(answer, 'open') !== true) {
    const why = textIn(pick(answer, 'why'))
    throw new Failure('refused', why ? `This coin's pool is not open: ${why}.` : 'This coin has no open pool.')
  }
  const fundAddress = fundAddressIn(answer)
  const bsv = wholeNumber(pick(answer, 'bsv'))
  const coins = wholeNumber(pick(answer, 'coins'))
  const lock = textIn(pick(answer, 'lock'))
  const named = listIn(pick(answer, 'outputs')).map((row) => pick(row, 'outpoint'))
  const outpoints = [...new Set(named.filter(isOutpoint).map((outpoint) => normaliseOutpoint(outpoint).toLowerCase()))]
  if (!lock || bsv === null || bsv < 1n || coins === null || coins < 1n || outpoints.length === 0)
    throw unread('damaged')
  const inputs = await poolInputs(wallet, place, outpoints)
  // A trade spends the whole pool and makes a new one. If the reader names a false lock or false amounts, the wallet's
  // money would be lost with the pool.
  const held = heldUnder(lock, place.token, inputs)
  if (held?.bsv !== bsv || held.coins !== coins) throw unread('damaged')
  if (identityAddressOf(wallet) !== owner)
    throw new Failure('refused', 'You switched to another wallet, so nothing was sent.')
  return {
    bsv,
    coins,
    lock,
    fundAddress,
    shares: wholeNumber(pick(answer, 'shares', 'total')) ?? 0n,
    inputs,
    coinOutputs: inputs.flatMap((input) => {
      const held = parseBsv21(scriptOf(input)?.toUint8Array() ?? '')
      return held ? { outpoint: input.outpoint, amt: held.amt } : []
    }),
    answer,
  }
}

const scriptOf = ({ outpoint, parent }: OwnedInput) => parent?.outputs[splitOutpoint(outpoint).vout]?.lockingScript

const unread = (code: 'damaged' | 'busy'): Failure =>
  new Failure(code, 'The pool could not be read on chain just now. Try again in a moment.')

/** What the pool's outputs hold; null if one of them has another lock than the reader names, or holds another coin. */
function heldUnder(lock: string, token: string, inputs: readonly OwnedInput[]): Reserves | null {
  let bsv = 0n
  let coins = 0n
  for (const { outpoint, parent } of inputs) {
    const { satoshis = 0, lockingScript } = parent?.outputs[splitOutpoint(outpoint).vout] ?? {}
    const script = lockingScript?.toHex() ?? ''
    const held = lockingScript && parseBsv21(lockingScript.toUint8Array())
    if (script === lock.toLowerCase()) bsv += BigInt(satoshis)
    else if (held?.id === token && script.endsWith(lock.toLowerCase())) coins += BigInt(held.amt)
    else return null
  }
  return { bsv, coins }
}

async function poolInputs(wallet: TokenWallet, place: PoolPlace, outpoints: readonly string[]): Promise<OwnedInput[]> {
  const signedBy = houseUnlocks(place.reader, place.token)
  const txids = [...new Set(outpoints.map((outpoint) => splitOutpoint(outpoint).txid))]
  const read = async (txid: string) => [txid, await parentOf(wallet, place.reader, txid)] as const
  const parents = new Map(await mapLimited(txids, READ_AT_ONCE, read))
  return outpoints.map((outpoint) => {
    const parent = parents.get(splitOutpoint(outpoint).txid)
    return { outpoint, signedBy, ...(parent && { parent }) }
  })
}

/** Reads a transaction from the explorer, or from the reader if the explorer does not return it. */
export async function parentOf({ woc }: TokenWallet, reader: string, txid: string): Promise<Transaction> {
  const ways = [() => woc.rawTx(txid), async () => textIn(pick(await askReaderAt(reader, `/api/rawtx/${txid}`), 'hex'))]
  for (const way of ways)
    try {
      const tx = Transaction.fromHex((await way()) ?? '')
      if (tx.id('hex') === txid) return tx
    } catch {
      // The other service may have it.
    }
  throw unread('busy')
}
