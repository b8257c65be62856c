import { describeUnknown } from '#chain/indexer/describe-unknown.ts'
import type { UnknownOutput } from '#common/types/wallet.ts'
import { learn } from '../../holdings/learn.ts'
import type { MasterWallet } from '../../master-wallet.ts'

/**
 * Takes some unknown outputs that nobody has looked at yet, and returns them. Adds a guess at what each is, if its
 * transaction can be read.
 */
export async function identifyUnknown(wallet: MasterWallet, limit = 8): Promise<UnknownOutput[]> {
  const described: UnknownOutput[] = []
  for (const output of wallet.unknown.filter(({ script }) => script === null).slice(0, limit)) {
    const hex = await wallet.woc.rawTx(output.txid).catch(() => null)
    const found = hex === null ? output : describeUnknown(output, hex)
    described.push(found)
    learn(wallet, 'unknown', (one) => (one === output ? found : one))
  }
  return described
}
