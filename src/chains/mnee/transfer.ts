// Builds a transfer of MNEE, signed by the payer. The co-signer, MNEE's service, adds its own signatures and the BSV
// for the miners.
import { LockingScript, Transaction, type TransactionOutput } from '@bsv/sdk'
import { addressOf } from '#chain/keys/address.ts'
import { publicKeyOf } from '#chain/keys/curve.ts'
import { inputPreimage, SCOPE, signPreimage, unlockingScript } from '#chain/scripts/sign-input.ts'
import { IN_CRUMBS } from '#chain/tokens/plan-send.ts'
import { parseBsv21 } from '#chain/tokens/read-token.ts'
import { looksLikeAddress } from '#common/addresses/looks-like-address.ts'
import { fromBase64, toHex } from '#common/bytes.ts'
import { Failure } from '#common/errors.ts'
import { pick } from '#common/json.ts'
import { MNEE_TOKEN_ID, mneeFee, mneeText } from '../catalogue/mnee-amounts.ts'
import { mneeLock } from './lock.ts'
import type { MneeCoin, MneeService } from './service.ts'

/** Lets the co-signer add inputs of their own. */
const MNEE_SIGHASH = SCOPE.ALL_ANYONE

/**
 * The highest fee to accept: a dollar, or a hundredth of what is sent if that is more. MNEE takes far less, so a higher
 * one is a mistake or a lie.
 */
const mostFee = (units: number): number => Math.max(100_000, units / 100)

/** The most coins that one transfer spends: each costs a request, and strangers may have sent thousands of tiny ones. */
const INPUTS_MAX = 4_000

export interface MneePayee {
  address: string
  /** In MNEE's smallest unit. */
  amount: number
}

const pays = (script: Uint8Array): TransactionOutput => ({
  satoshis: 1,
  lockingScript: LockingScript.fromHex(toHex(script)),
})

/** Chooses coins, the largest first, until they reach the amount. */
function choose(coins: readonly MneeCoin[], needed: number): { chosen: MneeCoin[]; taken: number } {
  const largest = coins.toSorted((a, b) => b.units - a.units).slice(0, INPUTS_MAX)
  const held = largest.reduce((sum, { units }) => sum + units, 0)
  if (held < needed) {
    const hint = coins.length > INPUTS_MAX ? IN_CRUMBS : ''
    throw new Failure(
      'short-of-coins',
      `Not enough MNEE: ${mneeText(held)} here, ${mneeText(needed)} needed with MNEE's fee.${hint}`,
    )
  }
  const chosen: MneeCoin[] = []
  let taken = 0
  for (const coin of largest) {
    if (taken >= needed) break
    chosen.push(coin)
    taken += coin.units
  }
  return { chosen, taken }
}

/** Fetches a transaction; null if what MNEE's service returns is not that transaction. */
export async function transactionOf(service: MneeService, txid: string): Promise<Transaction | null> {
  const raw = pick(await service.ask(`/tx/${txid}`), 'rawtx')
  const read = typeof raw === 'string' ? readTransaction(raw) : null
  return read?.id('hex') === txid ? read : null
}

/**
 * The transaction that a coin comes from. Checks that the coin really is MNEE, so that nothing else at the owner's
 * address is signed away as dollars.
 */
async function sourceOf(service: MneeService, { txid, vout, units }: MneeCoin): Promise<Transaction> {
  const source = await transactionOf(service, txid)
  const output = source?.outputs[vout]
  const token = output && parseBsv21(output.lockingScript.toUint8Array(), `${txid}_${vout}`)
  if (!source || token?.id !== MNEE_TOKEN_ID || Number(token.amt) !== units)
    throw new Failure('refused', "MNEE answered with a coin's transaction that is not it.")
  return source
}

/** Returns null for a text that is not a transaction. */
export function readTransaction(base64: string): Transaction | null {
  try {
    return Transaction.fromHex(toHex(fromBase64(base64)))
  } catch {
    return null
  }
}

export async function buildTransfer(
  service: MneeService,
  key: Uint8Array,
  payees: readonly MneePayee[],
): Promise<{ tx: Transaction; fee: number; held: MneeCoin[] }> {
  const { approver, feeAddress, fees } = await service.config()
  const publicKey = publicKeyOf(key)
  const own = addressOf(publicKey)
  if (!payees.every(({ address, amount }) => looksLikeAddress(address) && Number.isSafeInteger(amount) && amount >= 1))
    throw new Failure('invalid', 'Each payment needs an address and an amount.')
  const total = payees.reduce((sum, { amount }) => sum + amount, 0)
  const fee = mneeFee(total, fees)
  if (fee === null) throw new Failure('refused', 'MNEE has no fee for that amount.')
  if (fee > mostFee(total))
    throw new Failure('refused', `MNEE's service names a fee of ${mneeText(fee)} MNEE, so nothing was sent.`)
  const held = await service.coins(own)
  const { chosen, taken } = choose(held, total + fee)

  const tx = new Transaction(1)
  for (const coin of chosen)
    tx.addInput({
      sourceTransaction: await sourceOf(service, coin),
      sourceOutputIndex: coin.vout,
      sequence: 0xffffffff,
    })
  const change = taken - total - fee
  const outputs = [...payees, { address: feeAddress, amount: fee }, { address: own, amount: change }]
  for (const { address, amount } of outputs) if (amount > 0) tx.addOutput(pays(mneeLock(address, approver, amount)))

  tx.inputs.forEach((input, i) => {
    const { satoshis = 0, lockingScript } = input.sourceTransaction?.outputs[input.sourceOutputIndex] ?? {}
    const subscript = lockingScript?.toUint8Array() ?? new Uint8Array()
    const preimage = inputPreimage(tx, i, { satoshis, subscript }, MNEE_SIGHASH)
    input.unlockingScript = unlockingScript(signPreimage(key, preimage, MNEE_SIGHASH), publicKey)
  })
  return { tx, fee, held }
}
