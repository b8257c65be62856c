// Makes sure that a screen belongs to the active identity: the user may switch to another wallet while the screen is
// open.
import { useEffect, useState } from 'react'
import { Failure } from '#common/errors.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import { addressOfKey } from '#people/known-person.ts'
import { onSignerChange } from '#people/signer.ts'

/**
 * Returns a number that changes when another identity becomes active, or the wallet is locked. Pass it to `useRead`
 * with every question about the user, so that the question is asked again.
 */
export function useSignerTurn(): number {
  const [turn, setTurn] = useState(0)
  useEffect(() => onSignerChange(() => setTurn((last) => last + 1)), [])
  return turn
}

/** Signs a record with the key of the identity `address`. Throws if another identity is active by now. */
export async function signAs<Fields extends { p: string }>(
  address: string,
  record: Fields,
): Promise<SignedRecord<Fields>> {
  const signed = await window.quenrix.wallet.signRecord(record)
  if (addressOfKey(signed.pub) !== address)
    throw new Failure(
      'refused',
      'You are on another wallet now, so nothing was saved. Go back to the first one to save it.',
    )
  return signed
}
