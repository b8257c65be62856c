// What functions that pay or sign need from a wallet. The engine's wallet offers all of it; a test passes only the
// members it needs.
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
  /**
   * Pays the outputs in the order given. The inputs named come before the coins that the wallet adds, except for those
   * that pay the seller of a listing. The wallet takes the change.
   */
  sendToScripts(outputs: readonly ScriptOutput[], options?: ScriptPaymentOptions): Promise<ScriptPayment>
  /**
   * Signs the same payment and keeps it back until it is committed or discarded. Its coins are set aside, but a payment
   * of the user takes them if the others fall short.
   */
  prepareToScripts(outputs: readonly ScriptOutput[], options?: PrepareOptions): Promise<PreparedPayment>
  commitPrepared(reference: string): Promise<{ txid: string; rawTx: string }>
  /** Returns false if nothing was kept under that reference. */
  discardPrepared(reference: string): boolean
}

export interface MovingWallet extends IdentityWallet {
  /** Sends pieces to scripts, many in one transaction. */
  moveMany(requests: readonly MoveRequest[], options?: MoveOptions): Promise<MoveResult>
}

export interface TokenWallet extends IdentityWallet, Pick<PayingWallet, 'sendToScripts'> {
  /**
   * Sends a payment again that may already be out. Returns whether it is out; false also if the wallet does not know
   * it.
   */
  sendOpen(txid: string): Promise<boolean>
  /** Every wallet that the user can put in front. */
  identities(): readonly { identityAddress: string }[]
  /** Addresses that hold the token. */
  tokenAddresses(tokenId: string): string[]
  /** Outputs of the token that the wallet's own payments made within the last day and that are still unspent. */
  freshCoinOutputs(tokenId: string): { outpoint: string; amt: string }[]
  /** Outpoints that the wallet's own payments have spent lately, although services may still list them. */
  spentLatelyOutpoints(): ReadonlySet<string>
  readonly woc: {
    rawTx(txid: string): Promise<string>
    /** The transaction that spends an output; null while none does. */
    spentBy(txid: string, vout: number): Promise<{ txid: string } | null>
  }
}

/** The wallets that pay, and the one that was in front when the payment was asked for, where change normally goes. */
export interface Asked {
  payers: readonly string[]
  front: string | undefined
}

export interface PrepareOptions {
  /** The wallets that pay; an empty list is refused. */
  fromSourceIds?: readonly string[]
  /** Set this if the payment is made a while after the user asked for it; by default, this moment counts. */
  asked?: Asked
  inputs?: readonly OwnedInput[]
  /** The wallets whose keys may sign the inputs named; all when missing. */
  inputSourceIds?: readonly string[]
  /** Whether it is the user's own payment, which may take coins set aside for a site. */
  isUsers?: boolean
  /** Whether it is sent next, without asking anybody first. Until then, all other payments wait for its coins. */
  untilSent?: boolean
}

export interface ScriptPaymentOptions extends Pick<PrepareOptions, 'fromSourceIds' | 'asked' | 'inputs' | 'isUsers'> {
  /** false to only sign the payment and keep it back under its reference. */
  sign?: boolean
  onSigned?: OnSigned
}

export interface PreparedPayment {
  reference: string
  tx: Transaction
  fee: number
}

/** An output that the payment must spend. A key of the wallet opens it, unless a field below says otherwise. */
export interface OwnedInput {
  outpoint: string
  /** The transaction that made it, when the caller has it. */
  parent?: Transaction
  /** Opens it in place of the wallet's own key. */
  signedBy?: ScriptTemplateUnlock
  /** Opens it when the wallet holds no key for it. */
  otherwise?: ScriptTemplateUnlock
  /** Hex texts, one of which may be what opens the Sigil. */
  opening?: readonly string[]
  /** Takes a listing back with the key that made it. */
  cancelKey?: Bytes
  /** Buys the listing, or takes it back when it is the wallet's own. */
  buyListing?: boolean
  /** Buys the listing. */
  purchase?: boolean
}
