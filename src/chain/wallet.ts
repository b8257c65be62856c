// What a wallet must offer to the functions that pay or sign. The engine's wallet offers all of it; a test passes only
// the members it needs.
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
  /** The identity's private key, from which the keys for apps are derived. Throws when the wallet has no identity. */
  identityRootKey(): Bytes
}

export interface PayingWallet extends IdentityWallet {
  receiveAddress(sourceId?: string, options?: { fresh?: boolean }): Promise<ReceiveTarget>
  /**
   * Pays the outputs in the order given; the change comes back to the wallet. The inputs that the caller named come
   * first, then the coins that the wallet adds. But a purchase of v2 listings begins with the coins that pay the
   * sellers, and with one output for each of those coins.
   */
  sendToScripts(outputs: readonly ScriptOutput[], options?: ScriptPaymentOptions): Promise<ScriptPayment>
  /**
   * Signs a payment to the outputs, and keeps it back until it is committed or discarded. Its coins are set aside, but
   * another payment may take them if other coins fall short.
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
   * Sends a payment again if it is not certain that it went out. Returns true if it is out, and false if it is not or
   * if the wallet does not know the payment. Throws if that is still uncertain.
   */
  sendOpen(txid: string): Promise<boolean>
  /** Every wallet that the user can switch to. */
  identities(): readonly { identityAddress: string }[]
  /** Addresses that hold the token, and whose tokens this wallet can spend. */
  tokenAddresses(tokenId: string): string[]
  /** Outputs of the token that the wallet's own payments made within the last day and that are still unspent. */
  freshCoinOutputs(tokenId: string): { outpoint: string; amt: string }[]
  /** Outpoints that the wallet's own payments have spent lately, although services may still list them. */
  spentLatelyOutpoints(): ReadonlySet<string>
  readonly woc: {
    rawTx(txid: string): Promise<string>
    /** Reads many transactions together, so that `rawTx` has them at once. Never throws. */
    rawTxsBulk(txids: readonly string[]): Promise<void>
    /** The transaction that spends an output; null while none does, or if the explorer does not know the output. */
    spentBy(txid: string, vout: number): Promise<{ txid: string } | null>
  }
}

/**
 * Which wallets pay, and which wallet was in front when the user asked for the payment. The change normally goes to the
 * one in front.
 */
export interface Asked {
  payers: readonly string[]
  front: string | undefined
}

export interface PrepareOptions {
  /** The wallets that pay; an empty list is refused. */
  fromSourceIds?: readonly string[]
  /** Set this if the user asked for the payment a while ago, and may be on another wallet by now. */
  asked?: Asked
  inputs?: readonly OwnedInput[]
  /** The wallets whose keys may sign `inputs`; all wallets if missing. */
  inputSourceIds?: readonly string[]
  /**
   * Whether the payment is the user's own. If other coins fall short, it may take those of payments that were prepared
   * but not sent.
   */
  isUsers?: boolean
  /** Whether the caller sends the payment right away. Other payments that need its coins then wait until it is sent. */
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
  /** The transaction that made the output, if the caller has it. */
  parent?: Transaction
  /** Opens the output in place of the wallet's own key. */
  signedBy?: ScriptTemplateUnlock
  /** Opens the output if the wallet's own keys can't. */
  otherwise?: ScriptTemplateUnlock
  /** If the output is a Sigil: hex texts, one of which may open it. */
  opening?: readonly string[]
  /** The output is a listing, and this key takes it back. */
  cancelKey?: Bytes
  /** If the output is a listing, buys it, or takes it back if the wallet in front listed it. */
  buyListing?: boolean
  /** The output is a listing. Buys it, whoever listed it. */
  purchase?: boolean
}
