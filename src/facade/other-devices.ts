// What this device and the user's other ones tell each other through the network.
import { within } from '#common/clock.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { copySitesNow } from '#people/sites/store/site-copies.ts'

const PATIENCE_MS = 2_000

/**
 * Exchanges the keys that money came to with the user's other devices, and updates the copy of the list of sites. Never
 * throws, and waits for the network for two seconds at most.
 */
export const syncDevices = (engine: MasterWallet): Promise<unknown> =>
  within(PATIENCE_MS, Promise.allSettled([engine.syncBooks(), copySitesNow()]), undefined)
