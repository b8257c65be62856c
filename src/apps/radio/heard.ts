// Transactions that came through the air. What was not handed on yet is kept on the device: there may be no network here for days.
import { fromHex, toHex } from '#common/bytes.ts'
import { now } from '#common/clock.ts'
import { cleanErrorText, codeOf } from '#common/errors.ts'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'
import { readSummary, type TxSummary } from './summary.ts'

export interface Heard {
  readonly raw: string
  readonly tx: TxSummary
  readonly at: number
  readonly state: 'heard' | 'sending' | 'sent' | 'late' | 'refused'
  /** The network's answer: a txid, or why not. */
  readonly said: string
}

const KEY = 'quenrix.radio.heard'
const MOST = 20

/** Those of an earlier visit that no network has had yet. */
export function keptHeard(): Heard[] {
  const stored = readStoredJson(KEY)
  return (Array.isArray(stored) ? stored : []).flatMap((entry) => {
    try {
      const { raw, at } = entry as { raw: string; at: number }
      return [{ raw, at: Number(at), tx: readSummary(fromHex(raw)), state: 'heard' as const, said: '' }]
    } catch {
      return []
    }
  })
}

export const keep = (list: readonly Heard[]): void =>
  void writeStoredJson(
    KEY,
    list.filter(({ state }) => state !== 'sent' && state !== 'refused').map(({ raw, at }) => ({ raw, at })),
  )

/** The list with one more at its head; the same list when it was heard before. */
export function withHeard(list: readonly Heard[], payload: Uint8Array): readonly Heard[] {
  const raw = toHex(payload)
  if (list.some((one) => one.raw === raw)) return list
  return [{ raw, tx: readSummary(payload), at: now(), state: 'heard' as const, said: '' }, ...list].slice(0, MOST)
}

/** Hands it to the network. Without one it can be tried again; what the miners refuse stays refused. */
export async function handOn({ raw }: Heard): Promise<Pick<Heard, 'state' | 'said'>> {
  try {
    return { state: 'sent', said: await window.quenrix.wallet.radioBroadcast(raw) }
  } catch (error) {
    return { state: codeOf(error) === 'refused' ? 'refused' : 'late', said: cleanErrorText(error) }
  }
}
