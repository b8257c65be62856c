// What the resync button does.
import { Failure, messageOf } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import type { PublicSource, WalletState } from '#common/types/wallet.ts'

/** The text for the user if there is nothing else to report. */
export const RESYNCED = 'Resynced.'

/** Throws if the wallet's coins could not be read the last time, because its balances are then out of date. */
export function ensureRead({ refreshWarning }: Pick<WalletState, 'refreshWarning'>): void {
  if (refreshWarning) throw new Failure('busy', refreshWarning)
}

/** Reads all wallets again, and repairs Twetch accounts that are out of step. Returns a text for the user. */
export async function resyncWallet(onState: (state: WalletState) => void = () => {}): Promise<string> {
  const { wallet } = window.quenrix
  const read = await wallet.refresh(undefined, { pressed: true })
  onState(read)
  announce('quenrix:resynced')
  ensureRead(read)

  let mended = 0
  let behind = 0
  let failures = 0
  /**
   * Returns undefined if a task fails, and counts the failure. An account that Twetch does not know is not a failure.
   */
  const asked = async <T>(task: Promise<T>): Promise<T | undefined> => {
    try {
      return await task
    } catch (failure) {
      if (!/not a twetch account/i.test(messageOf(failure))) failures += 1
      return undefined
    }
  }

  const accounts: string[] = []
  for (const source of read.sources.filter(mayBeTwetch)) {
    if (!source.twetch?.userId) {
      const found = await asked(wallet.twetchLookup(source.id))
      if (found) onState(found.state)
      if (!found?.info.userId) continue
    }
    accounts.push(source.id)
  }

  const standings = await Promise.all(accounts.map((id) => asked(wallet.twetchStanding(id))))
  for (const [index, id] of accounts.entries()) {
    if (standings[index]?.inStep !== false) continue
    const synced = await asked(wallet.syncTwetch(id))
    if (synced?.after?.inStep) mended += 1
    else if (synced) behind += 1
  }

  const looked = await Promise.all(accounts.map((id) => wallet.twetchTokens(id).catch(() => null)))
  const added = looked.reduce((sum, answer) => sum + (answer?.added ?? 0), 0)
  if (added > 0) onState(await wallet.state())
  return outcome({ mended, behind, failures }) + addedText(added)
}

const mayBeTwetch = ({ kind, role, origin, twetch }: PublicSource): boolean =>
  kind === 'mnemonic' && role !== 'native' && origin !== 'yours' && (origin === 'twetch' || Boolean(twetch?.userId))

function outcome({ mended, behind, failures }: Record<'mended' | 'behind' | 'failures', number>): string {
  if (behind > 0) return 'Resynced. Twetch is still catching up: resync again in a few minutes.'
  if (failures > 0 && mended > 0) {
    return 'Resynced, and Twetch is back in step for one account; Twetch did not answer for another. Try again in a moment.'
  }
  if (failures > 0) return 'Resynced. Twetch did not answer; try again in a moment.'
  return mended > 0 ? 'Resynced. Twetch is back in step.' : RESYNCED
}

function addedText(added: number): string {
  if (added === 0) return ''
  return added === 1
    ? ' An NFT Twetch lists for your account is in the wallet now.'
    : ` ${added} NFTs Twetch lists for your account are in the wallet now.`
}
