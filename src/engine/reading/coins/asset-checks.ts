// Reads asset lists while the coins of the same addresses are being read.
import { messageOf } from '#common/errors.ts'
import type { MasterWallet } from '../../master-wallet.ts'
import type { ReadPass } from '../pass.ts'
import { tellAssets } from '../progress.ts'

export interface AssetChecks {
  scan: (addresses: readonly string[]) => void
  running: () => boolean
  /** Resolves when every scan that was started is over, whether it worked or not. */
  ended: () => Promise<void>
  /** Shows the user, from now on, how many of the `coins` have been checked. */
  show: (coins: number) => void
}

export function assetChecks(wallet: MasterWallet, pass: ReadPass): AssetChecks {
  const scans = new Set<Promise<void>>()
  const counts: number[] = []
  let total: number | null = null
  const tell = () => {
    if (total === null || scans.size === 0) return
    const checked = counts.reduce((sum, count) => sum + count, 0)
    tellAssets(pass, checked, total, wallet.ordinals.length)
  }

  return {
    scan: (addresses) => {
      if (addresses.length === 0) return
      const place = counts.push(0) - 1
      const onCount = (checked: number) => {
        counts[place] = checked
        tell()
      }
      const scan = wallet
        .scanAssets(addresses, pass, false, onCount, 'now')
        .catch((error: unknown) => {
          // Addresses without a result keep the assets they had.
          pass.failures++
          pass.lastError = messageOf(error)
        })
        .finally(() => scans.delete(scan))
      scans.add(scan)
    },
    running: () => scans.size > 0,
    ended: async () => {
      while (scans.size > 0) await Promise.all(scans)
    },
    show: (coins) => {
      total = coins
      tell()
    },
  }
}
