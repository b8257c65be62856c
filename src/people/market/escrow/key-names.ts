// Checks an order's escrow before the buyer pays. The escrow's keys are derived from a name. The network chooses that
// name, and only tells it after the payment. So this file tries likely names. If one of them fits, nobody can take the
// money without the buyer or the seller.
import { isEscrowOf } from '#chain/seats/escrow-lock.ts'
import { listOf, readAs, words } from '#common/shape.ts'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'

/**
 * The storage key for name patterns that the wallet has learned, such as "deal:{nonce}:1". "{nonce}" stands for the
 * order's field `nonce`.
 */
const FORMS_KEY = 'quenrix.market.escrowkeys.v1'
const FORMS_MAX = 5
const USUAL = ['order:', 'escrow:', '']
/** Names of this form are accepted when the wallet signs for an escrow. */
const KEY_NAME = /^[0-9a-z:]{8,120}$/i

type OrderRecord = Readonly<Record<string, unknown>>

interface Sides {
  /** Identity keys, hex. */
  buyer: string
  seller: string
}

const learned = (): string[] => readAs(listOf(words), readStoredJson(FORMS_KEY)) ?? []

/** The fields of an order from which the network may have made the name of the keys: texts that match `KEY_NAME`. */
const textsIn = (order: OrderRecord): [field: string, text: string][] =>
  Object.entries(order).flatMap(([field, text]) =>
    typeof text === 'string' && KEY_NAME.test(text) ? [[field, text]] : [],
  )

/**
 * Whether it is certain that nobody can take the money without the buyer or the seller. false means that no known name
 * fits, but the escrow may still be safe.
 */
export function isGuarded(script: string, order: OrderRecord, { buyer, seller }: Sides): boolean {
  const texts = textsIn(order)
  const forms = [...learned(), ...texts.flatMap(([field]) => USUAL.map((before) => `${before}{${field}}`))]
  const names = forms.map((form) => texts.reduce((name, [field, text]) => name.replaceAll(`{${field}}`, text), form))
  return [...new Set(names)].some((name) => KEY_NAME.test(name) && isEscrowOf(script, name, buyer, seller))
}

/** Remembers how the network built the name for this order, to check the next escrow before it is paid. */
export function learnName(name: string, script: string, order: OrderRecord, { buyer, seller }: Sides): void {
  if (isGuarded(script, order, { buyer, seller }) || !isEscrowOf(script, name, buyer, seller)) return
  const form = textsIn(order).reduce((rest, [field, text]) => rest.replaceAll(text, `{${field}}`), name)
  if (form !== name) writeStoredJson(FORMS_KEY, [form, ...learned()].slice(0, FORMS_MAX))
}
