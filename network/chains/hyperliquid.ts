// A small Hyperliquid exchange: everybody's USDC in perps and spot, in units of 10^-8.
import { keccak_256 } from '@noble/hashes/sha3.js'
import { recoverPublicKey, uncompress } from '#chain/keys/curve.ts'
import { actionDigest, SEND_ASSET, type SignedAction, USD_CLASS_TRANSFER } from '#chains/hyperliquid/actions.ts'
import { hlAmountUnits, type UsdcAccounts } from '#chains/hyperliquid/api.ts'
import type { Values } from '#chains/hyperliquid/typed-data.ts'
import { evmAddressOf } from '#chains/keys/evm-address.ts'
import { fromHex, joinBytes, toHex, utf8 } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { ChainRefusal } from './refusal.ts'

/**
 * One USDC, as a unit is 10^-8.
 */
const OPENING_FEE = 100_000_000n
const USDC = 'USDC:0x6d1e7cde53ba9467b783cb7c530ce054'

interface LedgerRow {
  time: number
  hash: string
  delta: { type: 'send'; user: string; destination: string; amount: string; nonce: number }
}

/**
 * Drops `0x` and restores leading zeros: `0x1f` becomes 62 zeros and `1f`. Without the padding, a
 * short `r` would shift `s` when the two are joined.
 */
const half = (hex: string): string => hex.slice(2).padStart(64, '0')

/** The address that signed an action, in lower case. */
function signerOf({ action, signature: { r, s, v } }: SignedAction): string {
  // The digest depends on the record, so the wrong one would recover some other address instead of
  // failing.
  const record = action.type === 'sendAsset' ? SEND_ASSET : USD_CLASS_TRANSFER
  // `v` is 27 or 28, while the recovery takes 0 or 1.
  const publicKey = recoverPublicKey(fromHex(half(r) + half(s)), v - 27, actionDigest(record, action))
  return evmAddressOf(uncompress(publicKey)).toLowerCase()
}

/**
 * An account is open once it has an entry in `#accounts`, even with nothing in it. `set` is what
 * opens it, for the faucet and for a first `#send` alike.
 */
export class HyperliquidLedger {
  readonly #accounts = new Map<string, UsdcAccounts>()
  readonly #nonces = new Set<string>()
  readonly #rows: LedgerRow[] = []

  isOpen(address: string): boolean {
    return this.#accounts.has(address.toLowerCase())
  }

  /**
   * Gives zeros for an account that is not open, so use `isOpen` to tell it from an empty one.
   */
  accounts(address: string): UsdcAccounts {
    return this.#accounts.get(address.toLowerCase()) ?? { perps: 0n, spot: 0n }
  }

  set(address: string, accounts: UsdcAccounts): void {
    this.#accounts.set(address.toLowerCase(), accounts)
  }

  rowsOf(address: string, startTime: number): LedgerRow[] {
    const user = address.toLowerCase()
    return this.#rows.filter(({ time, delta }) => time >= startTime && [delta.user, delta.destination].includes(user))
  }

  accept(signed: SignedAction): void {
    const { action, nonce } = signed
    const user = signerOf(signed)
    if (!this.isOpen(user)) throw new ChainRefusal(`Must deposit before performing actions. User: ${user}`)
    const used = `${user} ${nonce}`
    // Nonces are counted per user, so two users may use the same one. The outer nonce must equal
    // the one in the action, because the signer is recovered from the action alone.
    if (this.#nonces.has(used) || action.nonce !== nonce)
      throw new ChainRefusal(`Invalid nonce: duplicate nonce ${nonce}`)
    const units = hlAmountUnits(action.amount)
    // A negative amount would move money the other way, so it stops here along with zero.
    if (!units || units < 0n) throw new ChainRefusal('Invalid amount')
    if (action.type === 'sendAsset') this.#send(user, action, units, nonce)
    else this.#moveToSpot(user, units)
    // Recorded last: a refused action throws earlier and leaves its nonce free for another try.
    this.#nonces.add(used)
  }

  #moveToSpot(user: string, units: bigint): void {
    const { perps, spot } = this.accounts(user)
    if (units > perps) throw new ChainRefusal('Insufficient balance for withdrawal.')
    this.set(user, { perps: perps - units, spot: spot + units })
  }

  #send(user: string, { destination, sourceDex, token, amount }: Values, units: bigint, nonce: number): void {
    if (token !== USDC) throw new ChainRefusal('Invalid token')
    const from = sourceDex === 'spot' ? 'spot' : 'perps'
    const to = String(destination)
    const held = this.accounts(user)
    // The sender pays the opening fee on top. Sending 5 USDC to a new address takes 600,000,000
    // units and delivers 500,000,000.
    const need = units + (this.isOpen(to) ? 0n : OPENING_FEE)
    // Perps amounts stop at six decimals, which is 100 units: 200 passes, 150 does not.
    if (from === 'perps' && units % 100n) throw new ChainRefusal('Invalid amount')
    if (need > held[from]) throw new ChainRefusal('Insufficient USDC balance')
    this.set(user, { ...held, [from]: held[from] - need })
    // Read after the debit is stored. In a send to oneself, an earlier reading would bring the old
    // balance back and add to it.
    const theirs = this.accounts(to)
    this.set(to, { ...theirs, [from]: theirs[from] + units })
    // A user's nonce is accepted once, so user and nonce together give each row its own hash.
    // Moves from perps to spot leave no row.
    this.#rows.push({
      time: now(),
      hash: `0x${toHex(keccak_256(joinBytes(utf8(user), utf8(String(nonce)))))}`,
      delta: { type: 'send', user, destination: to, amount: String(amount), nonce },
    })
  }
}
