// The short public note that goes with a payment made at a site, when the user wants such notes.
import { recordScript } from '#chain/scripts/records/write.ts'
import { unixNow } from '#common/clock.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import { cleanText } from '../clean-text.ts'
import { siteHost } from './config.ts'

const LENGTH = 140

interface AppNote {
  text: string
  output: ScriptOutput
}

/** Returns null for a page without a site to name. */
export function appPaymentNote(originator: string, description?: string): AppNote | null {
  const site = siteHost(originator)
  if (!site) return null
  const words = [...cleanText(description, 2 * LENGTH)].slice(0, LENGTH).join('').trim()
  const record = { p: 'morvik-note', t: unixNow(), app: 'quenrix', site, ...(words && { b: words }) }
  return {
    text: `via Quenrix at ${site}${words && `: ${words}`}`,
    output: { lockingScript: recordScript('morvik-note', record), satoshis: 0 },
  }
}
