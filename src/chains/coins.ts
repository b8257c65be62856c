// The coins of other chains, behind three functions: what a phrase's accounts hold, what a payment would cost, and
// sending it.
import { Failure } from '#common/errors.ts'
import type { ChainId, ChainPreview, ChainReceipt, TellBalance } from '#common/types/facade-services.ts'
import { fromUnits, toUnits } from './amounts.ts'
import { bellsBalance } from './bells/api.ts'
import { bells } from './bells/bells.ts'
import { CHAIN_IDS, DECIMALS, isChainId } from './chain-ids.ts'
import { eth, hype } from './evm/coins.ts'
import { ethereum, evmBalance, hyperEvm } from './evm/rpc.ts'
import { usdcEth, usdcEthBalance } from './evm/usdc.ts'
import { usdcHlBalance } from './hyperliquid/api.ts'
import { usdcHl } from './hyperliquid/usdc.ts'
import type { ChainAccounts } from './keys/chain-keys.ts'
import { readOwnSaito, saito } from './saito/saito.ts'
import { preview, type Receipt, send } from './send/send.ts'
import type { Plan, Sender, SendRequest } from './send/sender.ts'
import { solBalance } from './solana/rpc.ts'
import { sol } from './solana/sol.ts'
import { usdcSol, usdcSolBalance } from './solana/usdc.ts'

interface Coin {
  /** In the coin's smallest unit. */
  balance(accounts: ChainAccounts): Promise<bigint>
  preview(accounts: ChainAccounts, request: SendRequest): ReturnType<typeof preview>
  send(accounts: ChainAccounts, request: SendRequest): Promise<Receipt>
  /** The coin that the fee is paid in, if it is not this coin itself. */
  feeIn?: ChainId
}

const from = <Family extends keyof ChainAccounts, P extends Plan, Signed>(
  family: Family,
  sender: Sender<ChainAccounts[Family], P, Signed>,
): Pick<Coin, 'preview' | 'send'> => ({
  preview: (accounts, request) => preview(sender, accounts[family], request),
  send: (accounts, request) => send(sender, accounts[family], request),
})

const COINS: Readonly<Record<ChainId, Coin>> = {
  sol: { balance: ({ sol }) => solBalance(sol.address), ...from('sol', sol) },
  hype: { balance: ({ evm }) => evmBalance(hyperEvm, evm.address), ...from('evm', hype) },
  bells: { balance: ({ bells }) => bellsBalance(bells.address), ...from('bells', bells) },
  eth: { balance: ({ evm }) => evmBalance(ethereum, evm.address), ...from('evm', eth) },
  usdcEth: { balance: ({ evm }) => usdcEthBalance(evm.address), ...from('evm', usdcEth), feeIn: 'eth' },
  usdcSol: { balance: ({ sol }) => usdcSolBalance(sol.address), ...from('sol', usdcSol), feeIn: 'sol' },
  saito: { balance: async ({ saito }) => (await readOwnSaito(saito)).balance, ...from('saito', saito) },
  usdcHl: {
    balance: async ({ evm }) => {
      const { perps, spot } = await usdcHlBalance(evm.address)
      return perps + spot
    },
    ...from('evm', usdcHl),
  },
}

/**
 * The balance of each coin as decimal text, such as "1.5". null if the chain did not answer, or if the wallet has no
 * account there.
 */
type ChainBalances = Record<ChainId, string | null>

export const NO_BALANCES = Object.fromEntries(CHAIN_IDS.map((id) => [id, null])) as ChainBalances

/** Reads what the accounts hold from all chains at once; `tell` hears each balance as soon as its chain answers. */
export async function readChainBalances(accounts: ChainAccounts, tell: TellBalance = () => {}): Promise<ChainBalances> {
  const read = async (id: ChainId) => {
    const balance = fromUnits(await COINS[id].balance(accounts), DECIMALS[id])
    tell(id, balance)
    return balance
  }
  const texts = await Promise.all(CHAIN_IDS.map(async (id) => [id, await read(id).catch(() => null)] as const))
  return { ...NO_BALANCES, ...Object.fromEntries(texts) }
}

const requestOf = (chain: ChainId, to: string, amount: string): SendRequest => {
  const isAll = amount.trim().toLowerCase() === 'all'
  return { to, amount: isAll ? 'all' : toUnits(amount, DECIMALS[chain]) }
}

/**
 * Returns a payment's fee, and what else the payer should know before they pay. Throws if the payment would be refused,
 * or if the chain does not answer. Returns null if the same payment may already have gone out.
 */
export async function previewOnChain(
  accounts: ChainAccounts,
  chain: ChainId,
  to: string,
  amount: string,
): Promise<ChainPreview | null> {
  const { preview, feeIn = chain } = COINS[chain]
  const plan = await preview(accounts, requestOf(chain, to, amount))
  if (!plan) return null
  const { fee, isDoubtful, isKeyless, waits } = plan
  return {
    fee: fromUnits(fee, DECIMALS[feeIn]),
    feeIn,
    isDoubtful,
    ...(isKeyless && { isKeyless }),
    ...(waits && { waits }),
  }
}

/** Sends an amount as typed, or "all". */
export async function sendOnChain(
  accounts: ChainAccounts,
  chain: string,
  to: string,
  amount: string,
  order?: string,
): Promise<ChainReceipt> {
  if (!isChainId(chain)) throw new Failure('invalid', 'That is not a chain this wallet sends on.')
  const { send, feeIn = chain } = COINS[chain]
  const sent = await send(accounts, { ...requestOf(chain, to, amount), order })
  return {
    chain,
    id: sent.id,
    to: sent.to,
    amount: fromUnits(sent.amount, DECIMALS[chain]),
    fee: fromUnits(sent.fee, DECIMALS[feeIn]),
    ...(sent.before !== undefined && { before: sent.before }),
  }
}
