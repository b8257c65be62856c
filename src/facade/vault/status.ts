// What the lock screen waits for: it loads with that screen, so it brings nothing that only an unlock needs.
import { codeOf, messageOf } from '#common/errors.ts'
import { as, count, listOf, or, readAs, record, text } from '#common/shape.ts'
import { plainLine } from '#common/texts/quoted.ts'
import type { VaultStatus } from '#common/types/facade.ts'
import { session } from '../session.ts'
import { vaultStore } from './device.ts'
import { mendedText, openVaultFile, reportUnreadable } from './open-file.ts'
import { VaultUnreadable } from './store.ts'

/** The file may be one that a stranger sent: the lock screen is the only way to a better one, and must never break at it. */
const LABEL_MAX = 80
const Hint = record({
  sourceCount: or(count, 0),
  labels: listOf(as(text, (label) => plainLine(label, LABEL_MAX))),
})

/** What the lock screen shows; never fails for a damaged wallet, so that it can still be restored. */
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
