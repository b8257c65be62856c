// Payments to the paymail addresses that the reader hosts: they wait here until their owners take them.
import { ANYONE, childOfPublicKey } from '#chain/keys/brc42.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { BRC29_PROTOCOL } from '#chain/keys/key-paths.ts'
import { p2pkhOfHash } from '#chain/scripts/p2pkh.ts'
import type { WaitingPaymail } from '#chains/paymail/paymail.ts'
import { toBase64, toHex } from '#common/bytes.ts'
import { hash160 } from '#common/hashes.ts'
import { randomBytes } from '#common/random.ts'
import type { Ledger } from '../../../ledger/ledger.ts'

export class PaymailDesk {
  readonly #ledger: Ledger
  readonly #waiting = new Map<string, WaitingPaymail[]>()

  constructor(ledger: Ledger) {
    this.#ledger = ledger
  }

  /** Pays somebody's paymail, given by their identity key, from the faucet. */
  pay(identityKey: string, satoshis: number, sender: string, note = ''): WaitingPaymail {
    const derivationPrefix = toBase64(randomBytes(16))
    const derivationSuffix = toBase64(randomBytes(16))
    const key = childOfPublicKey(ANYONE, BRC29_PROTOCOL, `${derivationPrefix} ${derivationSuffix}`, identityKey)
    const { txid, raw } = this.#ledger.pay([{ script: p2pkhOfHash(hash160(key)), satoshis }])
    const payment: WaitingPaymail = {
      txid,
      vout: 0,
      satoshis,
      rawTx: toHex(raw),
      senderIdentityKey: toHex(publicKeyOf(ANYONE)),
      derivationPrefix,
      derivationSuffix,
      sender,
      note,
    }
    this.#waiting.set(identityKey, [...this.waiting(identityKey), payment])
    return payment
  }

  waiting(identityKey: string): WaitingPaymail[] {
    return this.#waiting.get(identityKey) ?? []
  }

  /** Forgets payments that were taken, by their outpoints. */
  taken(identityKey: string, outpoints: readonly string[]): void {
    const left = this.waiting(identityKey).filter(({ txid, vout }) => !outpoints.includes(`${txid}_${vout}`))
    this.#waiting.set(identityKey, left)
  }
}
