import type { MouseEvent, ReactNode } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { useSecondPress } from '#ui/controls/second-press.ts'
import type { ClanWork } from './use-clan-work.ts'

interface TwoStepProps {
  work: ClanWork
  /** What the button says for the second press. */
  yes: string
  onYes: () => void
  /** Names the button if its content doesn't. */
  label?: string
  /** Whether the button is one of several in a list. */
  small?: boolean
  children: ReactNode
}

/** A button for what can't be undone: it takes a second press. */
export function TwoStep({ work, yes, onYes, label, small, children }: TwoStepProps) {
  const { isArmed, press } = useSecondPress(yes)
  const key = {
    disabled: work.busy,
    onClick: (event: MouseEvent) => press(event) && onYes(),
    ...(isArmed ? { children: yes } : { children, 'aria-label': label, title: label }),
  }
  return small ? <Pill {...key} /> : <Button kind={isArmed ? 'danger' : 'plain'} {...key} />
}
