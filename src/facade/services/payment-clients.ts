// The clients that pay people from the wallet in front, and accept payments from people. Each wallet keeps one client
// of each kind, for the reader that it used last.
import { addressOf } from '#chain/keys/address.ts'
import { PeerPay } from '#chains/mail/peer-pay.ts'
import { undeliveredOf } from '#chains/mail/undelivered.ts'
import { Paymail } from '#chains/paymail/paymail.ts'
import { leftUntold } from '#chains/paymail/untold.ts'
import { type ClientWallet, identityKeyOf } from '#chains/wallet-signer.ts'
import { type Bytes, fromHex, toHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { parseJson, pick } from '#common/json.ts'
import { appWallet } from '../app-wallet/opened.ts'
import { walletOfKey } from '../identity-wallet.ts'
import { requireWallet } from '../session.ts'
import { keepPayee, payeeOf } from '../wallet/payees.ts'

function keptClient<Client>(make: (wallet: ClientWallet, reader: string) => Client) {
  /** Each client holds the keys of its wallet, so it is forgotten together with the wallet. */
  const kept = new WeakMap<object, { reader: string; client: Client }>()
  return (reader: string = hosts.reader): Client => {
    const wallet = appWallet()
    if (!wallet) throw new Failure('locked', 'unlock first')
    const before = kept.get(wallet)
    if (before?.reader === reader) return before.client
    const client = make(wallet.ownPeerWallet(), reader)
    kept.set(wallet, { reader, client })
    return client
  }
}

export const peerPayFor = keptClient((wallet, reader) => new PeerPay(wallet, reader, walletsBehind))
export const paymailFor = keptClient((wallet, reader) => new Paymail(wallet, reader, {}, walletsBehind))

/** A wallet that has keys, but cannot pay: some clients need no more. */
const keysOf = (identityKey: Bytes) => walletOfKey(identityKey) as unknown as ClientWallet

/** Returns the user's other wallets. One of them may have begun the very payment that is asked for now. */
function walletsBehind(): ClientWallet[] {
  const engine = requireWallet()
  return engine.identities().flatMap(({ sourceId, active }) => {
    const key = engine.material.get(sourceId)?.identity
    return key && !active ? [keysOf(key)] : []
  })
}

/**
 * Returns the txid of a transaction in the AtomicBEEF format: its bytes 4 to 35, in reverse order. Empty if there is no
 * transaction.
 */
export const subjectOf = (beef: unknown): string =>
  Array.isArray(beef) ? toHex(Uint8Array.from(beef.slice(4, 36)).reverse()) : ''

/**
 * Notes who got earlier payments, so that the activity can show it. The app may have been closed before that was saved.
 * Call this before the payees are told, because it only finds payees who have not been told.
 */
export function nameUntold(payer: string): void {
  for (const { recipient, unsure, body } of undeliveredOf(payer)) {
    const txid = unsure?.txid ?? subjectOf(pick(parseJson(body), 'transaction'))
    if (txid && !payeeOf(txid)) keepPayee({ txid, name: '', address: addressOf(fromHex(recipient)) })
  }
  for (const { txid, destination } of leftUntold(payer))
    if (!payeeOf(txid)) keepPayee({ txid, name: destination.paymail, address: null })
}

/** Tells payees of one identity about their money, if they could not be reached when they were paid. */
export async function tellPayeesOf(identityKey: Bytes): Promise<void> {
  const wallet = keysOf(identityKey)
  nameUntold(await identityKeyOf(wallet))
  const pay = new PeerPay(wallet, hosts.reader)
  const paymail = new Paymail(wallet, hosts.reader)
  await Promise.allSettled([pay.deliverKept(), paymail.tellKept()])
}
