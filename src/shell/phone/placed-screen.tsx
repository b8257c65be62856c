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
  children?: ReactNode
}

/** The screen that the table has for a place; without one, what it would stand around. */
export function PlacedScreen({ at, shell, of, quiet = false, children }: PlacedScreenProps) {
  const screen = SCREENS[at]
  if (!screen) return children
  return (
    <AppErrorBoundary name={screen.name} quiet={quiet}>
      {screen.show(shell, of, children)}
    </AppErrorBoundary>
  )
}
