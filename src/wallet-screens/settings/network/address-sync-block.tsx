/*
 * Shows the switch for address sync, and a warning about the recovery phrase for as long as the
 * switch is off.
 */
import { Check } from '#ui/controls/check.tsx'
import { Notice } from '#ui/notice.tsx'
import { Block } from '../block.tsx'

interface AddressSyncBlockProps {
  /**
   * Decides both the switch and the warning. The warning therefore follows the value that the
   * parent passes, not the press itself.
   */
  on: boolean
  /**
   * Receives the value that the user wants. This block keeps no state, so the parent has to save
   * it and pass it back as on.
   */
  onChange: (on: boolean) => void
}

export const AddressSyncBlock = ({ on, onChange }: AddressSyncBlockProps) => (
  <Block
    title="Addresses"
    hint="Each wallet's list of addresses is sealed with that wallet's own keys before it leaves this device, and the network keeps it without being able to read it or tell whose it is. Add the same wallet on another phone or computer and it has every address at once, the ones apps paid you on too, instead of searching the chain for them. Never a key or a phrase. Turn off and the network's copies are deleted."
  >
    <Check switch label="Keep my addresses in sync between my devices" checked={on} onChange={onChange} />
    {!on && (
      <Notice tone="warn">
        With this off, your recovery phrase alone cannot find what apps and paymails paid you. Keep a backup file.
      </Notice>
    )}
  </Block>
)
