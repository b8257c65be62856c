import type { ReactNode } from 'react'
import { AppErrorBoundary } from '#ui/frame/app-error-boundary.tsx'
import { type Place, SCREENS } from './screens.ts'
import type { Shell } from './shell.ts'

interface PlacedScreenProps {
  at: Place
  shell: Shell
  of?: string
  /** Nothing stands there while its code loads. */
  quiet?: boolean
  /** It stands there by itself, and shows nothing when its code does not load. */
  unasked?: boolean
  children?: ReactNode
}

/** The screen that the table has for a place; without one, what it would stand around. */
export function PlacedScreen({ at, shell, of, quiet = false, unasked = false, children }: PlacedScreenProps) {
  const screen = SCREENS[at]
  if (!screen) return children
  return (
    <AppErrorBoundary name={screen.name} quiet={quiet} unasked={unasked}>
      {screen.show(shell, of, children)}
    </AppErrorBoundary>
  )
}
