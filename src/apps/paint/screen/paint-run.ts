// The painting that is under way. If the screen closes after the canvas was read, painting goes on, and the user is
// told how it ends.
import { messageOf, plainErrorText } from '#common/errors.ts'
import { announce } from '#common/events.ts'
import { counted, groupDigits } from '#common/texts/numbers.ts'
import { checkStillInFront, currentSigner } from '#people/signer.ts'
import { easel } from '../canvas/easel.ts'
import { paintAll } from '../canvas/painting.ts'

interface Said {
  readonly message: string
  readonly isBad: boolean
  readonly isPainting: boolean
}

const AT_REST: Said = { message: '', isBad: false, isPainting: false }

/** The latest message about the painting that is under way. The whole app shares it. */
let said = AT_REST
let hear: ((said: Said) => void) | null = null

/** Returns the latest message while something is being painted, and an empty one otherwise. */
export const paintRun = (): Said => said

/** Calls `hearer` with each message, until the returned function is called or another hearer takes its place. */
export function followPainting(hearer: typeof hear): () => void {
  hear = hearer
  return () => {
    if (hear === hearer) hear = null
  }
}

function tell(message: string, isBad = false, isPainting = false): void {
  said = isPainting ? { message, isBad, isPainting } : AT_REST
  if (hear) hear({ message, isBad, isPainting })
  else if (message && !isPainting)
    announce('quenrix:told', isBad ? { tone: 'bad', text: `Paint: ${message}` } : { tone: 'good', text: message })
}

/**
 * Paints what is waiting, for at most `shown` satoshis. First calls `read`, which reads the canvas again and returns
 * false if the screen was closed.
 */
export async function startPainting(shown: number, read: () => Promise<boolean>): Promise<void> {
  if (said.isPainting) return
  const step = (message: string) => tell(message, false, true)
  step('Reading the canvas…')
  try {
    const signer = await currentSigner()
    // The screen was closed before anything was signed, so everything is still waiting.
    if (!(await read())) return tell('')
    await checkStillInFront(signer?.address)
    const end = await paintAll(easel, shown, step)
    tell(
      'dearer' in end
        ? `Others have painted here, so it now costs ${groupDigits(end.dearer)} sats. Press Paint again if that is fine.`
        : `Painted ${counted(end.painted, 'pixel')}. Everyone sees them in a moment.`,
    )
  } catch (error) {
    tell(plainErrorText(messageOf(error)), true)
  }
}
