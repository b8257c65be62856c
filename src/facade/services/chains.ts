// The `chains` group: the coins of other chains. Each export is a member.
import { isChainId } from '#chains/chain-ids.ts'
import { Failure } from '#common/errors.ts'
import type {
  ChainAddresses,
  ChainBalances,
  ChainId,
  ChainPreview,
  ChainReceipt,
  TellBalance,
} from '#common/types/facade-services.ts'
import { requireWallet } from '../session.ts'

export async function accounts(): Promise<ChainAddresses> {
  await requireWallet().prepareChains()
  return requireWallet().chainAccounts()
}

export const balances = async (tell?: TellBalance): Promise<ChainBalances> => requireWallet().chainBalances(tell)

export const preview = async (chain: ChainId, to: string, amount: string): Promise<ChainPreview | null> =>
  requireWallet().chainPreview(chain, to, amount)

export async function send(chain: string, to: string, amount: string, order?: string): Promise<ChainReceipt> {
  const engine = requireWallet()
  if (!isChainId(chain)) throw new Failure('invalid', 'That is not a chain this wallet sends on.')
  return engine.chainSend(chain, String(to ?? ''), String(amount ?? ''), order)
}
