/*
 * Shows the sheet for the identity used in posts. It has no state of its own: each control passes
 * a full copy of the identity with one field changed to the hook that the reply box uses too, so
 * there is no button for saving.
 */
import { Check } from '#ui/controls/check.tsx'
import { Field, Select } from '#ui/controls/field.tsx'
import { Sheet } from '#ui/dialogs/dialog.tsx'
import { NAME_MAX, usePostingIdentity } from '../identity.ts'

interface SettingsProps {
  /**
   * May be empty; the list then offers only "No flag", with a hint below it.
   */
  flags: readonly { code: string; name: string }[]
  onClose: () => void
}

/**
 * Lets the user choose how they appear on the board: anonymously or with a name, and with which flag. Every change is
 * saved at once.
 */
export function Settings({ flags, onClose }: SettingsProps) {
  const [identity, change] = usePostingIdentity()
  // Going anonymous disables the name field but keeps the name, which is there again afterwards.
  const { anon, name, flag } = identity
  return (
    <Sheet title="Settings" onClose={onClose}>
      <Check label="Anonymous" checked={anon} onChange={(next) => change({ ...identity, anon: next })} />
      <Field
        label="Name"
        placeholder="shown with your number"
        maxLength={NAME_MAX}
        disabled={anon}
        value={name}
        onChange={(name) => change({ ...identity, name })}
      />
      <Select
        label="Flag"
        options={[['', 'No flag'], ...flags.map((one) => [one.code, one.name] as const)]}
        value={flag}
        hint={flags.length === 0 ? 'You have no flags yet; flags are earned.' : undefined}
        onChange={(next) => change({ ...identity, flag: next })}
      />
      <p>Anonymous posts carry no name or number; your flag shows. Everything else is signed by your wallet.</p>
    </Sheet>
  )
}
