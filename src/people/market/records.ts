// What people say on the market: signed records that the house writes on chain.
import { codeOf } from '#common/errors.ts'
import type { SignedRecord } from '#common/types/facade.ts'
import { communityClient } from '../reader/community.ts'

const refused = (status: number) => `the house said ${status}`

export type Network = ReturnType<typeof communityClient>

export const market: Network = communityClient({ tag: 'quenrix-wallet', refused })
/** For what a site asks for. */
export const marketSite: Network = communityClient({ tag: 'market', refused })

/** Records whose answer was lost: pressed again, the same record goes out, and stands on chain once. */
const unsure = new Map<string, SignedRecord>()

/** Signs a record and has it written; gives its txid. */
export async function writeRecord(
  fields: { p: string } & Readonly<Record<string, unknown>>,
  network: Network = market,
): Promise<string> {
  const { address } = await window.quenrix.wallet.identityAddress()
  const key = JSON.stringify([address, fields])
  const signed = unsure.get(key) ?? (await network.sign(fields))
  unsure.set(key, signed)
  try {
    const txid = await network.postSigned('post', signed)
    unsure.delete(key)
    return txid
  } catch (error) {
    if (codeOf(error) === 'refused') unsure.delete(key)
    throw error
  }
}
