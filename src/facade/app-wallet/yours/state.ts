// The state of the Yours interface. A Yours wallet has three keys of its own: pages get the identity's key in place of
// each.
import { addressOf } from '#chain/keys/address.ts'
import { childOfKey } from '#chain/keys/brc42.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import type { Mnee } from '#chains/mnee/mnee.ts'
import type { PaymailDestination } from '#chains/paymail/destination.ts'
import { type Bytes, toHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import type { PermissionRequest } from '#common/types/app-wallet.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { watchKey } from '../keys/watched.ts'
import { asRecord, type PageArgs } from '../page-args.ts'
import type { Permissions } from '../permissions/while-there.ts'
import { UnheardPayments } from '../unheard-payments.ts'

interface YoursParts {
  wallet: MasterWallet
  permissions: Permissions
  /** How many satoshis one dollar buys. */
  satsPerUsd(): Promise<number>
  profile(): Promise<{ displayName: string; avatar: string }>
  onChange(): void
  mnee: Mnee
}

/** Names a key that a site uses for some purpose. */
export interface Tag {
  label: string
  id: string
  domain: string
  meta: PageArgs
}

/** A payment that is signed but not sent yet, with the question that the user is asked first. */
export interface BuiltPayment {
  reference: string
  txid: string
  question: Pick<PermissionRequest, 'amount' | 'title' | 'reason' | 'payees'>
  /** The paymails whose hosts have to be told of the payment. */
  paymails: PaymailDestination[]
}

const TAGGED_KEYS: [level: 1, name: string] = [1, 'yours tagged key']
const KEY_ID_MAX = 800
const LABEL_MAX = 100
const ID_MAX = 200
/** The labels under which a Yours wallet keeps its own keys. */
export const OWN_LABELS = ['yours', 'panda']
const OWN_IDS = ['bsv', 'ord', 'identity']

export class YoursState {
  readonly wallet: MasterWallet
  readonly permissions: Permissions
  readonly parts: YoursParts
  readonly unheard: UnheardPayments
  /** Site → "label|id" → tag. */
  readonly tags = new Map<string, Map<string, Tag>>()

  constructor(parts: YoursParts) {
    this.wallet = parts.wallet
    this.permissions = parts.permissions
    this.parts = parts
    this.unheard = new UnheardPayments(parts.wallet)
  }

  /**
   * Whether the page that asked still waits for its answer, and the same wallet is in use. `whileThere` replaces this
   * for each call.
   */
  isThere(): boolean {
    return true
  }

  /** The wallets that apps may spend from. */
  allowed(): ReadonlySet<string> {
    return new Set(this.wallet.appSpendingSourceIds())
  }

  /** Picks from a list what belongs to the wallets that apps may spend from. */
  among<Thing extends { sourceId: string }>(things: readonly Thing[]): Thing[] {
    const allowed = this.allowed()
    return things.filter(({ sourceId }) => allowed.has(sourceId))
  }
}

/**
 * Sorts payments, largest first: the question shows only the beginning of a long list, and what matters most must be in
 * it.
 */
export const largestFirst = <Payment>(payments: readonly Payment[], amount: (payment: Payment) => number): Payment[] =>
  payments.toSorted((a, b) => amount(b) - amount(a))

/** A key as a page sees it. */
export function shown(key: Uint8Array): { address: string; pubKey: string } {
  const publicKey = publicKeyOf(key)
  return { address: addressOf(publicKey), pubKey: toHex(publicKey) }
}

type TagName = Pick<Tag, 'label' | 'id'>

/** Whether the tag names one of the keys that a Yours wallet has of its own. Here, they are all the identity's key. */
export const isIdentity = ({ label, id }: TagName): boolean => OWN_LABELS.includes(label) && OWN_IDS.includes(id)

const keyIdOf = ({ label, id }: TagName, site: string): string => [site, label, id].join('|').slice(0, KEY_ID_MAX)

/** The identity's key, or one that is derived from it for the site and the tag. */
export function keyFor({ wallet }: YoursState, tag: TagName | null, site: string): Bytes {
  const root = wallet.identityRootKey()
  return !tag || isIdentity(tag) ? root : childOfKey(root, TAGGED_KEYS, keyIdOf(tag, site), 'self')
}

/** Makes the wallet look for money at a tagged key, which its site may give out as an address of the user. */
export async function watchTag(yours: YoursState, tag: TagName, site: string): Promise<void> {
  if (isIdentity(tag)) return
  const key = { protocolID: TAGGED_KEYS, keyID: keyIdOf(tag, site) }
  if (await watchKey(yours, site, key, () => shown(keyFor(yours, tag, site)).address)) yours.parts.onChange()
}

/** Reads a tag from what a page sent. */
export function tagOf(value: unknown, site: string): Tag {
  const text = (name: string) => String(pick(value, name) ?? '').trim()
  const label = text('label')
  const id = text('id')
  if (!label || !id || label.length > LABEL_MAX || id.length > ID_MAX)
    throw new Failure('invalid', 'A tag needs a label and an id.')
  return { label, id, domain: site, meta: asRecord(pick(value, 'meta')) }
}

/** The tag that came with a page's call, or null. */
export const tagIn = (args: PageArgs, site: string): Tag | null => (args.tag ? tagOf(args.tag, site) : null)
