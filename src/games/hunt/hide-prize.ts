// Hides a prize. Its signed record names the room, and proves the spot in that room without showing it. Only the reader
// is told the spot.
import { toHex } from '#common/bytes.ts'
import { unixNow } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { randomBytes } from '#common/random.ts'
import type { WalletGroup } from '#common/types/facade.ts'
import { jsonPost, readAnswer } from '#reader/answer.ts'
import { readerFetchOnce } from '#reader/reader.ts'
import { placeProof } from './place-proof.ts'

export const CLUE_LENGTH = 280

interface HiddenPrize {
  /** The room's name. */
  readonly place: string
  readonly x: number
  readonly y: number
  readonly z: number
  readonly clue: string
  /** The outpoint of a picture on chain. */
  readonly picture?: string
}

const rounded = (at: number): number => Math.round(at * 100) / 100

/** Returns the prize's id and the record that the reader accepted. `record` is null if the reader's answer lacks it. */
export async function hidePrize(prize: HiddenPrize): Promise<{ id: string; record: unknown }> {
  const wallet: Partial<WalletGroup> = window.quenrix.wallet
  if (!wallet.signRecord) throw new Failure('refused', 'This wallet cannot sign here.')
  const id = toHex(randomBytes(8))
  const secret = {
    x: rounded(prize.x),
    y: rounded(Math.max(0, prize.y)),
    z: rounded(prize.z),
    salt: toHex(randomBytes(16)),
  }
  const { place, clue, picture } = prize
  const record = await wallet.signRecord({
    p: 'morvik-hunt-prize',
    id,
    place,
    clue: clue.trim().slice(0, CLUE_LENGTH),
    ...(picture && { picture }),
    commit: placeProof({ id, place, ...secret }),
    t: unixNow(),
  })
  const answer = await readAnswer(await readerFetchOnce('/api/hunt/hide', jsonPost({ record, secret })))
  const { error } = answer.body
  if (!answer.ok)
    throw new Failure('refused', typeof error === 'string' && error ? error : `the network said ${answer.status}`)
  return { id, record: answer.body.record ?? null }
}
