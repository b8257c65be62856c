// HYPE on HyperEVM and ETH on Ethereum: the coins that also pay their networks' fees.
import { Failure } from '#common/errors.ts'
import { fromUnits } from '../amounts.ts'
import type { EvmKey } from '../keys/chain-keys.ts'
import { amountOf, type Plan, type Sender } from '../send/send.ts'
import { ethReceiver, evmReceiver } from './receiver.ts'
import {
  type EvmFees,
  type EvmNetwork,
  ethereum,
  evmBalance,
  evmFees,
  findEvm,
  hyperEvm,
  nextNonce,
  postEvm,
  transferGas,
} from './rpc.ts'
import { type SignedEvm, signEvmTransaction } from './transaction.ts'

export interface EvmPlan extends Plan, EvmFees {
  gas: bigint
  nonce: bigint
}

interface EvmCoin {
  network: EvmNetwork
  receiver(to: string, own: string): string
  /** Why sending all is not possible. */
  nothing(balance: bigint, fee: bigint): string
  tooMuch(balance: bigint, fee: bigint): string
}

export const ethText = (wei: bigint): string => `${fromUnits(wei, 18)} ETH`
const hypeText = (wei: bigint): string => `${fromUnits(wei, 18)} HYPE`

const senderOf = ({ network, receiver, nothing, tooMuch }: EvmCoin): Sender<EvmKey, EvmPlan, SignedEvm> => ({
  network: network.name,

  async plan({ address }, request) {
    const to = receiver(request.to, address)
    const [balance, nonce, fees, gas] = await Promise.all([
      evmBalance(network, address),
      nextNonce(network, address),
      evmFees(network),
      transferGas(network, address, to),
    ])
    const fee = gas * fees.maxFeePerGas
    const amount = amountOf(request, balance - fee, nothing(balance, fee))
    if (amount + fee > balance) throw new Failure('short-of-coins', tooMuch(balance, fee))
    return { to, amount, fee, gas, nonce, ...fees }
  },

  async sign({ privateKey }, { amount, ...plan }) {
    const { chainId } = network
    return signEvmTransaction(privateKey, { ...plan, chainId, value: amount, data: new Uint8Array() })
  },

  post: (signed) => postEvm(network, signed),
  find: (signed) => findEvm(network, signed),
})

export const hype = senderOf({
  network: hyperEvm,
  receiver: (to, own) => evmReceiver(to, own, hyperEvm.name),
  nothing: () => 'This wallet holds no HYPE to send on HyperEVM.',
  tooMuch: (balance, fee) =>
    `That is more HYPE than this wallet holds on HyperEVM (it holds ${hypeText(balance)}, and the network's fee may be up to ${hypeText(fee)}).`,
})

export const eth = senderOf({
  network: ethereum,
  receiver: ethReceiver,
  nothing: (balance, fee) =>
    balance > 0n
      ? `This wallet's ETH would all go on Ethereum's fee (up to ${ethText(fee)}).`
      : 'This wallet holds no ETH to send.',
  tooMuch: (balance, fee) =>
    `That is more ETH than this wallet holds (it holds ${ethText(balance)}, and Ethereum's fee may be up to ${ethText(fee)}).`,
})
