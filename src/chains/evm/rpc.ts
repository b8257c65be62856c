import { codeOf, Failure, messageOf } from '#common/errors.ts'
import { hosts } from '#common/hosts.ts'
import { pick } from '#common/json.ts'
import { hasEvmChecksum } from '../keys/evm-address.ts'
import { call, type RpcNetwork } from '../send/json-rpc.ts'

export interface EvmNetwork extends RpcNetwork {
  chainId: bigint
}

const busy = [-32005, -32603]

export const hyperEvm: EvmNetwork = { name: 'HyperEVM', chainId: 999n, endpoints: () => hosts.hyperEvm, busy }
export const ethereum: EvmNetwork = { name: 'Ethereum', chainId: 1n, endpoints: () => hosts.ethereum, busy }

/** All EVM networks. Payments on a network that is missing here are not followed. */
export const EVM_NETWORKS: readonly EvmNetwork[] = [hyperEvm, ethereum]

/** The gas that it takes to send the chain's own coin to a wallet. */
const TRANSFER_GAS = 21_000n
/**
 * The most gas to pay for when a contract gets coins. The contract decides what it does with the gas, and could use it
 * for work of its own. The shared wallets and exchanges that people pay need far less.
 */
const RECEIVER_GAS_MAX = 500_000n

/** Adds a fifth to the gas of a contract call, because the call may need more by the time a block takes it. */
export const withReserve = (gas: bigint): bigint => (gas * 12n) / 10n

/** Asks a question whose answer is a number. */
export async function quantity(network: EvmNetwork, method: string, params: readonly unknown[]): Promise<bigint> {
  const result = await call(network, method, params)
  if (typeof result !== 'string' || !/^0x[0-9a-f]+$/i.test(result))
    throw new Failure('busy', `${network.name} gave an answer that is not a number.`)
  return BigInt(result)
}

export const evmBalance = (network: EvmNetwork, address: string): Promise<bigint> =>
  quantity(network, 'eth_getBalance', [address, 'latest'])

/**
 * Whether an address may be a mistake, because it holds nothing on this chain and has never sent anything. On Ethereum,
 * an address with a checksum never counts as a mistake. On other chains it can: people may paste an exchange's address
 * for Ethereum, and the exchange may not credit what arrives on another chain.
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

/** The highest tip to pay: 50 gwei, far more than usual. A tip is paid in full, and the node that names it may lie. */
const TIP_MAX = 50_000_000_000n

/** Returns fees that are still high enough if the base fee doubles before a block takes the transaction. */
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
 * Returns the gas for sending the chain's own coin. Sending to a contract can take more gas than sending to a wallet.
 * Refuses a contract that doesn't accept coins: the payment would fail, and the fee would still be gone. Pass an amount
 * above 0, because some contracts refuse a payment of 0 but accept any other.
 *
 * If a contract's gas can't be estimated, this fails rather than guess: with too little gas, the payment would be
 * undone as well.
 */
export async function transferGas(network: EvmNetwork, from: string, to: string, amount: bigint): Promise<bigint> {
  const value = `0x${amount.toString(16)}`
  const gas = await quantity(network, 'eth_estimateGas', [{ from, to, value }]).catch(async (cause: unknown) => {
    const isRefused = codeOf(cause) === 'refused'
    // The payer has too little money. Don't fail here: the plan refuses the payment for that reason.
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
  if (gas > RECEIVER_GAS_MAX)
    throw new Failure(
      'invalid',
      "That is a contract's address, which would make you pay a very high fee. Ask for their wallet's address.",
    )
  return gas > TRANSFER_GAS ? withReserve(gas) : TRANSFER_GAS
}

/** totalSupply() */
const TOTAL_SUPPLY = '0x18160ddd'

/** Refuses a token's own address, which people copy from explorers and price lists: it keeps whatever is sent there. */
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
