// Watches the addresses of a phrase at which Twetch keeps things, even if nobody called it a Twetch wallet.
import { addressOf } from '#chain/keys/address.ts'
import { TWETCH_NFT_PATH } from '#chain/twetch/keys.ts'
import { deadline } from '#common/clock.ts'
import { hosts } from '#common/hosts.ts'
import { jsonOf } from '#common/json.ts'
import type { WalletSource } from '#common/types/wallet.ts'
import type { MasterWallet } from '../master-wallet.ts'

const TIME_LIMIT_MS = 8_000

const addressesOf = ({ keys }: WalletSource): string[] => keys.map(({ address }) => address)

/** Like `watchTwetchKeys`, but returns the addresses of the keys that were added. */
function watched(wallet: MasterWallet, source: WalletSource): string[] {
  const before = new Set(addressesOf(source))
  return wallet.watchTwetchKeys(source) ? addressesOf(source).filter((address) => !before.has(address)) : []
}

/**
 * Adds the keys that Twetch reserves in these wallets, and returns their addresses. If nothing shows yet that an
 * imported phrase is one of Twetch's, asks the indexer, once after each unlock (`sigilsAtNftAddress`).
 */
export async function watchTwetch(wallet: MasterWallet, sources: readonly WalletSource[]): Promise<string[]> {
  const apart = wallet.apartSourceIds()
  const found = await Promise.all(
    sources.map(async (source) => {
      const { id, kind, role } = source
      if (kind !== 'mnemonic' || !wallet.material.get(id)?.root) return []
      const added = watched(wallet, source)
      if (role === 'native' || apart.has(id) || wallet.twetchAsked.has(id) || wallet.twetchish(source)) return added
      wallet.twetchAsked.add(id)
      return [...added, ...(await wallet.sigilsAtNftAddress(source).catch(() => []))]
    }),
  )
  return found.flat()
}

/**
 * Asks the indexer for collectibles where Twetch would keep them. If there are any, the phrase is one of Twetch's: adds
 * the keys that Twetch reserves in it, and returns their addresses.
 */
export async function sigilsAtNftAddress(wallet: MasterWallet, source: WalletSource): Promise<string[]> {
  const root = wallet.material.get(source.id)?.root
  if (!root) return []
  const address = addressOf(root.at(TWETCH_NFT_PATH).publicKey)
  const answer = await wallet.twetchFetch(
    `${hosts.ordinals}/txos/address/${address}/unspent?tag=sigil&limit=1&offset=0&bsv20=false`,
    { headers: { accept: 'application/json' }, signal: deadline(TIME_LIMIT_MS) },
  )
  const rows: unknown = answer.ok ? await jsonOf(answer) : null
  if (!Array.isArray(rows) || rows.length === 0) return []
  source.twetch = { ...(source.twetch ?? { userId: null, checkedAt: 0 }), nftSeen: true }
  return watched(wallet, source)
}
