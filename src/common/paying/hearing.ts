import { listen } from '../events.ts'

let locks = 0
listen('quenrix:locking', () => void locks++)

/** To be called at a press; tells at its end whether whoever pressed hears of it: a lock closes every screen. */
export function hearing(): () => boolean {
  const before = locks
  return () => locks === before
}
