// What the wallet for pages and payment clients works with. Its operations are functions that take it first.
import { PrivateKey, ProtoWallet, type Transaction } from '@bsv/sdk'
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import type { Bytes } from '#common/bytes.ts'
import { deadline } from '#common/clock.ts'
import { type Request, request } from '#common/request.ts'
import type { AppAction, AppWalletStorage, BasketEntry } from '#common/types/app-wallet.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import type { SiteLooks } from './keys/looks.ts'
import type { Permissions } from './permissions/while-there.ts'
import { UnheardPayments } from './unheard-payments.ts'

/** Actions that are kept. */
const ACTIONS_MAX = 50_000
/** Characters in their texts, all together: every save writes them. */
const ACTION_TEXTS_MAX = 10_000_000
const LOOK_UP_MS = 15_000

/** An output that goes into a basket when its transaction is sent. */
export interface BasketOutput extends BasketEntry {
  /** Its place in the transaction. */
  index: number
}

/** An action that waits for its app's own unlocking scripts. */
export interface PendingAction {
  originator: string
  reference: string
  tx: Transaction
  /** What its app asked for when it was made. */
  noSend: boolean
  wish: string
  record: AppAction
  baskets: BasketOutput[]
  /** By input. */
  appUnlocks: Map<number, AppUnlock>
  at: number
}

export interface AppUnlock {
  /** Bytes that the app promised. */
  length: number
  /** Whether the script came with the action. */
  given: boolean
}

/** An action that is signed and not sent: its app sends it with a later one. */
export interface HeldAction {
  originator: string
  reference: string
  record: AppAction
  baskets: BasketOutput[]
}

/** An action that is signed, on its way out. */
export interface SignedAction extends HeldAction {
  tx: Transaction
}

/** A Sigil that a signed transaction moves. */
export interface SigilMove {
  /** Hex. */
  ownerHash160: string
  /** The hash of its collection, hex. */
  lock: string
  number: number | null
  name: string | null
  /** Who has it then; null when no output carries it on. */
  to: string | null
}

interface AppWalletParts {
  rootKey: Bytes
  wallet: MasterWallet
  permissions: Permissions
  /** What the wallet file keeps; it changes in place. */
  storage?: AppWalletStorage
  fetchFn?: Request
  /** Called after every change that the wallet file must have. */
  onChange?: () => void
  /** Resolves when the wallet file has every change, and fails when it cannot. */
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
  /** Those that went out, by txid: whose they were. */
  readonly heldSent = new Map<string, string>()
  readonly unheard: UnheardPayments
  /** Addresses that payments of pages go to, whether they are sent or not. */
  readonly paidTo = new Set<string>()
  /** By site: its questions to the chain. */
  readonly looks = new Map<string, SiteLooks>()
  /** By txid, oldest first. */
  readonly sigilMovesSigned = new Map<string, { at: number; sigils: SigilMove[] }>()
  readonly fetchFn: Request
  readonly onChange: () => void
  readonly save: () => Promise<void>

  constructor({ rootKey, wallet, permissions, storage, fetchFn, onChange, save }: AppWalletParts) {
    this.proto = new ProtoWallet(new PrivateKey([...rootKey]))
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

  /** Whether the page that asked still waits for its answer. */
  isThere(): boolean {
    return true
  }
}

/** Whether an entry belongs to the identity in front: a site that knows one of them must not learn of the others. */
export const isOfIdentity =
  ({ identity }: Pick<AppWalletState, 'identity'>) =>
  (entry: { identity?: string }): boolean =>
    entry.identity === undefined || entry.identity === identity

/**
 * Says until when a page waits to send a payment. After that others take its coins, but only where theirs don't reach: the page has it
 * signed, and may have sent it by itself.
 */
export function awaitWhile({ wallet }: AppWalletState, reference: string, isAwaited: () => boolean): void {
  const entry = wallet.prepared.get(reference)
  if (entry) entry.isAwaited = isAwaited
}

/** An action that will not be signed gives its coins back. */
export function dropPending({ pendingActions, wallet }: AppWalletState, reference: string): void {
  pendingActions.delete(reference)
  wallet.discardPrepared(reference)
}

/** Puts an action in front of those kept, also in the place of its first try; the oldest give way. */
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
