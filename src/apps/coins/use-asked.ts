import { useEffect, useState } from 'react'
import { onSignerChange } from '#people/signer.ts'

/** What the user is asked before money leaves. It goes when another wallet comes to the front: a yes would be that one's. */
export function useAsked<Asked>() {
  const [asked, setAsked] = useState<Asked | null>(null)
  useEffect(() => onSignerChange(() => setAsked(null)), [])
  return [asked, setAsked] as const
}
