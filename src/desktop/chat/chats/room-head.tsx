import type { ReactNode } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { Icon } from '#ui/icon.tsx'
import { useLayer } from '../box/layers.ts'
import styles from './chats.module.css'

interface RoomHeadProps {
  /** The name of the screen that the back button leads to. */
  back: string
  onBack: () => void
  face?: ReactNode
  title: ReactNode
  line?: ReactNode
  children?: ReactNode
}

/**
 * The row below the chat's tabs. It says where the user is, and has a button that leads back. The phone's back key does
 * the same.
 */
export function RoomHead({ back, onBack, face, title, line, children }: RoomHeadProps) {
  useLayer(onBack)
  return (
    <header className={styles.head}>
      <Button kind="quiet" icon={<Icon name="back" size={18} />} className={styles.back} onClick={onBack}>
        {back}
      </Button>
      {face}
      <h2>
        {title}
        {line && <small>{line}</small>}
      </h2>
      {children}
    </header>
  )
}
