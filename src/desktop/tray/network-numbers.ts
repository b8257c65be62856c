// Reads how large the network is, as its index counts it.
import { Failure } from '#common/errors.ts'
import { MISFIT, number, or, orNull, type Read, record } from '#common/shape.ts'
import { readerAnswer, refusalOf } from '#reader/answer.ts'

/**
 * A count that is missing falls back to 0, so that one gap does not make the whole answer a
 * misfit.
 */
const amount = or(number, 0)

/**
 * A group that the index did not count is null, which differs from a group of zeros: the tray
 * leaves out the first and draws the second.
 */
const Numbers = record({
  numbers: orNull(record({ minted: amount, current: amount })),
  /** Members who have a profile. */
  members: amount,
  vykHolders: amount,
  land: orNull(
    record({ surveyed: amount, founded: amount, parcels: amount, owners: amount, districtsWithDeeds: amount }),
  ),
  inscribed: orNull(
    record({
      memes: amount,
      memeClaims: amount,
      pieces: amount,
      tods: amount,
      caches: amount,
      cacheVersions: amount,
      names: amount,
    }),
  ),
  said: orNull(
    record({
      posts: amount,
      boards: amount,
      pages: amount,
      chat: amount,
      listings: amount,
      classifieds: amount,
      votes: amount,
    }),
  ),
  /** Unix seconds. */
  asOf: amount,
})
export type NetworkNumbers = Read<typeof Numbers>

export async function readNetworkNumbers(): Promise<NetworkNumbers> {
  const answer = await readerAnswer('/api/network/stats')
  // The status is checked before the body is read, and its text reaches the user: a 503 shows as
  // "the reader answered 503".
  if (!answer.ok) throw refusalOf(answer, `the reader answered ${answer.status}`)
  const read = Numbers(answer.body)
  // A body of the wrong shape comes back as a marker, not as an exception, so it has to be turned
  // into a failure here.
  if (read === MISFIT) throw new Failure('busy', 'the reader gave no numbers')
  return read
}
