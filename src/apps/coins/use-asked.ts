import { useEffect, useState } from 'react'
import { onSignerChange } from '#people/signer.ts'

/**
 * Holds a question that the user answers before money leaves. It disappears when another wallet comes to the front,
 * because a yes would then spend from that wallet.
 */
export function useAsked<Asked>() {
  const [asked, setAsked] = useState<Asked | null>(null)
  useEffect(() => onSignerChange(() => setAsked(null)), [])
  return [asked, setAsked] as const
}
