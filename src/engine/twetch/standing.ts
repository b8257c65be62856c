// Compares what Twetch counts for an account with what the chain says.
import { addressOf } from '#chain/keys/address.ts'
import { twetchPublicWallet } from '#chain/twetch/accounts.ts'
import { TWETCH_ACCOUNT_PATH } from '#chain/twetch/keys.ts'
import type { Bytes } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import type { TwetchStanding } from '#common/types/facade-twetch.ts'
import type { MasterWallet } from '../master-wallet.ts'
import { namedAccount } from './account-keys.ts'

const TOLERANCE_SATS = 1_000

export interface TwetchAccount {
  userId: number
  address: string
  nftAddress: string | null
  key: Bytes
}

/** Returns the Twetch account of a wallet, with the key that signs for it. */
export function twetchSyncAccount(wallet: MasterWallet, sourceId: string): TwetchAccount {
  const named = namedAccount(wallet, sourceId)
  if (!named)
    throw new Failure(
      'invalid',
      "That wallet is not a Twetch account Twetch has named, so there is nothing of Twetch's to sync.",
    )
  const { key, publicKey } = named.root.at(TWETCH_ACCOUNT_PATH)
  return {
    userId: named.userId,
    address: addressOf(publicKey),
    nftAddress: named.source.twetch?.nftAddress ?? null,
    key,
  }
}

/** Whether Twetch's count matches what the account holds, with or without the address of its collectibles. */
export const isInStep = (twetch: number, account: number, collectibles: number): boolean =>
  [account, account + collectibles].some((held) => Math.abs(twetch - held) <= TOLERANCE_SATS)

export async function twetchStanding(wallet: MasterWallet, sourceId: string): Promise<TwetchStanding> {
  const account = wallet.twetchSyncAccount(sourceId)
  const { userId } = account
  const [counted, chain] = await Promise.all([
    twetchPublicWallet(userId, wallet.twetchFetch).catch(() => null),
    wallet.twetchChainSats(account),
  ])
  return {
    sourceId,
    userId,
    twetchSats: counted?.balanceSats ?? null,
    twetchCoins: counted?.coinCount ?? null,
    chainSats: chain.account,
    zevizOats: chain.zevizo,
    inStep: counted && isInStep(counted.balanceSats, chain.account, chain.zevizo),
    checkedAt: now(),
  }
}
