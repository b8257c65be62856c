import type { ComponentType, FunctionComponent } from 'react'
import { lazyScreen } from '#ui/frame/lazy-screen.ts'

/** A `lazyScreen` for a `WorldScreen` with a room: what surrounds such a world loads together with its own code, not after it. */
export const lazyWorld = <Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
): FunctionComponent<Props> =>
  lazyScreen(async () => {
    const [screen] = await Promise.all([load(), import('./frame/shared-world.tsx')])
    return screen
  })
