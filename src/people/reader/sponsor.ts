// Records that the network writes on chain and pays for.
import { Failure } from '#common/errors.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import { jsonPost, networkAnswerError, readerAnswer } from '#reader/answer.ts'
import { SPONSOR_PATH } from '#reader/reader.ts'

const SPONSORED_KINDS = new Set([
  'morvik-post',
  'morvik-repost',
  'morvik-like',
  'morvik-reaction',
  'morvik-vote',
  'morvik-reveal',
  'morvik-follow',
  'morvik-chat',
  'morvik-report',
  'morvik-ceremony',
  'morvik-roll',
])

/** Whether the network pays for this kind of record, for everybody. */
export const isSponsorable = ({ p, type }: { p: string; type?: unknown }): boolean =>
  SPONSORED_KINDS.has(p) || (p === 'morvik-assert' && typeof type === 'string' && /^(vivevizu|maze)/.test(type))

const UNSAID = 'The network did not say whether it wrote that. Check in a minute before you try again.'

/** Lets the network write a record on chain. Returns its txid. */
export async function postSponsored(kind: string, payload: SignedRecord): Promise<string> {
  const answer = await readerAnswer(SPONSOR_PATH, jsonPost({ kind, payload }))
  const { txid, error } = answer.body
  if (answer.ok && typeof txid === 'string' && txid) return txid
  // The network may have written the record, so don't report this as refused.
  if (answer.ok && !error) throw new Failure('outcome-unknown', UNSAID)
  throw networkAnswerError(answer)
}

const free = new Map<string, Promise<boolean>>()

async function askFree(address: string): Promise<boolean> {
  const answer = await readerAnswer(`/api/sponsor/free/${encodeURIComponent(address)}`).catch(() => null)
  // The reader gave no answer, or an error. Ask again the next time.
  if (!answer?.ok) free.delete(address)
  return answer?.ok === true && answer.body.free === true
}

/** Whether the network pays for all records of this address. Also false if the reader gives no answer, or an error. */
export function isSponsorFree(address: string): Promise<boolean> {
  const asked = free.get(address) ?? askFree(address)
  free.set(address, asked)
  return asked
}
