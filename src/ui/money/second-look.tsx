import { type ReactNode, useState } from 'react'
import { SATS_PER_BSV } from '#common/texts/money.ts'
import { useBsvPrice } from '../coins/bsv-price.ts'
import { Ask } from '../dialogs/ask.tsx'

/** The user is asked before a payment that is worth more dollars than this. */
const ASKED_ABOVE_USD = 5

/** Whether to ask the user before a payment: if it is above $5, or if nobody knows what it is worth. */
export const wantsSecondLook = (satoshis: number | null, usdPerBsv: number | undefined): boolean =>
  satoshis === null || !usdPerBsv || (satoshis / SATS_PER_BSV) * usdPerBsv > ASKED_ABOVE_USD

interface Look {
  /** What leaves the wallet; null for a token whose worth is unknown. */
  satoshis: number | null
  question: ReactNode
  facts?: Readonly<Record<string, ReactNode>>
  yes: string
  go: () => unknown
}

/**
 * Lets small payments go at once, and asks before larger ones and those of unknown worth. Call `look({ … })` when the
 * button is pressed, and put `asking` beside the button.
 */
export function useSecondLook(): { look: (wanted: Look) => void; asking: ReactNode } {
  const usd = useBsvPrice()?.usd
  const [asked, setAsked] = useState<Look | null>(null)
  return {
    look: (wanted) => {
      if (wantsSecondLook(wanted.satoshis, usd)) setAsked(wanted)
      else void wanted.go()
    },
    asking: asked && (
      <Ask
        question={asked.question}
        line="This cannot be taken back."
        {...(asked.facts && { facts: asked.facts })}
        yes={asked.yes}
        onYes={() => {
          setAsked(null)
          void asked.go()
        }}
        onClose={() => setAsked(null)}
      />
    ),
  }
}
