import { Field } from '#ui/controls/field.tsx'
import type { FieldsProps, Way } from '../draft.ts'

/**
 * Adds the wallet of a tripcode: its key is made from a secret that people type after their name. The button that leads
 * here is among the fields for private keys.
 */
export const tripcode: Way = {
  Fields: TripcodeFields,
  action: 'Find everything',
  isReady: (draft) => draft.tripcode !== '',
  nameExample: 'anon',
  add: (draft) => window.quenrix.wallet.addTripcode(draft.tripcode, draft.name || 'Tripcode'),
}

function TripcodeFields({ draft, change }: FieldsProps) {
  return (
    <Field
      label="The secret after the #"
      type="password"
      mono
      focused
      placeholder="the part you typed after your name"
      hint="A tripcode on Morvik or Hexrel is a key made from that secret. Paste the same secret and it is the same key: the number it holds, its memes and its flags come with it."
      value={draft.tripcode}
      onChange={(tripcode) => change({ tripcode })}
    />
  )
}
