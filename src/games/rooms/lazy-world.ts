import type { ComponentType, FunctionComponent } from 'react'
import { lazyScreen } from '#ui/frame/lazy-screen.ts'

/**
 * Like `lazyScreen`, for a world with a room. It loads the frame of shared worlds at the same time as the world's own
 * code.
 */
export const lazyWorld = <Props extends object>(
  load: () => Promise<{ default: ComponentType<Props> }>,
): FunctionComponent<Props> =>
  lazyScreen(async () => {
    const [screen] = await Promise.all([load(), import('./frame/shared-world.tsx')])
    return screen
  })
