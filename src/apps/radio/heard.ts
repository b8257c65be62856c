// Transactions that the radio has heard. Each is kept on this device until the network has accepted or refused it,
// because there may be no network for days.
import { fromHex, toHex } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { codeOf, Failure, invalid, messageOf, plainErrorText } from '#common/errors.ts'
import { count, MISFIT, type Read, record, text } from '#common/shape.ts'
import { storedList } from '#common/storage/stored-list.ts'
import { readSummary, type TxSummary } from './summary.ts'

export interface Heard {
  readonly raw: string
  readonly tx: TxSummary
  readonly at: number
  readonly state: 'heard' | 'sending' | 'sent' | 'late' | 'refused'
  /** The network's answer: a txid, or the reason for a refusal; "" before there is an answer. */
  readonly said: string
}

/**
 * Once the list has this many transactions, each new one replaces the oldest that was sent or refused. If all of them
 * still wait, the list grows.
 */
const MOST = 20
/**
 * How many transactions may wait to be sent. It takes minutes to play that many, so nobody reaches this limit by
 * accident.
 */
const WAITING_MOST = 200

const Kept = record({ raw: text, at: count })
const waiting = storedList('quenrix.radio.heard', (value): value is Read<typeof Kept> => Kept(value) !== MISFIT)

const isOver = ({ state }: Heard): boolean => state === 'sent' || state === 'refused'

/** Transactions from an earlier visit that the network has neither accepted nor refused yet. */
export const keptHeard = (): Heard[] =>
  waiting.all().flatMap(({ raw, at }) => {
    try {
      return [{ raw, at, tx: readSummary(fromHex(raw)), state: 'heard' as const, said: '' }]
    } catch {
      return []
    }
  })

/** Stores a transaction; returns whether this device has room for it. */
export const keep = ({ raw, at }: Heard): boolean => waiting.add({ raw, at })

/**
 * Adds a transaction at the top of the list; returns the same list if the transaction is in it already. Throws if the
 * bytes are not a whole transaction, or if too many transactions wait.
 */
export function withHeard(list: readonly Heard[], payload: Uint8Array): readonly Heard[] {
  const raw = toHex(payload)
  if (list.some((one) => one.raw === raw)) return list
  const one: Heard = { raw, tx: heardSummary(payload), at: now(), state: 'heard', said: '' }
  const old = list.length < MOST ? undefined : list.findLast(isOver)
  if (!old && list.length >= WAITING_MOST)
    throw new Failure('busy', 'Heard another one, but there is no room for it. Hand on the ones waiting here first.')
  return [one, ...list.filter((other) => other !== old)]
}

function heardSummary(payload: Uint8Array): TxSummary {
  try {
    return readSummary(payload)
  } catch {
    throw invalid('Heard something that is not a whole transaction.')
  }
}

/**
 * Hands a transaction to the network. If there is no network, it can be tried again; if the miners refuse it, that is
 * final.
 */
export async function handOn({ raw }: Heard): Promise<Pick<Heard, 'state' | 'said'>> {
  const drop = () => waiting.drop((kept) => kept.raw === raw)
  try {
    const said = await window.quenrix.wallet.radioBroadcast(raw)
    drop()
    return { state: 'sent', said }
  } catch (error) {
    if (codeOf(error) !== 'refused') return { state: 'late', said: '' }
    drop()
    return { state: 'refused', said: plainErrorText(messageOf(error)) }
  }
}
