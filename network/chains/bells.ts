// A small Bells chain with witness coins, each locked to a single key.
import { verifyHash } from '#chain/keys/curve.ts'
import { bellsOutputScript } from '#chains/bells/script.ts'
import { type SegwitOutput, segwitHashes } from '#chains/bells/transaction.ts'
import { fromHex, joinBytes, toHex, utf8 } from '#common/bytes.ts'
import { hash160, hash256, sha256 } from '#common/hashes.ts'
import { Cursor } from './cursor.ts'
import { ChainRefusal } from './refusal.ts'

interface Coin {
  txid: string
  vout: number
  /** Its output script in hex. */
  script: string
  value: bigint
}

/** Satoshis for each virtual byte. */
const LEAST_FEE_RATE = 1n

/**
 * Reads a length the way Bitcoin writes it. A first byte below 0xfd is the number itself; 0xfd
 * announces two more bytes, lowest first. So `fd 2c 01` gives 0x012c, which is 300.
 */
function compactSize(cursor: Cursor): number {
  const first = cursor.byte()
  return first < 0xfd ? first : Number(cursor.little(first === 0xfd ? 2 : 4))
}

const outpoint = ({ txid, vout }: { txid: string; vout: number }): string => `${txid}_${vout}`

/**
 * `#coins` holds what is unspent, keyed by outpoint; `#taken` remembers the txids and is not
 * trimmed when coins go. Both `pay` and `accept` put new coins in through `#add`.
 */
export class BellsLedger {
  readonly #coins = new Map<string, Coin>()
  readonly #taken = new Set<string>()

  /**
   * A coin does not store its address, so the address is turned into a script and compared in hex
   * with each coin.
   */
  coins(address: string): Coin[] {
    const script = toHex(bellsOutputScript(address) ?? new Uint8Array())
    return [...this.#coins.values()].filter((coin) => coin.script === script)
  }

  balance(address: string): bigint {
    return this.coins(address).reduce((sum, { value }) => sum + value, 0n)
  }

  knows(txid: string): boolean {
    return this.#taken.has(txid)
  }

  pay(address: string, value: bigint): void {
    const script = bellsOutputScript(address)
    if (!script) throw new ChainRefusal('Invalid address')
    // A faucet payment has no transaction to hash, so its txid comes from a counter. `#add` makes
    // `#taken` grow, so the next payment gets another txid and cannot overwrite this coin.
    this.#add(toHex(sha256(utf8(`faucet ${this.#taken.size}`))), [{ script, value }])
  }

  /** Takes an address's coins away, as if they were spent elsewhere. */
  empty(address: string): void {
    for (const coin of this.coins(address)) this.#coins.delete(outpoint(coin))
  }

  accept(hex: string): string {
    const raw = fromHex(hex)
    const cursor = new Cursor(raw)
    const version = cursor.take(4)
    // Marker 0 and flag 1 read as one two-byte number give 1.
    if (cursor.big(2) !== 1n) throw new ChainRefusal('TX decode failed')
    const bodyStart = raw.length - cursor.left
    const spent = cursor.times(compactSize(cursor), () => {
      // Hashes travel in reverse byte order. `take` returns a copy, so reversing it in place
      // leaves `raw` as it was for the slices below.
      const txid = toHex(cursor.take(32).reverse())
      const vout = Number(cursor.little(4))
      cursor.take(compactSize(cursor))
      const sequence = Number(cursor.little(4))
      const coin = this.#coins.get(outpoint({ txid, vout }))
      if (!coin) throw new ChainRefusal('bad-txns-inputs-missingorspent')
      return { ...coin, sequence }
    })
    const outputs = cursor.times(compactSize(cursor), (): SegwitOutput => {
      const value = cursor.little(8)
      return { value, script: cursor.take(compactSize(cursor)) }
    })
    const body = raw.slice(bodyStart, raw.length - cursor.left)
    // Witness stacks carry no count of their own: there is one for each input, in input order.
    const witnesses = spent.map(() => cursor.times(compactSize(cursor), () => cursor.take(compactSize(cursor))))
    const lockTime = cursor.take(4)

    const tx = {
      version: Number(new Cursor(version).little(4)),
      inputs: spent,
      outputs,
      lockTime: Number(new Cursor(lockTime).little(4)),
    }
    // The key must hash to the coin's script, or a valid signature by a stranger's key would do.
    // The signature's last byte is the hash type, not part of what `verifyHash` checks.
    spent.forEach((coin, i) => {
      const [signature, key] = witnesses[i] ?? []
      const hash = key && segwitHashes(tx, key)[i]
      const signed =
        signature &&
        hash &&
        coin.script === `0014${toHex(hash160(key))}` &&
        verifyHash(key, hash, signature.slice(0, -1))
      if (!signed) throw new ChainRefusal('mandatory-script-verify-flag-failed')
    })
    // Without marker, flag and witnesses, so the txid does not depend on the signatures.
    const plain = joinBytes(version, body, lockTime)
    const total = (rows: readonly { value: bigint }[]) => rows.reduce((sum, { value }) => sum + value, 0n)
    // Witness bytes count a quarter. With 82 plain bytes and 192 in all, (3 × 82 + 192) / 4 is
    // 109.5, rounded up to 110, so the fee must be at least 110 satoshis.
    const size = BigInt(Math.ceil((3 * plain.length + raw.length) / 4))
    if (total(spent) < total(outputs)) throw new ChainRefusal('bad-txns-in-belowout')
    if (total(spent) - total(outputs) < size * LEAST_FEE_RATE) throw new ChainRefusal('min relay fee not met')

    const txid = toHex(hash256(plain).reverse())
    // All refusals come before this line, so a refused transaction changes nothing.
    for (const coin of spent) this.#coins.delete(outpoint(coin))
    this.#add(txid, outputs)
    return txid
  }

  #add(txid: string, outputs: readonly SegwitOutput[]): void {
    this.#taken.add(txid)
    outputs.forEach(({ script, value }, vout) => {
      const coin = { txid, vout, script: toHex(script), value }
      this.#coins.set(outpoint(coin), coin)
    })
  }
}
