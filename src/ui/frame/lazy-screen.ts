import { type ComponentType, createElement, lazy } from 'react'

/** A screen whose code loads when it is first drawn. After a failed load the next drawing asks again. */
export function lazyScreen<Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
): ComponentType<Props> {
  const ask = (): ComponentType<Props> =>
    lazy(() =>
      load().catch((error) => {
        // React keeps a failure for good: "Try again" needs a new one.
        Screen = ask()
        throw error
      }),
    )
  let Screen = ask()
  return (props) => createElement(Screen, props)
}
