import { plainErrorText } from '#common/errors.ts'
import { withoutStop } from '#common/texts/without-stop.ts'
import type { MoveResult } from '#common/types/payments.ts'
import { Notice } from '#ui/notice.tsx'
import { outpointKey } from '../facts/keys.ts'
import { NoticeList } from './progress.tsx'

export interface PickedPiece {
  outpoint: string
  name: string
}

interface BulkOutcomeProps {
  picked: readonly PickedPiece[]
  result: MoveResult
  /** What was done: "Sent 250 in 1 transaction, …". */
  said: string
  /** The verb for doing the same again: "send" or "list". */
  again: string
  /** The words about pieces that were refused, such as "stayed in the wallet". */
  refused: string
}

/** Says what became of the pieces, even if the work ended early. */
export function BulkOutcome({ picked, result, said, again, refused }: BulkOutcomeProps) {
  const { moves, unsure = [], stopped, leftBehind } = result
  const gone = new Set(moves.map(({ from }) => from))
  const doubtful = new Set(unsure.map(({ from }) => from))
  const names = (isMeant: (outpoint: string) => boolean) =>
    picked.flatMap(({ outpoint, name }) => (isMeant(outpointKey(outpoint)) ? name : []))
  const left = stopped ? names((outpoint) => !gone.has(outpoint) && !doubtful.has(outpoint)) : []
  return (
    <>
      {/* If nothing moved, the notices below say why. */}
      {moves.length > 0 && <Notice tone="good">{said}</Notice>}
      {stopped && (
        <Notice tone="warn">
          Stopped: {withoutStop(plainErrorText(stopped))}.
          {left.length > 0 && ` The rest are still yours; pick them and ${again} again.`}
        </Notice>
      )}
      <NoticeList items={left} what="did not leave" />
      <NoticeList items={names((outpoint) => doubtful.has(outpoint))} what="may have left all the same:" />
      <NoticeList items={leftBehind} what={refused} />
    </>
  )
}
