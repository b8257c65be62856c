import { useState } from 'react'
import { messageOf, plainErrorText } from '#common/errors.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { shortMiddle } from '#common/texts/short-text.ts'

interface Proof {
  outpoint: string
  /** The result, as a sentence for the user. Not set until there is one. */
  said?: string
  proven?: boolean
}

const distance = (hops: number): string =>
  hops === 0 ? 'where it was made' : `${groupDigits(hops)} ${hops === 1 ? 'transfer' : 'transfers'} ago`

async function prove(outpoint: string): Promise<Omit<Proof, 'outpoint'>> {
  const proof = await window.quenrix.wallet
    .proveOrigin(outpoint)
    .catch((error) => ({ ok: false as const, reason: messageOf(error) }))
  if (!proof.ok) return { proven: false, said: `Not proven: ${plainErrorText(proof.reason)}` }
  const where = `${shortMiddle(proof.origin, 10, 6)}, ${distance(proof.hops)}`
  return {
    proven: true,
    said: `Origin proven from the chain: ${where}. Every step and every block header checked, no index trusted.`,
  }
}

/** Traces a piece back through the chain to where it was made. Only remembers the latest result. */
export function useProof() {
  const [proof, setProof] = useState<Proof | null>(null)
  const run = async (outpoint: string) => {
    setProof({ outpoint })
    const answer = await prove(outpoint)
    // If the user asked about another piece in the meantime, drop this result.
    setProof((latest) => (latest?.outpoint === outpoint ? { outpoint, ...answer } : latest))
  }
  return { run, of: (outpoint: string) => (proof?.outpoint === outpoint ? proof : null) }
}
