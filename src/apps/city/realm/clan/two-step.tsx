import type { ReactNode } from 'react'
import { Button } from '#ui/controls/button.tsx'
import { Pill } from '#ui/controls/pill.tsx'
import type { ClanWork } from './use-clan-work.ts'

interface TwoStepProps {
  work: ClanWork
  /** Names the press among all others. */
  id: string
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
export function TwoStep({ work, id, yes, onYes, label, small, children }: TwoStepProps) {
  const isAsked = work.asked === id
  const key = isAsked
    ? { disabled: work.busy, onClick: onYes, children: yes }
    : { disabled: work.busy, onClick: () => work.ask(id), children, 'aria-label': label, title: label }
  return small ? <Pill {...key} /> : <Button kind={isAsked ? 'danger' : 'plain'} {...key} />
}
