import { deadline } from '#common/clock.ts'
import { Failure } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { mayBeOnItsWay } from '#common/paying/same-wish.ts'
import { request } from '#common/request.ts'
import { readerFetch } from '#reader/reader.ts'
import { txidOf } from './read.ts'

const UNKNOWN = 404
const EXPLORER_MS = 12_000

const askReader = (txid: string) => readerFetch(`/api/rawtx/${txid}`, { cache: 'no-store' })
const askExplorer = (txid: string) =>
  request(`${hosts.explorer}/v1/bsv/main/tx/${txid}/hex`, { cache: 'no-store', signal: deadline(EXPLORER_MS) })

/** The transaction's hex; null if the service does not have it. Throws for any other answer. */
async function hexIn(answer: Response, txid: string, read: (answer: Response) => Promise<unknown>) {
  if (answer.status === UNKNOWN) return null
  const hex = answer.ok ? await read(answer) : null
  if (typeof hex === 'string' && txidOf(hex) === txid.toLowerCase()) return hex
  throw new Failure('busy', `The answer ${answer.status} says nothing of the transaction.`)
}

/**
 * The hex of a transaction; null if neither our reader nor the explorer has it. Throws if neither returns it and one of
 * them gives no clear answer, because the payment may still have gone out.
 */
export async function rawTransaction(txid: string): Promise<string | null> {
  let open: unknown = null
  const ways = [
    async () => hexIn(await askReader(txid), txid, async (answer) => pick(await answer.json(), 'hex')),
    async () => hexIn(await askExplorer(txid), txid, async (answer) => (await answer.text()).trim()),
  ]
  for (const ask of ways) {
    try {
      const hex = await ask()
      if (hex !== null) return hex
    } catch (cause) {
      open ??= cause
    }
  }
  if (open === null) return null
  throw new Failure(
    'outcome-unknown',
    'That payment may have gone out. It cannot be checked just now: try again in a moment.',
    { cause: open, txid },
  )
}

/** Whether a payment that was signed at the time `at` went out; null while that is not certain. */
export async function wentOut(txid: string, at: number): Promise<boolean | null> {
  const raw = await rawTransaction(txid).catch(() => undefined)
  if (raw) return true
  return raw === null && !mayBeOnItsWay(at) ? false : null
}
