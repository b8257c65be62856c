// Pays for many parcels at once: each group of them gets its own transaction, with a signed record.
import { deadline, unixNow } from '#common/clock.ts'
import { codeOf, Failure, isUnpaid, messageOf } from '#common/errors.ts'
import { mapLimited } from '#common/map-limited.ts'
import { request } from '#common/request.ts'
import type { LandProgress } from '#common/types/facade.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import { recordScript } from '../scripts/records/write.ts'
import { type RecordSigner, signRecord } from '../scripts/signed-record.ts'
import type { OnItsWay } from './on-its-way.ts'
import type { LandPayer } from './payer.ts'

const INDEX_MS = 20_000
const INDEXED_AT_ONCE = 3

export type TellLand = (progress: LandProgress) => void

export const groupsOf = <Item>(items: readonly Item[], size: number): Item[][] =>
  Array.from({ length: Math.ceil(items.length / size) }, (_, at) => items.slice(at * size, (at + 1) * size))

/** The signed output that says who owns the parcels, or which outputs are their cards. */
export async function deedRecord(signer: RecordSigner, fields: object): Promise<ScriptOutput> {
  const deed = { p: 'morvik-deed', ...fields, app: 'quenrix-wallet', t: unixNow() }
  return { lockingScript: recordScript('morvik-deed', await signRecord(signer, deed)), satoshis: 0 }
}

/** Tells the reader about new transactions. It would find them by itself, but later. */
export const showReader = (reader: string, paid: readonly { txid: string; rawTx: string }[]): Promise<unknown> =>
  mapLimited(paid, INDEXED_AT_ONCE, ({ txid, rawTx }) =>
    request(`${reader}/api/index/${txid}`, {
      method: 'POST',
      headers: { 'Content-Type': 'application/json' },
      body: JSON.stringify({ raw: rawTx }),
      signal: deadline(INDEX_MS),
    }).catch(() => null),
  )

interface Group {
  parcels: string[]
  outputs: ScriptOutput[]
}

interface PaidGroups {
  /** Parcels whose transactions went out. */
  paid: string[]
  /** Parcels whose payment may or may not have gone out. */
  unsure: string[]
  failed: { parcels: string[]; why: string }[]
  txids: string[]
  fee: number
}

interface Telling {
  /** Notes which payments are on their way. */
  way: OnItsWay
  tell: (done: number, said: string) => void
  /** The error message if the wallet's coins fall short, with the wallet's own reason in it. */
  short: (why: string) => string
}

/** Pays all groups, each in a transaction of its own. */
export async function payGroups(
  reader: string,
  payer: LandPayer,
  groups: readonly Group[],
  { way, tell, short }: Telling,
): Promise<PaidGroups> {
  const doneAfter = (payments: number) =>
    groups.slice(0, payments).reduce((sum, { parcels }) => sum + parcels.length, 0)
  const all = groups.flatMap(({ parcels }) => parcels)
  if (groups.length > 0) way.leaving(all, groups.length)
  const { results, fee } = await payer
    .payMany(
      groups.map(({ outputs }) => outputs),
      {
        onProgress: ({ done, said }) => tell(doneAfter(done), said.toLowerCase()),
        onSigned: ({ txid }) => way.signed(all, txid),
      },
    )
    .catch((error: unknown) => {
      // With several payments, `payMany` only throws before the first of them has been sent.
      if (groups.length > 1 || isUnpaid(error)) way.over(all)
      if (codeOf(error) !== 'short-of-coins') throw error
      const why = messageOf(error).replace(/^.*no spendable coins.*$/i, 'This wallet has no BSV to spend right now.')
      throw new Failure('short-of-coins', short(why), { cause: error })
    })
  const done: PaidGroups = { paid: [], unsure: [], failed: [], txids: [], fee }
  for (const [at, { parcels }] of groups.entries()) {
    const result = results[at] ?? { error: 'It was not sent.' }
    if ('txid' in result) {
      way.sent(parcels, result.txid)
      done.paid.push(...parcels)
      done.txids.push(result.txid)
    } else if (result.mayBeOut) done.unsure.push(...parcels)
    else {
      way.over(parcels)
      done.failed.push({ parcels, why: result.error })
    }
  }
  await showReader(
    reader,
    results.filter((result) => 'txid' in result),
  )
  return done
}
