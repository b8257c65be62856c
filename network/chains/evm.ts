// A small EVM chain: its own coin, one token, transactions of type 2.
import { keccak_256 } from '@noble/hashes/sha3.js'
import { recoverPublicKey, uncompress } from '#chain/keys/curve.ts'
import { type RlpItem, rlp } from '#chains/evm/rlp.ts'
import { evmAddressOf } from '#chains/keys/evm-address.ts'
import { fromHex, joinBytes, toHex } from '#common/bytes.ts'
import { Cursor } from './cursor.ts'
import { ChainRefusal } from './refusal.ts'

export const BASE_FEE = 1_000_000_000n
export const TIP = 100_000_000n
const TRANSFER_GAS = 21_000n
const TOKEN_GAS = 60_000n

/**
 * Decodes one RLP item, calling itself for lists. A first byte below 0x80 is the item itself; from
 * 0x80 it starts a string, from 0xc0 a list.
 */
function readItem(cursor: Cursor): RlpItem {
  const first = cursor.byte()
  if (first < 0x80) return Uint8Array.of(first)
  const [kind, short] = first < 0xc0 ? [0x80, first - 0x80] : [0xc0, first - 0xc0]
  // Up to 55, the length sits in the first byte. Above that, `short - 55` tells how many bytes
  // hold the length: 0xf8 gives 56, so one length byte follows.
  const body = cursor.take(short < 56 ? short : Number(cursor.big(short - 55)))
  if (kind === 0x80) return body
  // The list's body gets its own cursor, so an inner item that claims too much throws instead of
  // reading into what follows the list.
  const inner = new Cursor(body)
  const items: RlpItem[] = []
  while (inner.left) items.push(readItem(inner))
  return items
}

const bytesOf = (item: RlpItem | undefined): Uint8Array => (item instanceof Uint8Array ? item : new Uint8Array())
/**
 * RLP writes zero as an empty string, and this reads it back as 0n. A list counts as empty bytes,
 * too, which lets `accept` map all fields, the access list included.
 */
const numberOf = (item: RlpItem | undefined): bigint => new Cursor(bytesOf(item)).big(bytesOf(item).length)
const addressOf = (bytes: Uint8Array): string => `0x${toHex(bytes)}`

/** The sender and the fields of a signed transaction. */
function readTransaction(raw: Uint8Array): { from: string; fields: readonly RlpItem[] } {
  const fields = readItem(new Cursor(raw.subarray(1)))
  if (raw[0] !== 2 || fields instanceof Uint8Array || fields.length !== 12)
    throw new ChainRefusal('transaction type not supported')
  // The signature covers the type byte and the first nine fields; the last three are the signature
  // itself.
  const signed = keccak_256(joinBytes(Uint8Array.of(2), rlp(fields.slice(0, 9))))
  const signature = new Uint8Array(64)
  const r = bytesOf(fields[10])
  const s = bytesOf(fields[11])
  // RLP numbers lose their leading zeros, so both halves are aligned to the right of their 32
  // bytes. An `r` of 31 bytes starts at offset 1.
  signature.set(r, 32 - r.length)
  signature.set(s, 64 - s.length)
  // The sender is not among the fields: it is recovered from the signature. Changing a signed
  // field therefore leads to another address, whose nonce and balance are then checked.
  return { from: evmAddressOf(uncompress(recoverPublicKey(signature, Number(numberOf(fields[9])), signed))), fields }
}

/** Balances by address; upper and lower case make no difference. */
class Balances {
  readonly #held = new Map<string, bigint>()

  balance(address: string): bigint {
    return this.#held.get(address.toLowerCase()) ?? 0n
  }

  pay(address: string, amount: bigint): void {
    this.#held.set(address.toLowerCase(), this.balance(address) + amount)
  }

  empty(address: string): void {
    this.#held.delete(address.toLowerCase())
  }

  /**
   * Does not check the balance, so callers must have done it. The second `pay` reads the balance
   * afresh, so a move to oneself changes nothing.
   */
  move(from: string, to: string, amount: bigint): void {
    this.pay(from, -amount)
    this.pay(to, amount)
  }
}

/**
 * `accept` makes its checks first and then changes balances, nonce and `#taken` together. A
 * refused transaction costs no fee and uses up no nonce.
 */
export class EvmLedger {
  readonly coin = new Balances()
  readonly token = new Balances()
  readonly #nonces = new Map<string, bigint>()
  readonly #taken = new Set<string>()
  readonly #chainId: bigint
  readonly #contract: string

  /** The chain's one token lives at `contract`. */
  constructor(chainId: bigint, contract = '') {
    this.#chainId = chainId
    this.#contract = contract.toLowerCase()
  }

  /**
   * The nonce that the next transaction must carry, starting at 0.
   */
  nonce(address: string): bigint {
    return this.#nonces.get(address.toLowerCase()) ?? 0n
  }

  knows(hash: string): boolean {
    return this.#taken.has(hash)
  }

  isToken(address: string): boolean {
    return this.#contract !== '' && address.toLowerCase() === this.#contract
  }

  /** The gas that a call needs; refuses one that would fail. */
  gas(from: string, to: string, data: string): bigint {
    if (!this.isToken(to)) return TRANSFER_GAS
    // Throws for any call other than a token transfer. `accept` relies on this and on the balance
    // check below before it moves tokens.
    const [, amount] = tokenTransfer(data)
    if (this.token.balance(from) < amount)
      throw new ChainRefusal('execution reverted: ERC20: transfer amount exceeds balance', 3)
    return TOKEN_GAS
  }

  accept(hex: string): string {
    const raw = fromHex(hex.replace(/^0x/, ''))
    const hash = `0x${toHex(keccak_256(raw))}`
    // Must come before the nonce checks, or a repeated transaction would be refused as `nonce too
    // low`.
    if (this.#taken.has(hash)) throw new ChainRefusal('already known')
    const { from, fields } = readTransaction(raw)
    // The gap is field 5, the receiver, which is an address and is read separately below.
    const [chainId, nonce, tip, maxFee, gasLimit, , value] = fields.map(numberOf)
    if (chainId !== this.#chainId) throw new ChainRefusal('invalid chain id for signer')
    if (nonce === undefined || nonce < this.nonce(from)) throw new ChainRefusal('nonce too low')
    if (nonce > this.nonce(from)) throw new ChainRefusal('nonce too high')
    if (!maxFee || !gasLimit || tip === undefined || value === undefined || maxFee < BASE_FEE)
      throw new ChainRefusal('max fee per gas less than block base fee')
    // The sender must hold the worst case, not the real cost. A limit of 21,000 gas at 2 gwei asks
    // for 42,000 gwei plus the value, even if less is charged.
    if (this.coin.balance(from) < gasLimit * maxFee + value)
      throw new ChainRefusal('insufficient funds for gas * price + value')
    const to = addressOf(bytesOf(fields[5]))
    const data = toHex(bytesOf(fields[7]))
    const gas = this.gas(from, to, data)
    if (gasLimit < gas) throw new ChainRefusal('intrinsic gas too low')

    if (this.isToken(to)) this.token.move(from, ...tokenTransfer(data))
    this.coin.move(from, to, value)
    // The base fee plus the tip, capped by `maxFee`. With a tip of 0.1 gwei, a cap of 2 gwei gives
    // 1.1 gwei, and a cap of 1.05 gwei gives 1.05.
    const price = maxFee < BASE_FEE + tip ? maxFee : BASE_FEE + tip
    // Charges the gas that was needed, not the limit. Nobody is credited with the fee.
    this.coin.pay(from, -gas * price)
    this.#nonces.set(from.toLowerCase(), nonce + 1n)
    this.#taken.add(hash)
    return hash
  }
}

/** The receiver and amount in a token's call. */
function tokenTransfer(data: string): [to: string, amount: bigint] {
  // The four-byte selector, the address padded with 12 zero bytes, then 32 bytes of amount. The
  // prefix is optional because `accept` passes bare hex.
  const [, to = '', amount = ''] = /^(?:0x)?a9059cbb0{24}([0-9a-f]{40})([0-9a-f]{64})$/.exec(data) ?? []
  if (!to) throw new ChainRefusal('execution reverted', 3)
  return [`0x${to}`, BigInt(`0x${amount}`)]
}
