// Links Twetch accounts to the user's identity. A record on chain proves each link.
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import type { TwetchLink } from '#common/types/app-wallet.ts'
import type { WalletGroup } from '#common/types/facade.ts'
import { networkAnswerError, readerAnswer } from '#reader/answer.ts'
import { postAssertion } from '../reader/assertions.ts'

/** Returns the Twetch accounts that are linked to an identity. */
export async function twetchLinksOf(address: string): Promise<TwetchLink[]> {
  const answer = await readerAnswer(`/api/twetch/links/${encodeURIComponent(address)}`, { cache: 'no-store' })
  if (!answer.ok) throw networkAnswerError(answer)
  return Array.isArray(answer.body.links) ? answer.body.links : []
}

/** Posts a record that proves a link or ends it. Returns its txid. */
export const assertTwetchLink = (payload: object): Promise<string> => postAssertion('twetch-link', payload)

/** Notes in the wallet, too, that an account was linked or unlinked. Ignores failures, since the network knows this. */
export async function rememberTwetchLink(link: Parameters<WalletGroup['noteTwetchLink']>[0]): Promise<void> {
  await window.quenrix.wallet.noteTwetchLink(link).catch(() => null)
}

const twetchProof = () => (window.quenrix.wallet as Partial<WalletGroup>).twetchLink

/** Whether this version of the wallet can link a Twetch account by its keys. */
export const canLinkTwetchByKeys = (): boolean => Boolean(twetchProof())

/** Links a Twetch account whose keys are in one of the user's wallets. Returns the txid of the record. */
export async function linkTwetchByKeys(sourceId: string, user: number): Promise<string> {
  const prove = twetchProof()
  if (!prove) throw new Failure('invalid', 'This version of the wallet cannot link a Twetch account yet.')
  const proof = await prove(sourceId, user)
  const txid = await assertTwetchLink(proof)
  const { account, nft, t } = proof
  await rememberTwetchLink({ user: proof.user, account, nft: nft?.address ?? null, t, txid, via: 'keys' })
  return txid
}

/** Removes the link to a Twetch account. Returns the txid of the record. */
export async function unlinkTwetch(user: number): Promise<string> {
  const ended = { user: Math.floor(user), t: unixNow() }
  const txid = await assertTwetchLink({ ...ended, un: 1 })
  await rememberTwetchLink({ ...ended, txid, un: true })
  return txid
}
