// HYPE on HyperEVM and ETH on Ethereum: the coins that also pay their networks' fees.
import { Failure } from '#common/errors.ts'
import { fromUnits } from '../amounts.ts'
import type { EvmKey } from '../keys/chain-keys.ts'
import { amountOf, type Plan, type Sender } from '../send/sender.ts'
import { evmReceiver } from './receiver.ts'
import {
  type EvmFees,
  type EvmNetwork,
  ethereum,
  evmBalance,
  evmFees,
  hyperEvm,
  isUnusedEvm,
  refuseToken,
  transferGas,
} from './rpc.ts'
import { signEvmTransaction } from './transaction.ts'
import { handingOverTo, lastNotCounted, nextNonce, type SignedPayment, takenBefore } from './under-way.ts'

export interface EvmPlan extends Plan, EvmFees {
  /**
   * The gas limit. Multiplied by `maxFeePerGas`, it gives the highest fee the payment can cost.
   */
  gas: bigint
  nonce: bigint
}

interface EvmCoin {
  network: EvmNetwork
  /** What the user is told if they want to send everything, but nothing would be left after the fee. */
  nothing(balance: bigint, fee: bigint): string
  tooMuch(balance: bigint, fee: bigint): string
}

export const ethText = (wei: bigint): string => `${fromUnits(wei, 18)} ETH`
const hypeText = (wei: bigint): string => `${fromUnits(wei, 18)} HYPE`

/**
 * `sign` takes the nonce, gas and fees from the plan as they are and asks no node again.
 */
const senderOf = ({ network, nothing, tooMuch }: EvmCoin): Sender<EvmKey, EvmPlan, SignedPayment> => ({
  network: network.name,

  async plan({ address }, request) {
    const to = evmReceiver(request.to, address, network.name)
    const taken = await takenBefore(network, address)
    // Only four answers are kept: `refuseToken` gives none and is here so that its failure stops
    // the plan. To send everything, the gas is estimated with 1 wei, because the real amount
    // depends on the fee, which depends on the gas.
    const [held, nonce, fees, gas] = await Promise.all([
      evmBalance(network, address),
      nextNonce(network, address),
      evmFees(network),
      transferGas(network, address, to, request.amount === 'all' ? 1n : request.amount),
      refuseToken(network, to),
    ])
    const { coins } = taken(nonce)
    const balance = held - coins
    // The most the fee can be: 21,000 gas at 62 gwei is 0.001302 ETH.
    const fee = gas * fees.maxFeePerGas
    const least = request.amount === 'all' ? 1n : request.amount
    // Not even the least amount fits, and earlier payments hold back coins, so the failure is
    // about those payments. This has to come before the two checks below, which would say that the
    // wallet holds too little.
    if (least + fee > balance && coins > 0n) throw lastNotCounted(network)
    const amount = amountOf(request, balance - fee, nothing(balance, fee))
    // The amount has to fit together with the fee: from 1 ETH with a fee of 0.001302, sending
    // 0.999 is refused.
    if (amount + fee > balance) throw new Failure('short-of-coins', tooMuch(balance, fee))
    return { to, amount, fee, gas, nonce, ...fees }
  },

  isDoubtful: (to) => isUnusedEvm(network, to),

  async sign({ privateKey, address }, { amount, ...plan }) {
    const { chainId } = network
    const signed = signEvmTransaction(privateKey, { ...plan, chainId, value: amount, data: new Uint8Array() })
    const { to: payee, nonce, maxFeePerGas, fee } = plan
    // Notes the amount plus the highest fee as taken, and no USDC, since only the network's coin
    // moves.
    return { ...signed, from: address, payee, nonce, maxFeePerGas, takes: { coins: amount + fee, usdc: 0n } }
  },

  ...handingOverTo(network),
})

export const hype = senderOf({
  network: hyperEvm,
  nothing: () => 'This wallet holds no HYPE to send on HyperEVM.',
  tooMuch: (balance, fee) =>
    `That is more HYPE than this wallet holds on HyperEVM (it holds ${hypeText(balance)}, and the network's fee may be up to ${hypeText(fee)}).`,
})

export const eth = senderOf({
  network: ethereum,
  // Tells a balance that the fee would use up from one with nothing in it.
  nothing: (balance, fee) =>
    balance > 0n
      ? `This wallet's ETH would all go on Ethereum's fee (up to ${ethText(fee)}).`
      : 'This wallet holds no ETH to send.',
  tooMuch: (balance, fee) =>
    `That is more ETH than this wallet holds (it holds ${ethText(balance)}, and Ethereum's fee may be up to ${ethText(fee)}).`,
})
