// Music continues behind every window, but stops when the wallet is locked.
import { stopAndClear } from '#ui/player/player.ts'

const silenceAtLock = (): (() => void) => stopAndClear

export default silenceAtLock
