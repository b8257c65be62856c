// Checks who gets the money of a tip. The reader names the addresses, and could be wrong or lie.
import { hashOfAddress } from '#chain/keys/address.ts'
import { agreeToNetwork, agreeToPayees, agreeToPerson } from '#chain/payments/known-payees.ts'
import { groupDigits } from '#common/texts/numbers.ts'
import { authorsOf } from '../reader/chain-records.ts'

/** Who gets the tip: the author of a post, by its txid, or a person by address, number or name. */
export type Tipped = { post: string } | { person: string }

export interface TipPayee {
  to: string
  satoshis: number
}

/** The largest part of a tip that can count as the network's share. */
const NETWORK_SHARE_MAX = 0.1

/**
 * Asks the user first if a tip may pay somebody other than the right person and the network, or if one of these two has
 * a new address. Throws if the user declines.
 */
export async function agreeToTip(tipped: Tipped, payees: readonly TipPayee[]): Promise<void> {
  const littleMax = sumOf(payees) * NETWORK_SHARE_MAX
  const meant = await whoIsMeant(tipped, payees)
  const others = payees.filter(({ to }) => !meant.includes(to))
  const little = others.filter(({ satoshis }) => satoshis <= littleMax)
  const forNetwork = sumOf(little) <= littleMax ? little : []
  const strangers = others.filter((payee) => !forNetwork.includes(payee))
  if (strangers.length > 0) await agreeToStrangers(strangers)
  if (forNetwork.length > 0) {
    const pays = forNetwork.map(({ to, satoshis }) => ({ address: to, sats: satoshis }))
    await agreeToNetwork('tip', { pays }, sumOf(forNetwork))
  }
}

function agreeToStrangers(strangers: readonly TipPayee[]): Promise<void> {
  const satoshis = sumOf(strangers)
  const keys = strangers.map(({ to }) => to)
  const whom = keys.join(' and ')
  return agreeToPayees({
    name: `address of ${whom}`,
    keys,
    satoshis,
    isUnproven: true,
    title: 'Does this go to the right person?',
    message: `The network wants ${groupDigits(satoshis)} sats of your tip paid to ${whom}. Quenrix could not check that this is the person you mean.`,
  })
}

const sumOf = (payees: readonly TipPayee[]): number => payees.reduce((sum, { satoshis }) => sum + satoshis, 0)

async function whoIsMeant(tipped: Tipped, payees: readonly TipPayee[]): Promise<string[]> {
  if ('post' in tipped) return authorsOf(tipped.post)
  const { person } = tipped
  if (hashOfAddress(person)) return [person]
  const [first] = payees.toSorted((a, b) => b.satoshis - a.satoshis)
  if (!first) return []
  await agreeToPerson('address of', person, first.to, sumOf(payees))
  return [first.to]
}
