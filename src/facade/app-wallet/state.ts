// The state of the wallet for pages and payment clients. The wallet's operations are functions that take this state as
// their first argument.
import { PrivateKey, type ProtoWallet, type Transaction } from '@bsv/sdk'
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import type { Bytes } from '#common/bytes.ts'
import { deadline } from '#common/clock.ts'
import { type Request, request } from '#common/request.ts'
import type { AppAction, AppWalletStorage, BasketEntry } from '#common/types/app-wallet.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import type { SiteLooks } from './keys/looks.ts'
import { SealingProtoWallet } from './keys/sealing.ts'
import type { Permissions } from './permissions/while-there.ts'
import { UnheardPayments } from './unheard-payments.ts'

/** How many actions to keep. */
const ACTIONS_MAX = 50_000
/** How many characters the texts of all actions may have together. Every save writes all of them. */
const ACTION_TEXTS_MAX = 10_000_000
const LOOK_UP_MS = 15_000

/** An output that goes into a basket when its transaction is sent. */
export interface BasketOutput extends BasketEntry {
  /** The output's place in the transaction. */
  index: number
}

/** An action that waits for its app to call `signAction`. In that call, the app may bring unlocking scripts. */
export interface PendingAction {
  originator: string
  reference: string
  tx: Transaction
  /** Whether the app, when it made the action, asked to hold the payment back. */
  noSend: boolean
  wish: string
  record: AppAction
  baskets: BasketOutput[]
  /** By the index of the input. */
  appUnlocks: Map<number, AppUnlock>
  at: number
}

export interface AppUnlock {
  /** How many bytes the app's script may have at most. The app gave this length when it made the action. */
  length: number
  /** Whether the script came with the action. */
  given: boolean
}

/** An action that is signed but not sent: its app sends it later, alone or together with others. */
export interface HeldAction {
  originator: string
  reference: string
  record: AppAction
  baskets: BasketOutput[]
}

/** A signed action, with its transaction. */
export interface SignedAction extends HeldAction {
  tx: Transaction
}

/** A Sigil that a signed transaction moves. */
export interface SigilMove {
  /** Hex. */
  ownerHash160: string
  /** The hash of the Sigil's collection, hex. */
  lock: string
  number: number | null
  name: string | null
  /** The address that gets the Sigil, or several joined with "or"; null if none of the outputs contains it. */
  to: string | null
}

interface AppWalletParts {
  rootKey: Bytes
  wallet: MasterWallet
  permissions: Permissions
  /** The part of the wallet file for pages and apps. It is changed in place. */
  storage?: AppWalletStorage
  fetchFn?: Request
  /** Called after every change that the wallet file must have. */
  onChange?: () => void
  /** Resolves once the wallet file has every change, and rejects if it cannot be written. */
  save?: () => Promise<void>
}

export class AppWalletState {
  /** The library's wallet over the identity's key. It moves no money. */
  readonly proto: ProtoWallet
  /** The identity's address. */
  readonly identity: string
  readonly wallet: MasterWallet
  readonly permissions: Permissions
  readonly storage: AppWalletStorage
  /** By reference. */
  readonly pendingActions = new Map<string, PendingAction>()
  /** By txid. */
  readonly held = new Map<string, HeldAction>()
  /** By txid: the site of an action that was held back and has gone out since. */
  readonly heldSent = new Map<string, string>()
  readonly unheard: UnheardPayments
  /** Addresses that apps' payments go to, even if a payment was not sent. */
  readonly paidTo = new Set<string>()
  /** By site: its queue of look-ups on the chain. */
  readonly looks = new Map<string, SiteLooks>()
  /** By txid. */
  readonly sigilMovesSigned = new Map<string, { at: number; sigils: SigilMove[] }>()
  readonly fetchFn: Request
  readonly onChange: () => void
  readonly save: () => Promise<void>

  constructor({ rootKey, wallet, permissions, storage, fetchFn, onChange, save }: AppWalletParts) {
    this.proto = new SealingProtoWallet(new PrivateKey([...rootKey]))
    this.identity = addressOf(publicKeyOf(rootKey))
    this.wallet = wallet
    this.unheard = new UnheardPayments(wallet)
    this.permissions = permissions
    this.storage = storage ?? { actions: [], certificates: [], baskets: {} }
    this.storage.actions = this.storage.actions.slice(0, ACTIONS_MAX).map(({ rawTx: _, ...action }) => action)
    this.fetchFn = fetchFn ?? ((url) => request(url, { signal: deadline(LOOK_UP_MS) }))
    this.onChange = onChange ?? (() => {})
    this.save = save ?? (async () => {})
  }

  /**
   * Whether the page that asked still waits for its answer, and the same wallet is in use. `whileThere` replaces this
   * for each call of a page.
   */
  isThere(): boolean {
    return true
  }
}

/**
 * Whether an entry belongs to the identity in use. A site that knows one identity must not learn of the others. Old
 * entries name no identity, and belong to all of them.
 */
export const isOfIdentity =
  ({ identity }: Pick<AppWalletState, 'identity'>) =>
  (entry: { identity?: string }): boolean =>
    entry.identity === undefined || entry.identity === identity

/**
 * Sets `isAwaited`, which says whether a page still waits to send a payment. Once no page waits, a site's next payment
 * may take the same coins, but only if there are no others.
 */
export function setAwaited({ wallet }: AppWalletState, reference: string, isAwaited: () => boolean): void {
  const entry = wallet.prepared.get(reference)
  if (entry) entry.isAwaited = isAwaited
}

/** Forgets an action that will not be signed, so that its coins are free again. */
export function dropPending({ pendingActions, wallet }: AppWalletState, reference: string): void {
  pendingActions.delete(reference)
  wallet.discardPrepared(reference)
}

/**
 * Adds an action at the front of the list, and removes an earlier entry with the same txid. If there is no room, the
 * entries at the end are forgotten.
 */
export function keepAction({ storage }: AppWalletState, action: AppAction): void {
  let room = ACTION_TEXTS_MAX
  const fits = ({ description, labels }: AppAction) => {
    room -= labels.reduce((sum, label) => sum + label.length, description.length)
    return room >= 0
  }
  const all = [action, ...storage.actions.filter(({ txid }) => txid !== action.txid)].slice(0, ACTIONS_MAX)
  const end = all.findIndex((one) => !fits(one))
  storage.actions = end < 0 ? all : all.slice(0, end)
}
