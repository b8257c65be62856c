// The screen of a 3D world. It loads only what the world asks for: see "Adding a world" in src/games/README.md.
import { useRef } from 'react'
import { lazyScreen } from '#ui/frame/lazy-screen.ts'
import { PlainWorld, type PlainWorldProps } from './frame/plain-world.tsx'
import type { SharedWorldProps } from './frame/shared-world.tsx'

type WorldScreenProps<State> = PlainWorldProps<State> &
  Partial<Omit<SharedWorldProps<State>, keyof PlainWorldProps<State>>>

const Shared = lazyScreen(() => import('./frame/shared-world.tsx'))

/**
 * With a `room`, the player can meet others, chat, fight, and use buttons on the screen. With `room={null}` they are
 * alone, but still have weapons and the buttons. Leave `room` out for a world without people, weapons and these
 * buttons.
 */
export function WorldScreen<State>({ room, ...props }: WorldScreenProps<State>) {
  return room === undefined ? <Alone {...props} /> : <Shared {...props} room={room} />
}

function Alone<State>(props: PlainWorldProps<State>) {
  const root = useRef<HTMLDivElement>(null)
  return <PlainWorld {...props} root={root} />
}
