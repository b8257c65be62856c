import { memo, type SVGProps } from 'react'
import { APP_ICONS, PAINTS } from './app-drawings.ts'

/** Whether an app has a drawing of its own. */
export const hasAppIcon = (id: string): boolean => Object.hasOwn(APP_ICONS, id)

const isPaint = (name: string): name is keyof typeof PAINTS => Object.hasOwn(PAINTS, name)

interface AppIconProps {
  id: string
  /** In pixels; without it, `className` has to set the size. */
  size?: number
  className?: string
}

/** An app's drawing or, if it has none, the first letter of its id. */
export const AppIcon = memo(({ id, size, className }: AppIconProps) => {
  const drawing = hasAppIcon(id) ? APP_ICONS[id] : undefined
  return (
    <svg viewBox="0 0 24 24" width={size} height={size} className={className} aria-hidden="true" focusable="false">
      {drawing ? (
        Object.entries(drawing).map(([paint, d]) => {
          const look: SVGProps<SVGPathElement> = isPaint(paint) ? PAINTS[paint] : {}
          return <path key={paint} d={d} {...look} />
        })
      ) : (
        <text x="12" y="16.5" textAnchor="middle" fontSize="13" fill="currentColor" fontFamily="inherit">
          {(id[0] ?? '?').toUpperCase()}
        </text>
      )}
    </svg>
  )
})
