import type { MouseEvent, ReactNode } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import { useSecondPress } from '#ui/controls/second-press.ts'
import type { ClanWork } from './use-clan-work.ts'

interface TwoStepProps {
  work: ClanWork
  /** What the second press says. */
  yes: string
  onYes: () => void
  /** Where the words don't say it. */
  label?: string
  /** One of a row in a list. */
  small?: boolean
  children: ReactNode
}

/** What cannot be undone takes a second press. */
export function TwoStep({ work, yes, onYes, label, small, children }: TwoStepProps) {
  const { isArmed, press } = useSecondPress(yes)
  const key = {
    disabled: work.busy,
    onClick: (event: MouseEvent) => press(event) && onYes(),
    ...(isArmed ? { children: yes } : { children, 'aria-label': label, title: label }),
  }
  return small ? <Pill {...key} /> : <Button kind={isArmed ? 'danger' : 'plain'} {...key} />
}
