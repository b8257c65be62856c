// Writes on chain what an app states about the user, such as a finished ski run or a linked account.
import { unixNow } from '#common/clock.ts'
import type { WalletGroup } from '#common/types/facade.ts'
import { postNetworkRecord } from './posting.ts'
import { isSponsorFree, postSponsored } from './sponsor.ts'

/** Signs and posts a statement about the user. Returns its txid. */
export async function postAssertion(type: string, payload: unknown): Promise<string> {
  const { wallet } = window.quenrix
  const { address } = await wallet.identityAddress()
  const record = await wallet.signRecord({ p: 'morvik-assert', type, payload, t: unixNow(), app: 'quenrix' })
  if (await isSponsorFree(address)) return postSponsored('post', record)
  return (await postNetworkRecord('post', record)).txid
}

/** Posts the result of a game, such as "ski-run". Returns null if that fails, so that the game goes on. */
export async function postGameRecord(type: string, payload: unknown): Promise<string | null> {
  const wallet: Partial<WalletGroup> | undefined = window.quenrix?.wallet
  if (!wallet?.signRecord || !wallet.identityAddress) return null
  return postAssertion(type, payload).catch(() => null)
}
