// The user's accounts of Twetch. Each export is a member of the wallet group.
import { unixNow } from '#common/clock.ts'
import { announce } from '#common/events.ts'
import type { WithState } from '#common/types/facade.ts'
import type { TwetchLinkProof, TwetchStanding, TwetchSync, TwetchWallet } from '#common/types/facade-twetch.ts'
import type { TwetchNotes, WalletState } from '#common/types/wallet.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { requireWallet } from '../../session.ts'
import { identityAddress } from '../identity.ts'
import { saveFound } from '../save-or-undo.ts'
import { withState } from '../with-state.ts'

export const twetchWallets = async (): Promise<TwetchWallet[]> => requireWallet().twetchWallets()

/** Compares Twetch's balance of the account with the chain's. */
export const twetchStanding = async (sourceId: string): Promise<TwetchStanding> =>
  requireWallet().twetchStanding(sourceId)

/** Tries to bring Twetch's balance of the account in step with the chain. */
export const syncTwetch = async (sourceId: string): Promise<TwetchSync> =>
  requireWallet().syncTwetch(sourceId, (step) => announce('quenrix:twetch-syncing', step))

/** Asks Twetch which account the wallet belongs to. */
export const twetchLookup = (sourceId: string) => askAndSave((engine) => engine.lookupTwetchAccount(sourceId))

export const twetchConfirm = (sourceId: string) => askAndSave((engine) => engine.confirmTwetchAccount(sourceId))

/** Asks Twetch about an account, and keeps the answer with its wallet. */
async function askAndSave(
  ask: (engine: MasterWallet) => Promise<TwetchNotes>,
): Promise<{ info: TwetchNotes; state: WalletState }> {
  const engine = requireWallet()
  const info = await ask(engine)
  await saveFound()
  return { info, state: engine.state() }
}

/** Adds collectibles that Twetch lists for the account. */
export async function twetchTokens(sourceId: string): Promise<WithState<{ added: number }>> {
  const engine = requireWallet()
  const checked = await engine.checkTwetchTokens(sourceId)
  if (checked.added > 0) await saveFound()
  return withState(engine, checked)
}

/** Signs a proof that the Twetch account and the user's identity belong together. */
export async function twetchLink(sourceId: string, userId: number): Promise<TwetchLinkProof> {
  const { address } = await identityAddress()
  return requireWallet().twetchLinkProof(sourceId, address, Number(userId), unixNow())
}
