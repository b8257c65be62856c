// Says on chain at which message box the wallet can be reached, so that others find the box by the wallet's identity
// key.
import { Transaction, type WalletInterface } from '@bsv/sdk'
import { withoutEndSlashes } from '#common/addresses/public-host.ts'
import { fromHex, toHex, utf8 } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { Failure, messageOf } from '#common/errors.ts'
import type { MailboxAd } from '#common/types/wallet-file.ts'
import type { ProofChain } from '../provenance/build.ts'
import { proveAncestry } from '../provenance/prove-ancestry.ts'
import { mailboxAdScript } from '../scripts/records/mailbox-ad.ts'
import { handInAdvert, mailboxLookup } from './overlay.ts'

export type AdvertisingWallet = Pick<WalletInterface, 'getPublicKey' | 'createSignature' | 'createAction'>

interface AdvertiseOptions {
  wallet: AdvertisingWallet
  chain: ProofChain
  /** An earlier advertisement. */
  kept?: MailboxAd | null
  /**
   * Stores a new advertisement and saves the wallet. The next call then uses this advertisement again, and does not pay
   * for another.
   */
  keep(record: MailboxAd): Promise<void> | void
  lookup?: typeof mailboxLookup
  submit?: typeof handInAdvert
}

export type AdvertiseResult =
  { state: 'listed' | 'handed-in' | 'made' | 'no-coins' } | { state: 'not-taken'; reason: string }

const AD_KEY: { protocolID: [1, string]; keyID: string; counterparty: string } = {
  protocolID: [1, 'messagebox advertisement'],
  keyID: '1',
  counterparty: 'anyone',
}
const NO_COINS = /not enough|insufficient|no spendable coins|too small to cover/i
const REASON_LENGTH = 200

function plainHost(host: string): string {
  try {
    const url = new URL(host)
    return `${url.protocol}//${url.host}${withoutEndSlashes(url.pathname)}`.toLowerCase()
  } catch {
    return host.trim().toLowerCase()
  }
}

/** Whether two texts name the same message box. */
export const sameHost = (a: string, b: string): boolean => plainHost(a) === plainHost(b)

/**
 * Lists the wallet's message box, unless it is listed already. If there is an earlier advertisement for the same box,
 * hands that in again instead of paying for a new one.
 */
export async function advertiseMailbox(host: string, options: AdvertiseOptions): Promise<AdvertiseResult> {
  const { wallet, chain, kept, keep, lookup = mailboxLookup, submit = handInAdvert } = options
  const { publicKey } = await wallet.getPublicKey({ identityKey: true })
  const listed = await lookup(publicKey, host)
  if (listed.some((box) => sameHost(box, host))) return { state: 'listed' }

  async function handIn(tx: Transaction, done: 'handed-in' | 'made'): Promise<AdvertiseResult> {
    await proveAncestry(tx, chain)
    const { status, description, code } = await submit(tx)
    if (status === 'success') return { state: done }
    const reason = description || code || 'the overlay did not say'
    return { state: 'not-taken', reason: reason.slice(0, REASON_LENGTH) }
  }

  if (kept?.txid && sameHost(kept.host, host))
    return handIn(Transaction.fromHex(kept.rawTx || (await chain.rawTx(kept.txid))), 'handed-in')

  let tx: Transaction
  try {
    tx = await makeAdvert(wallet, publicKey, host)
  } catch (error) {
    if (NO_COINS.test(messageOf(error))) return { state: 'no-coins' }
    throw error
  }
  await keep({ host, txid: tx.id('hex'), rawTx: tx.toHex(), at: now() })
  return handIn(tx, 'made')
}

/** Pays for a signed output that names the identity and its message box. */
async function makeAdvert(wallet: AdvertisingWallet, identityKey: string, host: string): Promise<Transaction> {
  const fields = [fromHex(identityKey), utf8(host)] as const
  const { publicKey } = await wallet.getPublicKey({ ...AD_KEY, forSelf: true })
  const { signature } = await wallet.createSignature({ ...AD_KEY, data: fields.flatMap((field) => [...field]) })
  const lock = mailboxAdScript({ owner: fromHex(publicKey), fields, signature: Uint8Array.from(signature) })
  const { txid, tx } = await wallet.createAction({
    description: 'Anoint host for overlay routing',
    outputs: [
      {
        lockingScript: toHex(lock),
        satoshis: 1,
        outputDescription: 'Overlay advertisement output',
        basket: 'overlay advertisements',
      },
    ],
    options: { randomizeOutputs: false, acceptDelayedBroadcast: false },
  })
  if (!txid || !tx) throw new Failure('refused', 'the wallet made no transaction')
  return Transaction.fromAtomicBEEF([...tx])
}
