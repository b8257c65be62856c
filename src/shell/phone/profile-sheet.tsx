import { useState } from 'react'
import { Choices } from '#ui/controls/choices.tsx'
import { Sheet } from '#ui/dialogs/dialog.tsx'
import { PlacedScreen } from './placed-screen.tsx'
import type { Shell } from './shell.ts'
import styles from './wallets/wallet-switcher.module.css'

const HALVES = { profile: 'Picture & name', names: '$handle, paymail & domains' } as const
type Half = keyof typeof HALVES

/** Who the user is on the network: picture and name, and the names they own. */
export function ProfileSheet({ shell, start }: { shell: Shell; start: string | undefined }) {
  const [half, setHalf] = useState<Half>(start === 'names' ? 'names' : 'profile')
  return (
    <Sheet title="Your profile" onClose={shell.close} wide>
      <div className={styles.profile}>
        <Choices label="Part of your profile" options={HALVES} value={half} onChange={setHalf} />
        <PlacedScreen key={half} at={half} shell={shell} />
      </div>
    </Sheet>
  )
}
