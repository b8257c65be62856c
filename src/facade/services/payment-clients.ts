// The clients that pay people from the wallet in front, and take in what people send. Each wallet keeps the one for the
// reader that it used last.
import { PeerPay } from '#chains/mail/peer-pay.ts'
import { isBegunElsewhere as isPersonPaidElsewhere } from '#chains/mail/undelivered.ts'
import { Paymail } from '#chains/paymail/paymail.ts'
import { isBegunElsewhere as isPaymailPaidElsewhere } from '#chains/paymail/untold.ts'
import type { ClientWallet } from '#chains/wallet-signer.ts'
import type { Bytes } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { appWallet } from '../app-wallet/opened.ts'
import { walletOfKey } from '../identity-wallet.ts'
import { requireWallet } from '../session.ts'

function keptClient<Client>(make: (wallet: ClientWallet, reader: string) => Client) {
  /** Each is forgotten together with its wallet, whose keys it holds. */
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

/** A wallet for clients that pay nobody: keys are enough. */
const keysOf = (identityKey: Bytes) => walletOfKey(identityKey) as unknown as ClientWallet

/** The user's other wallets: one of them may have begun the payment that the one in front is asked for. */
function walletsBehind(): ClientWallet[] {
  const engine = requireWallet()
  return engine.identities().flatMap(({ sourceId, active }) => {
    const key = engine.material.get(sourceId)?.identity
    return key && !active ? [keysOf(key)] : []
  })
}

/** Tells the payees that an identity has paid and could not reach. */
export async function tellPayeesOf(identityKey: Bytes): Promise<void> {
  const wallet = keysOf(identityKey)
  const pay = new PeerPay(wallet, hosts.reader)
  const paymail = new Paymail(wallet, hosts.reader)
  await Promise.allSettled([pay.deliverKept(), paymail.tellKept()])
}

/**
 * Whether another phone of the user has begun the payment that this one is making with a transaction. `left` is what
 * that phone still has open.
 */
export const isBegunElsewhere = (txid: string, left: readonly unknown[]): boolean =>
  isPersonPaidElsewhere(txid, left) || isPaymailPaidElsewhere(txid, left)
