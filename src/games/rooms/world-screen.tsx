// The screen of a 3D world, which gets and loads only what it asks for: see "Adding a world" in README.md.
import { useRef } from 'react'
import { lazyScreen } from '#ui/frame/lazy-screen.ts'
import { PlainWorld, type PlainWorldProps } from './frame/plain-world.tsx'
import type { SharedWorldProps } from './frame/shared-world.tsx'

type WorldScreenProps<State> = PlainWorldProps<State> &
  Partial<Omit<SharedWorldProps<State>, keyof PlainWorldProps<State>>>

const Shared = lazyScreen(() => import('./frame/shared-world.tsx'))

/**
 * With a `room`, the world has arms, a pad and everything else that shared worlds have. That goes for null, too: a player who is
 * alone.
 */
export function WorldScreen<State>({ room, ...props }: WorldScreenProps<State>) {
  return room === undefined ? <Alone {...props} /> : <Shared {...props} room={room} />
}

function Alone<State>(props: PlainWorldProps<State>) {
  const root = useRef<HTMLDivElement>(null)
  return <PlainWorld {...props} root={root} />
}
