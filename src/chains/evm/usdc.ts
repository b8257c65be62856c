// USDC on Ethereum: calls of the token's contract, paid for in ETH.
import { type Bytes, fromHex, toHex } from '#common/bytes.ts'
import { codeOf, Failure, messageOf } from '#common/errors.ts'
import { fromUnits } from '../amounts.ts'
import type { EvmKey } from '../keys/chain-keys.ts'
import { isEvmAddress } from '../keys/evm-address.ts'
import { amountOf, type Sender } from '../send/sender.ts'
import { USDC_ETH } from '../usdc-addresses.ts'
import { type EvmPlan, ethText } from './coins.ts'
import { evmReceiver } from './receiver.ts'
import { ethereum, evmBalance, evmFees, isUnusedEvm, quantity, refuseToken, withReserve } from './rpc.ts'
import { signEvmTransaction } from './transaction.ts'
import { handingOverTo, lastNotCounted, nextNonce, type SignedPayment, takenBefore } from './under-way.ts'

/**
 * Call data starts with these four bytes, which select the contract's method. The arguments follow
 * as words of 32 bytes.
 */
const TRANSFER = 'a9059cbb'
const BALANCE_OF = '70a08231'

interface UsdcPlan extends EvmPlan {
  data: Bytes
}

const usdcText = (units: bigint): string => `${fromUnits(units, 6)} USDC`

/** An address as a contract's argument. */
function addressWord(address: string): string {
  if (!isEvmAddress(address)) throw new Failure('invalid', 'That is not a 0x address.')
  // The 40 hex digits after `0x` get 24 zeros in front, which makes the 64 digits of one word.
  return address.slice(2).toLowerCase().padStart(64, '0')
}

export function usdcTransferData(to: string, units: bigint): Bytes {
  // `padStart` never shortens, so 2^256 would give 65 digits and break the layout of the call
  // data.
  if (units <= 0n || units >= 2n ** 256n) throw new Failure('invalid', 'That is not an amount USDC can send.')
  return fromHex(TRANSFER + addressWord(to) + units.toString(16).padStart(64, '0'))
}

export const usdcEthBalance = (address: string): Promise<bigint> =>
  quantity(ethereum, 'eth_call', [{ to: USDC_ETH, data: `0x${BALANCE_OF}${addressWord(address)}` }, 'latest'])

/**
 * Estimates with the real sender and data, since the outcome of a transfer depends on who sends
 * how much. `plan` therefore calls this only after it has settled the amount.
 */
async function callGas(from: string, data: Bytes): Promise<bigint> {
  const question = { from, to: USDC_ETH, data: `0x${toHex(data)}`, value: '0x0' }
  try {
    return withReserve(await quantity(ethereum, 'eth_estimateGas', [question]))
  } catch (error) {
    // Only a refusal says something about the transfer itself. Other failures keep their own code
    // and message.
    if (codeOf(error) !== 'refused') throw error
    throw new Failure('refused', `Ethereum says that USDC transfer would fail: ${messageOf(error)}`, { cause: error })
  }
}

export const usdcEth: Sender<EvmKey, UsdcPlan, SignedPayment> = {
  network: ethereum.name,

  // Awaits `takenBefore` ahead of the balances, as that function requires. Its result can be
  // applied only once `nextNonce` has answered, because it counts the payments before that nonce.
  // The last promise yields nothing that is used here, but its failure still ends the plan.
  async plan({ address }, request) {
    const to = evmReceiver(request.to, address, ethereum.name)
    const taken = await takenBefore(ethereum, address)
    const [units, wei, nonce, fees] = await Promise.all([
      usdcEthBalance(address),
      evmBalance(ethereum, address),
      nextNonce(ethereum, address),
      evmFees(ethereum),
      refuseToken(ethereum, to),
    ])
    const { coins, usdc } = taken(nonce)
    // With 10 USDC on chain and 7 under way, 3 are left. This can fall below zero if a block takes
    // a payment between the two reads.
    const held = units - usdc
    const balance = wei - coins
    // For "all", a single unit is enough to ask for. If payments under way have used up
    // everything, the user is then told to wait, not that the wallet is empty.
    const least = request.amount === 'all' ? 1n : request.amount
    if (least > held && usdc > 0n) throw lastNotCounted(ethereum)
    const amount = amountOf(request, held, 'This wallet holds no USDC on Ethereum to send.')
    if (amount > held)
      throw new Failure(
        'short-of-coins',
        `That is more USDC than this wallet holds on Ethereum (it holds ${usdcText(held)}).`,
      )
    const data = usdcTransferData(to, amount)
    const gas = await callGas(address, data)
    // This is the ceiling, not the likely price: 65,000 gas at 20 gwei each reserves 0.0013 ETH.
    const fee = gas * fees.maxFeePerGas
    if (fee > balance && coins > 0n) throw lastNotCounted(ethereum)
    if (fee > balance)
      throw new Failure(
        'short-of-coins',
        `Sending USDC on Ethereum costs ETH for the network's fee, up to ${ethText(fee)}, and this wallet holds ${ethText(balance)}. Add a little ETH first.`,
      )
    return { to, amount, fee, gas, nonce, data, ...fees }
  },

  isDoubtful: async (to) => (await isUnusedEvm(ethereum, to)) && (await usdcEthBalance(to)) === 0n,

  async sign({ privateKey, address }, plan) {
    const { chainId } = ethereum
    // The later keys override the plan's `to`: the transaction goes to the token's contract and
    // carries no ETH. The receiver and the amount stand only in `data`.
    const signed = signEvmTransaction(privateKey, { ...plan, chainId, to: USDC_ETH, value: 0n })
    const { to: payee, nonce, maxFeePerGas, fee, amount } = plan
    return { ...signed, from: address, payee, nonce, maxFeePerGas, takes: { coins: fee, usdc: amount } }
  },

  ...handingOverTo(ethereum),
}
