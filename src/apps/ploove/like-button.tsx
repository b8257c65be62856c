import { groupDigits } from '#common/texts/numbers.ts'
import type { FeedPost } from '#people/feed/feed.ts'
import { Pill } from '#ui/controls/pill.tsx'
import { newOwnMarks } from '#ui/people/own-marks.ts'
import type { Work } from '#ui/use-work.ts'
import { like } from './videos.ts'

/** For each video that the user has just liked: how many likes it had before. */
const liked = newOwnMarks<number>()

/** The button that likes a video. A like can't be taken back, because it is on chain. */
export function LikeButton({ post: { txid, likes }, work }: { post: FeedPost; work: Work }) {
  const before = liked.useMark(txid)
  const count = before === undefined ? likes : Math.max(likes, before + 1)
  const press = () =>
    work.run(async () => {
      await like(txid)
      liked.set(txid, likes)
    })
  return (
    <Pill pressed={before !== undefined} disabled={work.busy} onClick={before === undefined ? press : undefined}>
      Like {count > 0 && groupDigits(count)}
    </Pill>
  )
}
