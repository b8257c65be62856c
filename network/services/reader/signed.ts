// Records that callers sign: the one check in front of everything that acts in somebody's name.
import { addressOf } from '#chain/keys/address.ts'
import { isSigned } from '#chain/scripts/signed-record.ts'
import { fromHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import { Refused } from '../../service.ts'
import type { World } from '../../world.ts'

const FRESH_SECONDS = 600

export interface Signer {
  address: string
  pub: string
  record: SignedRecord & Record<string, unknown>
}

/** Who signed the record. Refuses one that is forged or was not signed just now. */
export function signerOf(given: object): Signer {
  const record = given as SignedRecord & Record<string, unknown>
  if (typeof record.p !== 'string' || !isSigned(record))
    throw new Refused(400, { error: 'That signature does not check out.' })
  if (!(Math.abs(unixNow() - Number(record.t)) <= FRESH_SECONDS))
    throw new Refused(400, { error: 'That was not signed just now.' })
  const pub = record.pub.toLowerCase()
  return { address: addressOf(fromHex(pub)), pub, record }
}

/**
 * Like `signerOf`, for somebody who writes or signs in. Also keeps their key, so that texts can be sealed for them from
 * now on.
 */
export function knownSigner({ reader }: World, given: object): Signer {
  const signer = signerOf(given)
  reader.keys.set(signer.address, signer.pub)
  return signer
}

/** Which of #0, #1 and #2 somebody holds; the lowest of several. Their holders run the house. */
export function seatOf({ numbers }: Pick<World, 'numbers'>, address: string): number | null {
  const seats = (numbers.get(address) ?? []).filter((number) => number <= 2)
  return seats.length > 0 ? Math.min(...seats) : null
}

export const isFounder = (world: Pick<World, 'numbers'>, address: string): boolean => seatOf(world, address) !== null
