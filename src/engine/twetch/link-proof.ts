// Proves to everybody that a Twetch account and an identity in this app belong to the same person.
import { addressOf, hashOfAddress } from '#chain/keys/address.ts'
import { signMessage } from '#chain/keys/signed-message.ts'
import { TWETCH_ACCOUNT_PATH } from '#chain/twetch/keys.ts'
import { Failure } from '#common/errors.ts'
import type { TwetchLinkProof } from '#common/types/facade-twetch.ts'
import type { MasterWallet } from '../master-wallet.ts'

/**
 * Signs the proof with the account's key. If the phrase also has the key that holds the account's collectibles, signs
 * with that one, too.
 */
export function twetchLinkProof(
  wallet: MasterWallet,
  sourceId: string,
  identityAddress: string,
  userId: number,
  time: number,
): TwetchLinkProof {
  const source = wallet.sources.find(({ id }) => id === sourceId)
  const mayBe = source?.kind === 'mnemonic' && source.role !== 'native' && !wallet.apartSourceIds().has(sourceId)
  if (!mayBe || !wallet.twetchish(source)) throw new Failure('invalid', 'That is not a Twetch wallet here.')
  const user = Math.floor(userId)
  const { twetch } = source
  if (!(user > 0) || user !== twetch?.userId)
    throw new Failure('invalid', `Twetch has not said this wallet is #${user}. Ask Twetch about it first.`)
  if (!hashOfAddress(identityAddress)) throw new Failure('invalid', 'There is no identity to link it to.')
  const root = wallet.material.get(sourceId)?.root
  if (!root) throw new Failure('invalid', 'This wallet cannot sign as a Twetch account.')

  const t = Number.isFinite(time) ? Math.floor(time) : 0
  const message = `quenrix-twetch-link|${identityAddress}|${user}|${t}`
  const account = root.at(TWETCH_ACCOUNT_PATH)
  const proof = { user, account: addressOf(account.publicKey), t, sig: signMessage(account.key, message) }
  const holding = twetch.nftPath ? root.at(twetch.nftPath) : null
  if (!holding || addressOf(holding.publicKey) !== twetch.nftAddress) return proof
  return { ...proof, nft: { address: twetch.nftAddress, sig: signMessage(holding.key, message) } }
}
