// The `mnee` group: dollars on BSV. `send` is its member.
import { Mnee } from '#chains/mnee/mnee.ts'
import { hosts } from '#common/hosts.ts'
import type { MneeReceipt } from '#common/types/facade-services.ts'
import { saveQuietly } from '../saving.ts'
import { requireIdentityKey } from '../session.ts'

let client: Mnee | null = null

/** Returns the same client for the life of the page. */
export function mneeClient(): Mnee {
  client ??= new Mnee(hosts.reader)
  return client
}

export async function send(address: string, dollars: number): Promise<MneeReceipt> {
  const receipt = await mneeClient().send(requireIdentityKey(), String(address ?? ''), Number(dollars))
  void saveQuietly('MNEE')
  return receipt
}
