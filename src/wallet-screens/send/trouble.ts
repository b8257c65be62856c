// What the sender of a failed payment is told: one sentence, and what to do. What was thrown is added as details.
import { codeOf, contestIn, isUnpaid, messageOf, plainErrorText } from '#common/errors.ts'

export interface Trouble {
  title?: string
  text: string
  /** What was thrown, word for word, if the sentence leaves something out. */
  details?: string
  /** Whether the payment may have gone out. */
  unsure: boolean
}

/** How services and the clients that call them speak, which means nothing to a sender. */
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
