// Posts records about names. The network writes them on chain and pays for that.
import { unixNow } from '#common/clock.ts'
import { postSponsored } from '#people/reader/sponsor.ts'

export async function postNameRecord<Fields extends { p: string }>(fields: Fields): Promise<string> {
  const record = { ...fields, t: unixNow(), app: 'quenrix-wallet' }
  return postSponsored('post', await window.quenrix.wallet.signRecord(record))
}
