import { Notice } from '#ui/notice.tsx'
import { groupedCount } from '../formats.ts'
import type { Payment } from './payments.ts'

/** While nobody knows what became of the last try, that same sum alone can be sent. */
export const DoubtNotice = ({ sats }: Payment) => (
  <Notice tone="warn">
    It isn't known yet whether the last {groupedCount(sats)} sats went out. Send them again: they are paid once.
  </Notice>
)
