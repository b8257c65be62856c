// What a site's payment contains besides the outputs that the site asked for.
import type { PermissionRequest } from '#common/types/app-wallet.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import type { MasterWallet } from '#engine/master-wallet.ts'
import { appPaymentNote } from './app-note.ts'
import { loadRadiusConfig } from './config.ts'
import { radiusShare } from './share.ts'

export interface Extras {
  outputs: ScriptOutput[]
  /** Satoshis for the site's builders. */
  share: number
  /** Sentences for the question to the user. */
  text: string
  /** Who gets the share, as the reader says. Before somebody new gets a part of it, the user is asked. */
  payees: PermissionRequest['payees']
}

export const NO_EXTRAS: Extras = { outputs: [], share: 0, text: '', payees: undefined }

export async function extrasOf(
  wallet: MasterWallet,
  { originator, outputs, description }: { originator: string; outputs: readonly ScriptOutput[]; description?: string },
): Promise<Extras> {
  const note = wallet.settings.noteAppPayments ? appPaymentNote(originator, description) : null
  const mine = new Set(wallet.allAddresses())
  const share = radiusShare(await loadRadiusConfig(), { originator, outputs, mine })
  const noteText = note ? ` A public note goes with it, on the chain for good: "${note.text}".` : ''
  return {
    payees: share?.live
      ? { name: `share of ${share.site}`, keys: share.shares.map(({ address }) => address) }
      : undefined,
    outputs: [...(note ? [note.output] : []), ...(share?.outputs ?? [])],
    share: share?.live ? share.sats : 0,
    text: share ? `${noteText}\n\n${share.text}` : noteText,
  }
}
