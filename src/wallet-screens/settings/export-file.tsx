/*
 * Writes the encrypted wallet file through the vault and tells the user where it was saved. The
 * work runs as the desk's task named 'export', which blocks the other tasks of the app and marks
 * this button as busy. Success shows up as a notice in the block itself, while a real failure goes
 * through perform as an error note.
 */
import { useState } from 'react'
import { messageOf } from '#common/errors.ts'
import { Button } from '#ui/controls/button.tsx'
import { Details } from '#ui/lists/details.tsx'
import { Notice } from '#ui/notice.tsx'
import { Block } from './block.tsx'
import type { Desk } from './desk.ts'

/** Exports the encrypted wallet file, to open it on another device. */
export function ExportFile({ desk: { busy, running, perform } }: { desk: Desk }) {
  // Null until a file has been saved. A later export that saves nothing leaves the old path on
  // screen.
  const [path, setPath] = useState<string | null>(null)
  const share = () =>
    perform('export', async () => {
      // Errors are sorted inside the task, because perform shows whatever leaves it as an error.
      try {
        const file = await window.quenrix.vault.exportFile()
        if (file.saved) setPath(file.path)
      } catch (failure) {
        // It is not an error if the user closes the share sheet.
        if (!/cancel/i.test(messageOf(failure))) throw failure
      }
      // The notice below already names the path, so perform gets no text to show.
      return undefined
    })
  return (
    <Details row name="Move this wallet to another device">
      <Block
        alone
        title="Move this wallet to another device"
        hint="Your wallet file is the whole wallet: every phrase and key, every path that was found, every key an app derived, every Sigil a deep scan turned up. With it come your letters, sites, poll codes, small apps, cities and your home. Re-typing a recovery phrase on your phone gets back only what a fresh scan can see. The file gets back everything. It stays encrypted; you unlock it with this same password on the other device. Works desktop ↔ phone."
      >
        <Button busy={running === 'export'} disabled={busy && running !== 'export'} onClick={share}>
          Export wallet file
        </Button>
        {path && (
          <Notice tone="good">
            {`Saved to ${path}. Copy it to your phone and pick "Restore from a wallet file" on its lock screen.`}
          </Notice>
        )}
      </Block>
    </Details>
  )
}
