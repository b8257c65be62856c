// Shows a rank's badge, which is a part of the badge sheet.
import { BADGE_RECTS, BADGE_SHEET_SIZE, BADGE_SHEET_URL } from '../pixels/sheets.ts'

interface RankBadgeProps {
  /** The badge's name, such as "silver-1-2". Nothing is drawn if the sheet has no such badge. */
  readonly badge: string
  /** The rank in words. */
  readonly title: string
  /** The size of the box that the badge has to fit. */
  readonly width: number
  readonly height: number
}

export function RankBadge({ badge, title, width, height }: RankBadgeProps) {
  const rect = BADGE_RECTS[badge]
  if (!rect) return null
  const k = Math.min(width / rect.w, height / rect.h)
  return (
    <span
      role="img"
      aria-label={title}
      title={title}
      style={{ display: 'inline-grid', placeItems: 'center', flex: 'none', width, height }}
    >
      <span
        style={{
          width: Math.round(rect.w * k),
          height: Math.round(rect.h * k),
          backgroundImage: `url(${BADGE_SHEET_URL})`,
          backgroundPosition: `${-rect.x * k}px ${-rect.y * k}px`,
          backgroundSize: `${BADGE_SHEET_SIZE.w * k}px ${BADGE_SHEET_SIZE.h * k}px`,
          backgroundRepeat: 'no-repeat',
        }}
      />
    </span>
  )
}
