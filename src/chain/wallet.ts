// What functions that pay or sign ask of a wallet. The engine's wallet offers all of it; a test gives the few it needs.
import type { ScriptTemplateUnlock, Transaction } from '@bsv/sdk'
import type { Bytes } from '#common/bytes.ts'
import type {
  MoveOptions,
  MoveRequest,
  MoveResult,
  OnSigned,
  ReceiveTarget,
  ScriptOutput,
  ScriptPayment,
} from '#common/types/payments.ts'

export interface IdentityWallet {
  /** The private key that all app keys and signatures come from. Throws when the wallet has no identity. */
  identityRootKey(): Bytes
}

export interface PayingWallet extends IdentityWallet {
  receiveAddress(sourceId?: string, options?: { fresh?: boolean }): Promise<ReceiveTarget>
  /** Pays the outputs in the given order, after the inputs named; the wallet adds coins for the rest and takes the change. */
  sendToScripts(outputs: readonly ScriptOutput[], options?: ScriptPaymentOptions): Promise<ScriptPayment>
  /** The same, signed and kept back; its coins are reserved until it is committed or discarded. */
  prepareToScripts(outputs: readonly ScriptOutput[], options?: PrepareOptions): Promise<PreparedPayment>
  commitPrepared(reference: string): Promise<{ txid: string; rawTx: string }>
  /** false when nothing was kept under the reference. */
  discardPrepared(reference: string): boolean
}

export interface MovingWallet extends IdentityWallet {
  /** Sends pieces to scripts, many in one transaction. */
  moveMany(requests: readonly MoveRequest[], options?: MoveOptions): Promise<MoveResult>
}

export interface TokenWallet extends IdentityWallet, Pick<PayingWallet, 'sendToScripts'> {
  /** Hands over once more a payment that may be out; false when it never will be, or the wallet knows none. */
  sendOpen(txid: string): Promise<boolean>
  /** Every wallet of the user that may be in front. */
  identities(): readonly { identityAddress: string }[]
  /** Addresses that hold the token. */
  tokenAddresses(tokenId: string): string[]
  /** Outputs of the token that own payments made today and that are still there. */
  freshCoinOutputs(tokenId: string): { outpoint: string; amt: string }[]
  /** Outpoints that own payments spent a moment ago, while services still list them. */
  spentLatelyOutpoints(): ReadonlySet<string>
  readonly woc: {
    rawTx(txid: string): Promise<string>
    /** What spends an output; null while nothing does. */
    spentBy(txid: string, vout: number): Promise<{ txid: string } | null>
  }
}

/** Who pays, and the wallet that was in front when the payment was asked for: there its change comes home. */
export interface Asked {
  payers: readonly string[]
  front: string | undefined
}

export interface PrepareOptions {
  /** The wallets that pay; an empty list is refused. */
  fromSourceIds?: readonly string[]
  /** For a payment that comes a while after the user asked for it; else this moment counts. */
  asked?: Asked
  inputs?: readonly OwnedInput[]
  /** The wallets whose keys may sign the inputs named; all when missing. */
  inputSourceIds?: readonly string[]
  /** The user's own: it waits for no payment that was kept back for a site. */
  isUsers?: boolean
  /** It is sent next, and nobody is asked before: until then every other payment waits for its coins. */
  untilSent?: boolean
}

export interface ScriptPaymentOptions extends Pick<PrepareOptions, 'fromSourceIds' | 'asked' | 'inputs' | 'isUsers'> {
  /** false: only signed, and kept back under its reference. */
  sign?: boolean
  onSigned?: OnSigned
}

export interface PreparedPayment {
  reference: string
  tx: Transaction
  fee: number
}

/** An output that the payment must spend. Without a mark, a key of the wallet opens it. */
export interface OwnedInput {
  outpoint: string
  /** The transaction that made it, when the caller has it. */
  parent?: Transaction
  /** Opens it in place of the wallet's own key. */
  signedBy?: ScriptTemplateUnlock
  /** Opens it when the wallet holds no key for it. */
  otherwise?: ScriptTemplateUnlock
  /** Texts among which the opening of a Sigil may be found. */
  opening?: readonly string[]
  /** Takes a listing back with the key that made it. */
  cancelKey?: Bytes
  /** Buys the listing, or takes it back when it is the wallet's own. */
  buyListing?: boolean
  /** Buys the listing. */
  purchase?: boolean
}
