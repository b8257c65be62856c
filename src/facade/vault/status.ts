// What the lock screen waits for. This file loads with that screen, so it must not import anything that only an unlock
// needs.
import { codeOf, messageOf } from '#common/errors.ts'
import { as, count, listOf, or, readAs, record, text } from '#common/shape.ts'
import { plainLine } from '#common/texts/quoted.ts'
import type { VaultStatus } from '#common/types/facade.ts'
import { session } from '../session.ts'
import { vaultStore } from './device.ts'
import { mendedText, openVaultFile, reportUnreadable } from './open-file.ts'
import { VaultUnreadable } from './store.ts'

/**
 * The longest wallet name on the lock screen. The names may come from a stranger's file. They must not break the
 * screen, because users need it to replace that file.
 */
const LABEL_MAX = 80
const Hint = record({
  sourceCount: or(count, 0),
  labels: listOf(as(text, (label) => plainLine(label, LABEL_MAX))),
})

/** What the lock screen shows, even if the wallet file is damaged: the user can still restore a backup there. */
export async function status(): Promise<VaultStatus> {
  try {
    const file = await openVaultFile()
    return {
      exists: file !== null,
      unlocked: session.engine !== null,
      hint: readAs(Hint, file?.hint),
      hasBackup: file !== null && (await vaultStore.hasBackup()),
      mended: mendedText(),
    }
  } catch (error) {
    const none = { exists: true, unlocked: false, hint: null, hasBackup: false, mended: null }
    if (codeOf(error) === 'busy') return { ...none, elsewhere: messageOf(error) }
    reportUnreadable(error)
    return { ...none, unreadable: messageOf(error), backup: error instanceof VaultUnreadable ? error.backup : null }
  }
}
