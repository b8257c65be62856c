// Asks a paymail service where a payment should go, and checks that the service asks for no more and no less than the
// user wants to pay.

import { isPaymail, type PaymailAddress, splitPaymail } from '#common/addresses/paymail-address.ts'
import { isPublicAddress } from '#common/addresses/public-host.ts'
import { isHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import type { ScriptOutput } from '#common/types/payments.ts'
import {
  type Capabilities,
  PAYMAIL_CAPABILITY_IDS,
  type PaymailOptions,
  paymailCapabilities,
  postPaymail,
  refusalIn,
  unreached,
} from './service.ts'

const PAYMAIL_MAX_OUTPUTS = 100
/** Limit for the scripts of all outputs together: the payer pays the miners for them, on top of the amount. */
const SCRIPTS_MAX_BYTES = 10_000
/**
 * Limit, in characters, for the service's reference and capabilities together. The device keeps both until the service
 * has been told of its payment.
 */
const KEPT_MAX = 20_000

export interface PaymailDestination extends PaymailAddress {
  /** The name by which the service knows the payment. */
  reference: string
  satoshis: number
  outputs: ScriptOutput[]
  caps: Capabilities
}

/**
 * The address of a capability for one person; null if the service has none, or names one that is not on the public web.
 */
export function capabilityAddress(
  caps: Capabilities,
  id: keyof typeof PAYMAIL_CAPABILITY_IDS,
  { alias, domain }: PaymailAddress,
): string | null {
  const template = caps[PAYMAIL_CAPABILITY_IDS[id]]
  if (typeof template !== 'string' || !template) return null
  const address = template
    .replace('{alias}', encodeURIComponent(alias))
    .replace('{domain.tld}', encodeURIComponent(domain))
  return isPublicAddress(address) ? address : null
}

export async function paymailDestination(
  paymail: string,
  amount: number,
  options: PaymailOptions = {},
): Promise<PaymailDestination> {
  const satoshis = Math.floor(amount)
  if (!(satoshis > 0)) throw new Failure('invalid', 'Choose an amount above zero.')
  if (!isPaymail(paymail)) throw new Failure('invalid', `${paymail} is not a paymail address.`)
  const person = splitPaymail(paymail)
  const caps = await paymailCapabilities(person.domain, options)
  const url = capabilityAddress(caps, 'destination', person)
  if (!url)
    throw new Failure('not-found', `${person.paymail} does not take payments this way (it has no P2P destination).`)
  const { ok, status, j } = await postPaymail(options, url, { satoshis }).catch(unreached(person.domain))
  if (!ok) throw new Failure('refused', refusalIn(j) || `${person.paymail} would not say where to pay (${status}).`)
  const { reference, outputs } = checkedOutputs(j, person.paymail, satoshis)
  if (JSON.stringify([reference, caps]).length > KEPT_MAX)
    throw new Failure('refused', `${person.paymail} answered with something other than where to pay.`)
  return { ...person, reference, outputs, satoshis, caps }
}

function checkedOutputs(
  answer: unknown,
  paymail: string,
  satoshis: number,
): Pick<PaymailDestination, 'reference' | 'outputs'> {
  const listed = pick(answer, 'outputs')
  const reference = pick(answer, 'reference')
  if (!Array.isArray(listed) || listed.length === 0 || listed.length > PAYMAIL_MAX_OUTPUTS || !isText(reference))
    throw new Failure('refused', `${paymail} answered with something other than where to pay.`)
  const outputs = listed.map((output): ScriptOutput => {
    const script = pick(output, 'script')
    const sats = pick(output, 'satoshis')
    if (!isText(script) || !isHex(script) || !isSats(sats))
      throw new Failure('refused', `${paymail} answered with an output that is not one.`)
    return { lockingScript: script.toLowerCase(), satoshis: sats }
  })
  if (outputs.reduce((total, { lockingScript }) => total + lockingScript.length, 0) > 2 * SCRIPTS_MAX_BYTES)
    throw new Failure('refused', `${paymail} answered with something other than where to pay.`)
  const sum = outputs.reduce((total, output) => total + output.satoshis, 0)
  if (sum !== satoshis)
    throw new Failure(
      'refused',
      `${paymail} asked for ${groupDigits(sum)} sats, not the ${groupDigits(satoshis)} you are sending, so nothing was sent.`,
    )
  return { reference, outputs }
}

const isText = (value: unknown): value is string => typeof value === 'string' && value !== ''
const isSats = (value: unknown): value is number => Number.isSafeInteger(value) && Number(value) >= 0
