import { Button } from '#ui/controls/button.tsx'
import { TextBox } from '#ui/controls/field.tsx'
import { Notice } from '#ui/notice.tsx'
import styles from '../add-wallet.module.css'
import type { FieldsProps, Way } from '../draft.ts'
import { keysIn } from '../private-keys.ts'

/** Adds one wallet made of the private keys that the user types. */
export const key: Way = {
  title: 'Private key',
  icon: 'key',
  Fields: KeyFields,
  action: 'Find everything',
  isReady: ({ keys }) => keysIn(keys).length > 0,
  nameExample: 'Imported keys',
  add: ({ keys, name }) => window.quenrix.wallet.addWif(keys.trim(), name || 'Imported key'),
}

function KeyFields({ draft, change, go }: FieldsProps) {
  const count = keysIn(draft.keys).length
  return (
    <>
      <p className={styles.aside}>
        Money on a tripcode from a reader?
        <Button kind="quiet" onClick={() => go('tripcode')}>
          Recover a tripcode
        </Button>
      </p>
      <TextBox
        label="Private keys"
        mono
        focused
        placeholder={'One key per line.\nStarts with K, L or 5.'}
        hint={
          count === 0
            ? 'Paste every key you have and they become one wallet with one balance.'
            : `${count} ${count === 1 ? 'key' : 'keys'} found.`
        }
        value={draft.keys}
        onChange={(keys) => change({ keys })}
      />
      <Notice tone="warn" title="Holding ordinals? You need that key too.">
        Wallets like Yours and Panda keep your coins on one key and your ordinals on a separate one. A private key
        cannot lead to another key, so a payment key alone will show your money but none of your inscriptions. Paste
        both.
      </Notice>
    </>
  )
}
