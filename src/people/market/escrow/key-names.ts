// Finds the name from which the keys of an order's escrow were derived. Each network chooses its own names, and only tells them when the
// money is about to move. But a buyer has to check the lock before paying, so the likely names are tried. If a name yields the buyer's and
// the seller's key in the lock, nobody can open the lock without one of the two.
import { isEscrowOf } from '#chain/seats/escrow-lock.ts'
import { listOf, readAs, words } from '#common/shape.ts'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'

/** Where the learned forms of names are kept. In "escrow:{nonce}", for example, the order's field `nonce` is filled in. */
const FORMS_KEY = 'quenrix.market.escrowkeys.v1'
const FORMS_MAX = 5
const USUAL = ['order:', 'escrow:', '']
/** The names that the wallet accepts when it signs for an escrow. */
const KEY_NAME = /^[0-9a-z:]{8,120}$/i

type OrderRecord = Readonly<Record<string, unknown>>

interface Sides {
  /** Identity keys, hex. */
  buyer: string
  seller: string
}

const learned = (): string[] => readAs(listOf(words), readStoredJson(FORMS_KEY)) ?? []

/** The fields of an order that may be part of the name: texts long enough to tell it from other orders. */
const textsIn = (order: OrderRecord): [field: string, text: string][] =>
  Object.entries(order).flatMap(([field, text]) =>
    typeof text === 'string' && KEY_NAME.test(text) ? [[field, text]] : [],
  )

/**
 * Whether it is certain that nobody can open the lock without the buyer or the seller. Tries the names that can be made from the order;
 * false only means that none of them fits.
 */
export function isGuarded(script: string, order: OrderRecord, { buyer, seller }: Sides): boolean {
  const texts = textsIn(order)
  const forms = [...learned(), ...texts.flatMap(([field]) => USUAL.map((before) => `${before}{${field}}`))]
  const names = forms.map((form) => texts.reduce((name, [field, text]) => name.replaceAll(`{${field}}`, text), form))
  return [...new Set(names)].some((name) => KEY_NAME.test(name) && isEscrowOf(script, name, buyer, seller))
}

/** Remembers how the network named the keys of an order, so that the next lock can be checked before it is paid. */
export function learnName(name: string, script: string, order: OrderRecord, { buyer, seller }: Sides): void {
  if (isGuarded(script, order, { buyer, seller }) || !isEscrowOf(script, name, buyer, seller)) return
  const form = textsIn(order).reduce((rest, [field, text]) => rest.replaceAll(text, `{${field}}`), name)
  if (form !== name) writeStoredJson(FORMS_KEY, [form, ...learned()].slice(0, FORMS_MAX))
}
