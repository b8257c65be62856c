// Adds the wallet of a Twetch account, and asks Twetch whose account it is.

import { normaliseMnemonic } from '#chain/keys/bip39.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { twetchAccountOf, twetchNftAddress, twetchProfile } from '#chain/twetch/accounts.ts'
import { TWETCH_ACCOUNT_PATH } from '#chain/twetch/keys.ts'
import { toHex } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import type { TwetchNotes, WalletSource } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'
import type { OnProgress } from '../reading/pass.ts'
import { findSource } from '../sources/list.ts'
import { checkedPhrase } from '../sources/native.ts'

/**
 * Adds the phrase of a Twetch account. Without a label, the wallet is called "Twetch", followed by the account's number
 * if Twetch knows the account.
 */
export async function addTwetch(
  wallet: MasterWallet,
  phrase: string,
  label = '',
  onProgress?: OnProgress,
  passphrase = '',
): Promise<WalletSource> {
  const words = checkedPhrase(phrase)
  const apart = wallet.apartSourceIds()
  // The passphrase counts too: the same words with another passphrase lead to other keys, so they
  // may be added as a Twetch wallet. Wallets kept apart are guarded like the native one.
  const isOwn = ({ id, kind, role, secret, passphrase: other = '' }: WalletSource) =>
    (role === 'native' || apart.has(id)) &&
    kind === 'mnemonic' &&
    normaliseMnemonic(secret) === words &&
    other === passphrase
  if (wallet.sources.some(isOwn))
    throw new Failure('invalid', 'That is the phrase of your Quenrix wallet, not a Twetch wallet.')

  const name = label.trim()
  const source = await wallet.addMnemonic(words, name || 'Twetch', onProgress, passphrase, 'imported', { twetch: true })
  // Also done at the end of the lookup, but a lookup that fails never gets that far.
  wallet.watchTwetchKeys(source)
  // A failed lookup doesn't undo the import. The wallet stays, under the plain name "Twetch" or
  // the label given.
  const notes = await wallet.lookupTwetchAccount(source.id).catch(() => null)
  if (!name && notes?.userId) source.label = `Twetch #${notes.userId}`
  return source
}

/** Asks Twetch about the account of a phrase, and keeps the answer with the wallet. */
export async function lookupTwetchAccount(wallet: MasterWallet, sourceId: string): Promise<TwetchNotes> {
  const source = findSource(wallet, sourceId)
  const root = source.kind === 'mnemonic' ? wallet.material.get(sourceId)?.root : undefined
  if (!root) throw new Failure('invalid', 'That wallet has no recovery phrase, so it cannot be a Twetch account.')
  // Has to come before the first request, because that request already hands Twetch a public key
  // of the wallet.
  wallet.notTheQuenrixWallet(source)
  const userId = await twetchAccountOf(toHex(publicKeyOf(root.at(TWETCH_ACCOUNT_PATH).key)), wallet.twetchFetch)
  // Either answer may fail without losing the other; a null leaves that part of the notes as it
  // was.
  const [profile, nft] = userId
    ? await Promise.all([
        twetchProfile(userId, wallet.twetchFetch).catch(() => null),
        twetchNftAddress(userId, wallet.twetchFetch).catch(() => null),
      ])
    : [null, null]

  const { twetch: known } = source
  // Later entries win. Earlier notes carry over only if the account is the same, so if the profile
  // request fails for account 77, its known name remains. `nftSeen` is kept even when the account
  // changes.
  const notes: TwetchNotes = {
    ...(known?.userId === userId && known),
    ...(known?.nftSeen && { nftSeen: true }),
    userId,
    checkedAt: now(),
    ...(profile && { name: profile.name, icon: profile.icon }),
    ...(nft && { nftAddress: nft.address, derived: nft.derived, nftPath: wallet.pathInPhrase(sourceId, nft.address) }),
  }
  // Without an account, details carried over from earlier notes would describe nobody, so they are
  // removed.
  if (!userId) for (const field of ['name', 'icon', 'nftAddress', 'nftPath', 'derived'] as const) delete notes[field]
  source.twetch = notes
  // Called once the new notes are stored, because the source is all that it is handed.
  wallet.watchTwetchKeys(source)
  return notes
}
