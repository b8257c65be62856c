import type { ReactNode } from 'react'
import { AppErrorBoundary } from '#ui/frame/app-error-boundary.tsx'
import { type Place, SCREENS } from './screens.ts'
import type { Shell } from './shell.ts'

interface PlacedScreenProps {
  at: Place
  shell: Shell
  of?: string
  /** Shows nothing while the screen's code loads. */
  quiet?: boolean
  /** The user did not ask for this screen, so it shows nothing if it fails. */
  unasked?: boolean
  children?: ReactNode
}

/** Shows the screen that the table `SCREENS` has for this place. If there is none, shows the children. */
export function PlacedScreen({ at, shell, of, quiet = false, unasked = false, children }: PlacedScreenProps) {
  const screen = SCREENS[at]
  if (!screen) return children
  return (
    <AppErrorBoundary name={screen.name} quiet={quiet} unasked={unasked}>
      {screen.show(shell, of, children)}
    </AppErrorBoundary>
  )
}
