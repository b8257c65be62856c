// A window stays open while its user switches to another wallet, but what it shows belongs to the first wallet.
import { useEffect, useState } from 'react'
import { Failure } from '#common/errors.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import { addressOfKey } from '#people/known-person.ts'
import { onSignerChange } from '#people/signer.ts'

/**
 * A number that changes whenever another wallet speaks for the user. Make it part of every question that `useRead` asks
 * about the user.
 */
export function useSignerTurn(): number {
  const [turn, setTurn] = useState(0)
  useEffect(() => onSignerChange(() => setTurn((last) => last + 1)), [])
  return turn
}

/** Signs a record as the identity of `address`. Throws if another identity speaks for the user by now. */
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
