import { type ComponentType, createElement, lazy } from 'react'

/** React keeps a failure for good: to ask again for a screen's code takes a new one. */
const failed = new Set<() => void>()

/** From now on, screens whose code did not load ask for it again. */
export function askAgain(): void {
  for (const renew of failed) renew()
  failed.clear()
}

/** A screen whose code loads when it is first drawn. The `AppErrorBoundary` around it shows a failure, and asks again. */
export function lazyScreen<Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
): ComponentType<Props> {
  const ask = (): ComponentType<Props> =>
    lazy(() =>
      load().catch((error) => {
        failed.add(() => {
          Screen = ask()
        })
        throw error
      }),
    )
  let Screen = ask()
  return (props) => createElement(Screen, props)
}
