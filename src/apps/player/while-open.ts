// Music plays on behind every window, but not behind the lock.
import { stopAndClear } from '#ui/player/player.ts'

const silenceAtLock = (): (() => void) => stopAndClear

export default silenceAtLock
