import { useEffect, useState } from 'react'
import { onSignerChange } from '#people/signer.ts'

/**
 * Holds a question that the user answers before money leaves. The question disappears when the wallet is locked, or
 * when another wallet becomes active: a yes would then spend from that other wallet.
 */
export function useAsked<Asked>() {
  const [asked, setAsked] = useState<Asked | null>(null)
  useEffect(() => onSignerChange(() => setAsked(null)), [])
  return [asked, setAsked] as const
}
