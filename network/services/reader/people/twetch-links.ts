// The Twetch accounts that people say are theirs, if their proof holds.

import { payLinkAmount } from '#apps/twetch/link/pay-link.ts'
import { addressOf } from '#chain/keys/address.ts'
import { recoverPublicKey } from '#chain/keys/curve.ts'
import { messageHash } from '#chain/keys/signed-message.ts'
import { fromBase64, utf8 } from '#common/bytes.ts'
import { pick } from '#common/json.ts'
import type { Ledger } from '../../../ledger/ledger.ts'
import type { Tx } from '../../../ledger/records.ts'
import { Refused, type Routes } from '../../../service.ts'
import type { World } from '../../../world.ts'
import { type GenuineRecord, genuineRecords } from '../records/index.ts'

/** Whether the holder of the address signed the text. */
export function isSignedBy(address: unknown, message: string, signature: unknown): boolean {
  // Text that is no signature makes the decoding or the recovery throw, which counts as not
  // signed.
  try {
    const bytes = fromBase64(String(signature))
    // The first byte is 27 plus the recovery number, plus 4 for a compressed key. The mask drops
    // that 4: 32 gives 5, and then 1.
    const recovery = ((bytes[0] ?? 0) - 27) & 3
    // The signature carries no address, so the key is recovered from it and its address compared.
    return addressOf(recoverPublicKey(bytes.subarray(1), recovery, messageHash(utf8(message)))) === address
  } catch {
    return false
  }
}

/**
 * One output must give exactly this amount to `to`, and at least one spent output must have
 * belonged to `from`.
 */
const pays = ({ main }: World, tx: Tx, to: string, sats: number, from: string): boolean => {
  const [wanted, payer] = [to, from].map((address) => scriptOf(main, address))
  return (
    tx.outputs.some((output) => output.satoshis === sats && same(output.script, wanted)) &&
    tx.spends.some((output) => same(output.script, payer))
  )
}

/**
 * A missing script equals nothing, so an address that cannot be read never counts as paid or
 * paying.
 */
const same = (a: Uint8Array, b: Uint8Array | null | undefined): boolean => b != null && Buffer.compare(a, b) === 0

/**
 * Turns the error for an address that cannot be read into null, so that one bad record does not
 * break the whole list.
 */
function scriptOf(ledger: Ledger, address: string): Uint8Array | null {
  try {
    return ledger.lockOf(address)
  } catch {
    return null
  }
}

/**
 * There are two proofs. Without a `tx` the account signs a text that names author, user and time.
 * With one, the account must have made a payment.
 */
function isProven(world: World, { author, record }: GenuineRecord): boolean {
  const proof = record.payload
  const [user, account, t, to, tx] = ['user', 'account', 't', 'to', 'tx'].map((name) => pick(proof, name))
  if (typeof tx !== 'string')
    return isSignedBy(account, `quenrix-twetch-link|${author}|${user}|${t}`, pick(proof, 'sig'))
  const sats = Number(pick(proof, 'sats'))
  const payment = world.main.tx(tx)
  // The amount has to be the one worked out from author, user and `asked`, which ties the payment
  // to this link. If it went to an address other than the author's, that address must sign as
  // well.
  return (
    payment !== null &&
    sats === payLinkAmount(author, Number(user), Number(pick(proof, 'asked'))) &&
    pays(world, payment, String(to), sats, String(account)) &&
    (to === author || isSignedBy(to, `morvik-link-proof|${author}|${to}|${t}`, pick(proof, 'toProof')))
  )
}

/**
 * Goes through the records in order, so a later one replaces or removes the link of the same user.
 */
function linksOf(world: World, address: string): object[] {
  const links = new Map<unknown, object>()
  for (const entry of genuineRecords(world.main, 'morvik-assert')) {
    const { author, record, txid } = entry
    if (author !== address || record.type !== 'twetch-link') continue
    const [user, account, t] = ['user', 'account', 't'].map((name) => pick(record.payload, name))
    // Taking a link back needs no proof. A link whose proof fails is passed over, and an earlier
    // one for that user stays.
    if (pick(record.payload, 'un')) links.delete(user)
    else if (isProven(world, entry)) {
      const name = world.twetch.accounts.get(Number(user))?.name ?? null
      const via = pick(record.payload, 'tx') ? 'payment' : 'keys'
      links.set(user, { user, name, account, nft: pick(record.payload, 'nft', 'address') ?? null, t, txid, via })
    }
  }
  // Last added first. A link that is replaced keeps its old place, unless it was removed in
  // between.
  return [...links.values()].reverse()
}

export const twetchLinkRoutes = (world: World): Routes => ({
  'GET /api/twetch/links/:address': ({ part }) => ({ links: linksOf(world, part('address')) }),
  'GET /api/twetch/key/:user': ({ part }) => {
    const known = world.twetch.accounts.get(Number(part('user')))
    if (!known) throw new Refused(404, { error: 'Twetch knows no such user.' })
    return { account: known.address, name: known.name }
  },
  'GET /api/twetch/link-pay': ({ query }) => {
    const to = query.get('to') ?? ''
    const account = query.get('account') ?? ''
    const sats = Number(query.get('sats'))
    // Takes the first payment that fits. An empty answer means there is none so far, and the
    // caller can ask again.
    const payment = [...world.main.transactions()].find((tx) => pays(world, tx, to, sats, account))
    return payment ? { txid: payment.txid } : {}
  },
})
