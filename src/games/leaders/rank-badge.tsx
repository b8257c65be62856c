// A rank's badge, cut from the sheet by the page itself.
import { BADGE_RECTS, BADGE_SHEET_SIZE, BADGE_SHEET_URL } from '../pixels/sheets.ts'

interface RankBadgeProps {
  /** "silver-1-2"; nothing is drawn for a name that the sheet lacks. */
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
