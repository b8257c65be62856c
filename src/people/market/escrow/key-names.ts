// Under which name the keys of an order's escrow were derived. Each network chooses its own, and tells it when the money moves.
// A buyer must know before. Any name is as good as another: whichever shows the keys of both sides in the lock proves that it
// takes one of them to open it.
import { isEscrowOf } from '#chain/seats/escrow-lock.ts'
import { listOf, readAs, words } from '#common/shape.ts'
import { readStoredJson, writeStoredJson } from '#common/storage/storage.ts'

/** "escrow:{nonce}": the name of an order is made with that field of its record. */
const FORMS_KEY = 'quenrix.market.escrowkeys.v1'
const FORMS_MAX = 5
const USUAL = ['order:', 'escrow:', '']
/** What the wallet signs under. */
const KEY_NAME = /^[0-9a-z:]{8,120}$/i

type OrderRecord = Readonly<Record<string, unknown>>

interface Sides {
  /** Identity keys, hex. */
  buyer: string
  seller: string
}

const learned = (): string[] => readAs(listOf(words), readStoredJson(FORMS_KEY)) ?? []

/** What an order says that is long enough to tell it from others. */
const textsIn = (order: OrderRecord): [field: string, text: string][] =>
  Object.entries(order).flatMap(([field, text]) =>
    typeof text === 'string' && KEY_NAME.test(text) ? [[field, text]] : [],
  )

/** Whether the lock surely needs buyer or seller, by a name that can be made of the order. */
export function isGuarded(script: string, order: OrderRecord, { buyer, seller }: Sides): boolean {
  const texts = textsIn(order)
  const forms = [...learned(), ...texts.flatMap(([field]) => USUAL.map((before) => `${before}{${field}}`))]
  const names = forms.map((form) => texts.reduce((name, [field, text]) => name.replaceAll(`{${field}}`, text), form))
  return [...new Set(names)].some((name) => KEY_NAME.test(name) && isEscrowOf(script, name, buyer, seller))
}

/** Remembers how the network named the keys of an order, so that the next lock is known before it is paid. */
export function learnName(name: string, script: string, order: OrderRecord, { buyer, seller }: Sides): void {
  if (isGuarded(script, order, { buyer, seller }) || !isEscrowOf(script, name, buyer, seller)) return
  const form = textsIn(order).reduce((rest, [field, text]) => rest.replaceAll(text, `{${field}}`), name)
  if (form !== name) writeStoredJson(FORMS_KEY, [form, ...learned()].slice(0, FORMS_MAX))
}
