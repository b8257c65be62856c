/*
 * Shows how many pieces are picked and opens one of two dialogs, to send them or to list them for
 * sale. Pressing a button copies the picked items into local state, and the dialog works from that
 * copy. When the dialog reports a new wallet state, it is passed up and the picks are cleared.
 */
import { useState } from 'react'
import { groupDigits } from '#common/texts/numbers.ts'
import type { WalletState } from '#common/types/wallet.ts'
import { BulkListDialog } from '#pieces/bulk/bulk-list-dialog.tsx'
import { BulkSendDialog } from '#pieces/bulk/bulk-send-dialog.tsx'
import { Button, Buttons } from '#ui/controls/button.tsx'
import { Notice } from '#ui/notice.tsx'
import { worthKeeping } from '../burning/burnable.ts'
import type { AssetItem } from '../items/item.ts'
import { ItemFan } from '../shown/item-art.tsx'
import styles from '../shown/tools.module.css'
import type { Picking } from './use-picking.ts'

/**
 * Both dialogs are drawn by the same element below, so they have to accept the same props.
 */
const DIALOGS = { send: BulkSendDialog, list: BulkListDialog }

/** Whether the piece is a user number or a name. Sending it away gives that identity to the receiver. */
const isIdentity = (item: AssetItem): boolean => ['number', 'name'].includes(worthKeeping(item) ?? '')

/** The bar at the bottom of the screen, with buttons to send the picked pieces or to list them for sale. */
export function PickBar({ picking, onState }: { picking: Picking; onState: (state: WalletState) => void }) {
  // The items are a copy made when the dialog opened. `onState` clears the picks while the dialog
  // may still be open, and without the copy its list would become empty at that moment.
  const [open, setOpen] = useState<{ what: keyof typeof DIALOGS; items: AssetItem[] } | null>(null)
  const { picked, pickOnly } = picking
  const count = groupDigits(picked.size)
  const start = (what: keyof typeof DIALOGS) => setOpen({ what, items: [...picked.values()] })
  // Counted from the copied items, and 0 while no dialog is open. Above 0, the dialog gets a
  // warning.
  const identities = open?.items.filter(isIdentity).length ?? 0
  // The capital letter matters: JSX treats a lowercase tag as an HTML element.
  const Dialog = open && DIALOGS[open.what]
  return (
    <>
      <footer className={styles.bar}>
        <header>
          <b role="status">{count} picked</b>
          {picked.size > 0 && (
            <Button kind="quiet" onClick={() => pickOnly([])}>
              Clear
            </Button>
          )}
        </header>
        <Buttons>
          <Button wide disabled={picked.size === 0} onClick={() => start('send')}>
            {picked.size > 0 ? `Send ${count}` : 'Send'}
          </Button>
          <Button wide kind="main" disabled={picked.size === 0} onClick={() => start('list')}>
            {picked.size > 0 ? `List ${count} for sale` : 'List for sale'}
          </Button>
        </Buttons>
      </footer>
      {Dialog && (
        <Dialog
          picked={open.items.map(({ key, name }) => ({ outpoint: key, name: name || key.slice(0, 12) }))}
          picture={<ItemFan items={open.items} />}
          warning={
            identities > 0 && (
              <Notice
                tone="warn"
                title={`${groupDigits(identities)} of them ${identities === 1 ? 'is a user number or a name' : 'are user numbers or names'}.`}
              >
                The number or name goes to whoever gets the piece.
              </Notice>
            )
          }
          onClose={() => setOpen(null)}
          onState={(state) => {
            // This does not close the dialog; `onClose` does.
            onState(state)
            pickOnly([])
          }}
        />
      )}
    </>
  )
}
