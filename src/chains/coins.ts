// The eight coins of other chains behind two questions: what a phrase's accounts hold, and to send some of it.
import { Failure } from '#common/errors.ts'
import { fromUnits, toUnits } from './amounts.ts'
import { bellsBalance } from './bells/api.ts'
import { bells } from './bells/bells.ts'
import { CHAIN_IDS, type ChainId, DECIMALS, isChainId } from './chain-ids.ts'
import { eth, hype } from './evm/coins.ts'
import { ethereum, evmBalance, hyperEvm } from './evm/rpc.ts'
import { usdcEth, usdcEthBalance } from './evm/usdc.ts'
import { usdcHlBalance } from './hyperliquid/api.ts'
import { usdcHl } from './hyperliquid/usdc.ts'
import type { ChainAccounts } from './keys/chain-keys.ts'
import { readSaitoHoldings } from './saito/node.ts'
import { saito } from './saito/saito.ts'
import { type Plan, type Receipt, type Sender, type SendRequest, send } from './send/send.ts'
import { solBalance } from './solana/rpc.ts'
import { sol } from './solana/sol.ts'
import { usdcSol, usdcSolBalance } from './solana/usdc.ts'

interface Coin {
  /** In the coin's smallest unit. */
  balance(accounts: ChainAccounts): Promise<bigint>
  send(accounts: ChainAccounts, request: SendRequest): Promise<Receipt>
  /** The coin that pays the fee, when it is another one. */
  feeIn?: ChainId
}

const from =
  <Family extends keyof ChainAccounts, P extends Plan, Signed>(
    family: Family,
    sender: Sender<ChainAccounts[Family], P, Signed>,
  ): Coin['send'] =>
  (accounts, request) =>
    send(sender, accounts[family], request)

const COINS: Readonly<Record<ChainId, Coin>> = {
  sol: { balance: ({ sol }) => solBalance(sol.address), send: from('sol', sol) },
  hype: { balance: ({ evm }) => evmBalance(hyperEvm, evm.address), send: from('evm', hype) },
  bells: { balance: ({ bells }) => bellsBalance(bells.address), send: from('bells', bells) },
  eth: { balance: ({ evm }) => evmBalance(ethereum, evm.address), send: from('evm', eth) },
  usdcEth: { balance: ({ evm }) => usdcEthBalance(evm.address), send: from('evm', usdcEth), feeIn: 'eth' },
  usdcSol: { balance: ({ sol }) => usdcSolBalance(sol.address), send: from('sol', usdcSol), feeIn: 'sol' },
  saito: { balance: async ({ saito }) => (await readSaitoHoldings(saito)).balance, send: from('saito', saito) },
  usdcHl: {
    balance: async ({ evm }) => {
      const { perps, spot } = await usdcHlBalance(evm.address)
      return perps + spot
    },
    send: from('evm', usdcHl),
  },
}

/** Amounts as decimal texts of whole coins; null where the chain did not answer. */
type ChainBalances = Record<ChainId, string | null>

export const NO_BALANCES = Object.fromEntries(CHAIN_IDS.map((id) => [id, null])) as ChainBalances

/** What the accounts hold, all chains asked at once. */
export async function readChainBalances(accounts: ChainAccounts): Promise<ChainBalances> {
  const read = (id: ChainId) =>
    COINS[id].balance(accounts).then(
      (units) => fromUnits(units, DECIMALS[id]),
      () => null,
    )
  const texts = await Promise.all(CHAIN_IDS.map(async (id) => [id, await read(id)] as const))
  return { ...NO_BALANCES, ...Object.fromEntries(texts) }
}

interface ChainReceipt {
  chain: ChainId
  id: string
  to: string
  /** Decimal texts. The fee is in the coin that pays it: ETH or SOL for USDC there. */
  amount: string
  fee: string
  /** When it had gone out; nothing was paid now. */
  before?: number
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
  const all = amount.trim().toLowerCase() === 'all'
  const sent = await send(accounts, { to, amount: all ? 'all' : toUnits(amount, DECIMALS[chain]), order })
  return {
    chain,
    id: sent.id,
    to: sent.to,
    amount: fromUnits(sent.amount, DECIMALS[chain]),
    fee: fromUnits(sent.fee, DECIMALS[feeIn]),
    ...(sent.before !== undefined && { before: sent.before }),
  }
}
