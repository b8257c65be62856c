import { codeOf, Failure, messageOf } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { hasEvmChecksum } from '../keys/evm-address.ts'
import { call, type RpcNetwork } from '../send/json-rpc.ts'

export interface EvmNetwork extends RpcNetwork {
  chainId: bigint
}

const busy = [429, -32005, -32603]

export const hyperEvm: EvmNetwork = { name: 'HyperEVM', chainId: 999n, endpoints: () => hosts.hyperEvm, busy }
export const ethereum: EvmNetwork = { name: 'Ethereum', chainId: 1n, endpoints: () => hosts.ethereum, busy }

/** All of them: a payment under way is followed on the one that its note names. */
export const EVM_NETWORKS: readonly EvmNetwork[] = [hyperEvm, ethereum]

/** The gas of moving the chain's own coin. */
const TRANSFER_GAS = 21_000n

/** The gas of a contract's call and a fifth more: what it needs can change until it is taken. */
export const withReserve = (gas: bigint): bigint => (gas * 12n) / 10n

/** The answer to a question whose answer is a number. */
export async function quantity(network: EvmNetwork, method: string, params: readonly unknown[]): Promise<bigint> {
  const result = await call(network, method, params)
  if (typeof result !== 'string' || !/^0x[0-9a-f]+$/i.test(result))
    throw new Failure('busy', `${network.name} gave an answer that is not a number.`)
  return BigInt(result)
}

export const evmBalance = (network: EvmNetwork, address: string): Promise<bigint> =>
  quantity(network, 'eth_getBalance', [address, 'latest'])

/**
 * Whether the chain's coin was never at an address that may be wrong there. On Ethereum a checksum rules that out; to other chains
 * people also send by mistake, to the same address at an exchange that takes nothing there.
 */
export async function isUnusedEvm(network: EvmNetwork, address: string): Promise<boolean> {
  if (network === ethereum && hasEvmChecksum(address)) return false
  const [held, sent] = await Promise.all([
    evmBalance(network, address),
    quantity(network, 'eth_getTransactionCount', [address, 'latest']),
  ])
  return held === 0n && sent === 0n
}

export interface EvmFees {
  maxPriorityFeePerGas: bigint
  maxFeePerGas: bigint
}

/** A tip is paid in full, and the node that names it may lie: 50 gwei are far above what any block asks. */
const TIP_MAX = 50_000_000_000n

/** A price that still pays when the base fee doubles before the transaction is taken. */
export async function evmFees(network: EvmNetwork): Promise<EvmFees> {
  const [baseFee, named] = await Promise.all([
    baseFeeOf(network),
    quantity(network, 'eth_maxPriorityFeePerGas', []).catch(() => 0n),
  ])
  const tip = named < TIP_MAX ? named : TIP_MAX
  return { maxPriorityFeePerGas: tip, maxFeePerGas: 2n * baseFee + tip }
}

async function baseFeeOf(network: EvmNetwork): Promise<bigint> {
  const baseFee = pick(await call(network, 'eth_getBlockByNumber', ['latest', false]), 'baseFeePerGas')
  return typeof baseFee === 'string' && /^0x[0-9a-f]+$/i.test(baseFee)
    ? BigInt(baseFee)
    : quantity(network, 'eth_gasPrice', [])
}

/**
 * The gas of a plain transfer; receivers that are contracts may need more than others. One that takes no coins is refused: a
 * block would keep the fee and undo the payment. Some refuse only a call that brings none. Nobody guesses what a contract needs: with
 * too little, the same happens.
 */
export async function transferGas(network: EvmNetwork, from: string, to: string, amount: bigint): Promise<bigint> {
  const value = `0x${amount.toString(16)}`
  const gas = await quantity(network, 'eth_estimateGas', [{ from, to, value }]).catch(async (cause: unknown) => {
    const isRefused = codeOf(cause) === 'refused'
    // Whoever holds too little hears that from the plan.
    if (isRefused && /insufficient funds/i.test(messageOf(cause))) return 0n
    if (!(isRefused && /revert/i.test(messageOf(cause)))) {
      if ((await call(network, 'eth_getCode', [to, 'latest'])) === '0x') return 0n
      throw cause
    }
    throw new Failure(
      'invalid',
      "That is a contract's address, which takes no coins. Ask for their wallet's address.",
      { cause },
    )
  })
  return gas > TRANSFER_GAS ? withReserve(gas) : TRANSFER_GAS
}

/** totalSupply() */
const TOTAL_SUPPLY = '0x18160ddd'

/** Refuses a token's own address, which people copy from explorers and price lists: it keeps whatever comes. */
export async function refuseToken(network: EvmNetwork, to: string): Promise<void> {
  const supply = await call(network, 'eth_call', [{ to, data: TOTAL_SUPPLY }, 'latest']).catch(() => null)
  if (/^0x[0-9a-f]{64}$/i.test(String(supply)))
    throw new Failure(
      'invalid',
      "That is the address of a token, not of a wallet: anything sent there is lost. Ask for their wallet's address.",
    )
}

export const isTooCheapEvm = async (
  network: EvmNetwork,
  { maxFeePerGas }: Pick<EvmFees, 'maxFeePerGas'>,
): Promise<boolean> => (await baseFeeOf(network)) > maxFeePerGas
