// What the user has on this device beside the wallet: letters, invitations, small apps and their data, how the home is arranged.
// A wallet file that leaves the device takes it along, sealed like the rest.
import { allStored, PIECE_META_KEY, readStored, writeStored } from '#common/storage.ts'
import type { WalletContents } from '#common/types/wallet.ts'

/** Notes of payments under way, which only this device can end, and what is read anew. */
const STAYS = [
  PIECE_META_KEY,
  'quenrix.wallet.',
  'quenrix.runNote',
  'quenrix.signedInAt',
  'quenrix.gfx',
  'bsvsdk_',
  'boot.',
]

export const withBelongings = (contents: WalletContents): WalletContents => ({
  ...contents,
  belongings: allStored((key) => !STAYS.some((part) => key.startsWith(part))),
})

/** Puts down what came with a wallet file. What this device has itself is newer. */
export function unpacked({ belongings = {}, ...contents }: WalletContents): WalletContents {
  for (const [key, text] of Object.entries(belongings)) if (readStored(key) === null) writeStored(key, String(text))
  return contents
}
