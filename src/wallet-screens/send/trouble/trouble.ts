// Explains a failed payment to the user, and says what to do now.
import { codeOf, contestIn, isUnpaid, messageOf, plainErrorText } from '#common/errors.ts'

export interface Trouble {
  title?: string
  text: string
  /** The original error messages, which may help a developer. */
  details?: string
  /** Whether the payment may have gone out. */
  unsure: boolean
}

/** Matches error messages that only a developer would understand. */
const FOR_A_LOG = /\bHTTP\b|\bARC\b|WhatsOnChain|broadcast|relay|\n/i

export function troubleOf(error: unknown): Trouble {
  const unsure = !isUnpaid(error)
  const thrown = (unsure && contestIn(error)) || messageOf(error)
  const cause = error instanceof Error && error.cause !== undefined ? messageOf(error.cause) : null
  const whole = [thrown, cause].filter(Boolean).join('\n')
  if (unsure && codeOf(error) !== null && !FOR_A_LOG.test(thrown)) {
    const [, title = thrown, text = ''] = /^(.+?[.!?])\s+(.+)$/s.exec(thrown) ?? []
    return { title, text, unsure, ...(cause && { details: cause }) }
  }
  if (unsure)
    return {
      title: 'Your payment may have gone out.',
      text: 'Look at your activity before you pay again.',
      details: whole,
      unsure,
    }
  if (FOR_A_LOG.test(thrown))
    return {
      title: 'The network refused the payment.',
      text: 'Nothing was spent. Wait a minute, then send it again.',
      details: whole,
      unsure,
    }
  if (codeOf(error) === 'not-found') return { title: plainErrorText(thrown), text: 'Nothing was sent.', unsure }
  return { text: plainErrorText(thrown), unsure }
}
