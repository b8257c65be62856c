import { usePayingSince } from '#ui/money/use-paying-since.ts'
import { Notice } from '#ui/notice.tsx'
import { groupedCount } from '../formats.ts'
import type { Payment } from './payments.ts'

/**
 * Says that the last payment is on its way, or may have gone out. Until that is known, only the same amount can be
 * sent.
 */
export function DoubtNotice({ sats }: Payment) {
  const isPaying = usePayingSince() !== null
  const sum = `${groupedCount(sats)} sats`
  if (isPaying) return <Notice>{sum} are on their way.</Notice>
  return (
    <Notice tone="warn">The last {sum} may have gone out. You can safely send them again: you only pay once.</Notice>
  )
}
