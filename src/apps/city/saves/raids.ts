// Raids for stakes, with the network as the referee: it gives a ticket, the battle is fought on this device, and the
// outcome is filed with the network.
import { deadline, unixNow } from '#common/clock.ts'
import { codeOf, Failure } from '#common/errors.ts'
import { anything, count, like, listOf, oneOf, or, type Read, readAs, record, text } from '#common/shape.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import { sendSameRecord } from '#people/reader/same-record.ts'
import { jsonPost, type ReaderAnswer, readAnswer, readerAnswer, refusalOf } from '#reader/answer.ts'
import { readerFetchOnce } from '#reader/reader.ts'
import type { RaidBody } from '../army/raid.ts'
import { copyArmy } from '../sim/army/army.ts'
import type { Army } from '../sim/state.ts'

const ANSWER_MS = 20_000

const TicketId = like(/^[0-9a-f]{32}$/)
const Troops = record({ militia: or(count, 0), archer: or(count, 0), brute: or(count, 0) })

const Ticket = record({
  id: TicketId,
  /** The edge of the map from which the raiders come. */
  edge: oneOf('n', 's', 'e', 'w'),
  seed: text,
  army: Troops,
  // Unix seconds.
  issued: count,
  expires: count,
})
export type RaidTicket = Read<typeof Ticket>

const post = async (path: string, body: object): Promise<ReaderAnswer> =>
  readAnswer(await readerFetchOnce(path, { ...jsonPost(body), signal: deadline(ANSWER_MS) }))

/**
 * Calls `send` once more if it failed without being refused. `send` must use the very same record again, because a new
 * one would be a second raid.
 */
async function insist<Answer>(send: () => Promise<Answer>): Promise<Answer> {
  try {
    return await send()
  } catch (error) {
    if (['refused', 'taken'].includes(codeOf(error) ?? '')) throw error
    return send()
  }
}

/**
 * The key under which `sendSameRecord` remembers a request for a ticket, so that it can send the same signed request
 * again if the answer was lost.
 */
const asks = {}

interface RaidAsk {
  attacker: string
  defender: string
  /** The txids of the newest saves on chain: `save` of the raider's city, `target` of the city to be raided. */
  save: string
  target: string
  /** The troops in the raider's save. */
  army: Army
}

export function askRaidTicket({ army, ...ask }: RaidAsk): Promise<RaidTicket> {
  const said = { p: 'vivevizu-raid-ask', ...ask, army: copyArmy(army) }
  return insist(() =>
    sendSameRecord(asks, said, async () => {
      const signed = await window.quenrix.wallet.signRecord({ ...said, t: unixNow() })
      return async () => {
        const answer = await post('/api/vivevizu/raid/ticket', { ask: signed })
        const ticket = answer.ok ? readAs(Ticket, answer.body.ticket) : null
        if (!ticket) throw refusalOf(answer, `the reader answered ${answer.status}`)
        return ticket
      }
    }),
  )
}

export type SignedRaid = SignedRecord<{ p: string; ticket: string }>

/** Sign a raid only once. To file it again, send the same record. */
export const signRaid = (ticket: string, body: RaidBody): Promise<SignedRaid> =>
  window.quenrix.wallet.signRecord({ p: 'vivevizu-raid', ticket, ...body, t: unixNow() })

const TOO_LATE = 410

/**
 * Files a fought raid. A failure with the code "taken" means that the ticket had run out. After any other failure, try
 * again.
 */
export function fileRaid(raid: SignedRaid): Promise<{ txid: string | null }> {
  return insist(async () => {
    const answer = await post('/api/vivevizu/raid/file', { raid })
    const { txid, filed } = answer.body
    if (answer.ok && filed) return { txid: typeof txid === 'string' ? txid : null }
    const refusal = refusalOf(answer, `the house answered ${answer.status}`)
    throw answer.status === TOO_LATE ? new Failure('taken', refusal.message) : refusal
  })
}

/** A raid as the network lists it. Only its id is checked here; `verifyRaid` checks what the raider's device filed. */
const Raid = record({
  ticket: TicketId,
  attacker: or(text, ''),
  defender: or(text, ''),
  // The txids of the saves that the raid was fought with.
  attackerSave: or(text, ''),
  defenderSave: or(text, ''),
  edge: anything,
  seed: anything,
  era: anything,
  army: anything,
  commands: anything,
  result: anything,
  loot: anything,
  lost: anything,
})
export type ListedRaid = Read<typeof Raid>

const Raids = listOf(Raid)

/** The raids against a city, and those that it made. */
export async function readCityRaids(parcel: string): Promise<{ against: ListedRaid[]; by: ListedRaid[] }> {
  const answer = await readerAnswer(`/api/vivevizu/raids/${encodeURIComponent(parcel)}`)
  const { against, by } = answer.body
  // Some hosts send something else as a success, such as "under maintenance".
  if (!answer.ok || (against === undefined && by === undefined))
    throw new Failure('busy', `the reader answered ${answer.status}`)
  return { against: readAs(Raids, against) ?? [], by: readAs(Raids, by) ?? [] }
}
