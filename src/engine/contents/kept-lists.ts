// Small things that other parts of the app keep inside the wallet file. The facade saves after each change.
import { Failure } from '#common/errors.ts'
import type { HandCashMe, MailboxAd, WalletContents } from '#common/types/wallet-file.ts'
import { KEPT_LIST_MAX } from '../limits.ts'
import type { MasterWallet } from '../master-wallet.ts'

type Sites = NonNullable<WalletContents['sites']>
type Ombricks = NonNullable<WalletContents['ombricks']>

/**
 * Checks the list and its length only, not what its entries look like. A list of exactly
 * KEPT_LIST_MAX entries still passes.
 */
const isShortList = (list: unknown): boolean => Array.isArray(list) && list.length <= KEPT_LIST_MAX

/** An independent copy, just as it will be read back from the file. */
const copyOf = <Value>(value: Value): Value => JSON.parse(JSON.stringify(value))

/**
 * Returns the kept list itself, not a copy. Anything in the file that is not an array reads as an
 * empty list.
 */
export const sitesList = ({ contents }: MasterWallet): Sites => (Array.isArray(contents.sites) ? contents.sites : [])

export function saveSites({ contents }: MasterWallet, list: Sites): void {
  // Throws before the contents are touched, so the earlier list stays.
  if (!isShortList(list)) throw new Failure('invalid', 'the sites list is a list')
  // Stores a copy, so that later changes to the caller's list do not reach the wallet file.
  contents.sites = copyOf(list)
}

export const ombrickList = ({ contents }: MasterWallet): Ombricks =>
  Array.isArray(contents.ombricks) ? contents.ombricks : []

export function saveOmbricks({ contents }: MasterWallet, list: Ombricks): void {
  if (!isShortList(list)) throw new Failure('invalid', 'the Ombrick list is a list')
  contents.ombricks = copyOf(list)
}

/**
 * A compressed public key in hex: 02 or 03, then 64 digits, in either letter case.
 */
const hasIdentityKey = (me: HandCashMe | null | undefined): me is HandCashMe =>
  typeof me?.identityKey === 'string' && /^0[23][0-9a-f]{64}$/i.test(me.identityKey)

/**
 * A kept record whose key does not fit counts as none, so callers can rely on the form of the key.
 */
export const handcashMe = ({ contents }: MasterWallet): HandCashMe | null =>
  hasIdentityKey(contents.handcashMe) ? contents.handcashMe : null

export function saveHandCashMe({ contents }: MasterWallet, me: HandCashMe | null): void {
  // Null passes this check, because it is how the record is cleared.
  if (me && !hasIdentityKey(me)) throw new Failure('invalid', 'a HandCash identity key')
  contents.handcashMe = me ? copyOf(me) : null
}

/**
 * Only the host is checked here; the other fields come back as the file has them.
 */
export const mailboxAd = ({ contents }: MasterWallet): MailboxAd | null =>
  typeof contents.mailboxAd?.host === 'string' ? contents.mailboxAd : null

export function saveMailboxAd({ contents }: MasterWallet, record: MailboxAd | null): void {
  contents.mailboxAd = record ? copyOf(record) : null
}
