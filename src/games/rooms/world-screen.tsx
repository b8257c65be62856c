// The screen of a 3D world. It loads only what the world asks for: see "Adding a world" in README.md.
import { useRef } from 'react'
import { lazyScreen } from '#ui/frame/lazy-screen.ts'
import { PlainWorld, type PlainWorldProps } from './frame/plain-world.tsx'
import type { SharedWorldProps } from './frame/shared-world.tsx'

type WorldScreenProps<State> = PlainWorldProps<State> &
  Partial<Omit<SharedWorldProps<State>, keyof PlainWorldProps<State>>>

const Shared = lazyScreen(() => import('./frame/shared-world.tsx'))

/**
 * With a `room`, the world can have company, chat, arms and the thumb's buttons. With `room={null}` the player is alone, but
 * can still have the arms and the buttons.
 */
export function WorldScreen<State>({ room, ...props }: WorldScreenProps<State>) {
  return room === undefined ? <Alone {...props} /> : <Shared {...props} room={room} />
}

function Alone<State>(props: PlainWorldProps<State>) {
  const root = useRef<HTMLDivElement>(null)
  return <PlainWorld {...props} root={root} />
}
