// Payments whose payee could not be told yet: without the message they could not find the money.
import { now } from '#common/clock.ts'
import { pick } from '#common/json.ts'
import { readStoredJson, writeStoredJson } from '#common/storage.ts'

export interface UndeliveredPayment {
  /** Identity keys. */
  sender: string
  recipient: string
  /** The message, word for word: the box tells by it that it came before. */
  body: string
  /** The answer was lost: the message lacks its transaction until the chain knows this one. */
  unsure?: { txid: string; at: number }
}

const KEY = 'quenrix.pay.undelivered.v1'
/** A payment that the chain does not know by then never went out. */
const UNSURE_MS = 7 * 86_400_000

let kept: readonly UndeliveredPayment[] | null = null

function all(): readonly UndeliveredPayment[] {
  const read = () => {
    const stored = readStoredJson(KEY)
    return (Array.isArray(stored) ? stored : []).filter((entry): entry is UndeliveredPayment =>
      ['sender', 'recipient', 'body'].every((name) => typeof pick(entry, name) === 'string'),
    )
  }
  kept ??= read()
  return kept
}

function keep(entries: readonly UndeliveredPayment[]): void {
  kept = entries
  writeStoredJson(KEY, entries)
}

export const undeliveredOf = (sender: string): UndeliveredPayment[] => all().filter((entry) => entry.sender === sender)

export const keepUndelivered = (payment: UndeliveredPayment): void => keep([...all(), payment])

export const forgetDelivered = (payment: UndeliveredPayment): void => keep(all().filter((entry) => entry !== payment))

export const neverWentOut = ({ unsure }: UndeliveredPayment): boolean =>
  unsure !== undefined && now() - unsure.at > UNSURE_MS
