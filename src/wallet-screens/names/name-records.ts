// Records about a name, which the network writes on chain.
import { unixNow } from '#common/clock.ts'
import { postSponsored } from '#people/reader/sponsor.ts'

export async function postNameRecord<Fields extends { p: string }>(fields: Fields): Promise<string> {
  const record = { ...fields, t: unixNow(), app: 'quenrix-wallet' }
  return postSponsored('post', await window.quenrix.wallet.signRecord(record))
}
