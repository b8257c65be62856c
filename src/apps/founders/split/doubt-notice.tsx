import { usePayingSince } from '#ui/money/use-paying-since.ts'
import { Notice } from '#ui/notice.tsx'
import { groupedCount } from '../formats.ts'
import type { Payment } from './payments.ts'

/** While nobody knows what became of the last try, that same sum alone can be sent. */
export function DoubtNotice({ sats }: Payment) {
  const isPaying = usePayingSince() !== null
  const sum = `${groupedCount(sats)} sats`
  if (isPaying) return <Notice>{sum} are on their way.</Notice>
  return (
    <Notice tone="warn">
      It isn't known yet whether the last {sum} went out. Send them again: they are paid once.
    </Notice>
  )
}
